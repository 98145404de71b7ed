/*
 * Measures what the bridge to the translation engine adds to the same translator run in this
 * process, and what one request for ten sentences saves over ten requests. The folder variable
 * must be set before the configuration is imported, and the engine must be staged there before
 * either translator is loaded. In the second comparison both sides use the bridge, so the "bare"
 * side stands for the single requests.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { OpusMTType } from '@shared/translation/opus-mt'
import { loadTranslator } from '../../programs/ml-engine/translation/translator'
import { TEST_TRANSLATOR_FOLDER } from '../../tests/support/translation'
import { stageMlEngine } from '../build/programs/ml-engine'
import { millisecondsOf, report, sideBySide } from './measure'

const ROUNDS = 7
const BATCHES = 20
const SENTENCES = [
  'Hello world.',
  'One two three four five.',
  'The quick brown fox jumps over the lazy dog.',
  'Good morning.',
  'The meeting starts tomorrow at nine.',
]
/**
 * Five sentences twice, so a timed run of 20 batches translates 200 sentences.
 */
const ten = [...SENTENCES, ...SENTENCES]

// The application's own code takes its folders from here.
const userData = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = userData
const { CONFIG } = await import('@main/core/config')
const { MlEngineTranslationBridge } = await import('@main/translation/local/translation-bridge')

const bridge = new MlEngineTranslationBridge()
try {
  await stageMlEngine({ folder: CONFIG.dirs.binDir, flavour: 'release' })
  // The loop finds its runtime beside the program that it believes to be.
  process.argv[1] = join(CONFIG.dirs.binDir, 'bench', 'main.mjs')
  const inProcess = loadTranslator(TEST_TRANSLATOR_FOLDER, OpusMTType.Fp32, () => {})
  await bridge.start({ modelDir: TEST_TRANSLATOR_FOLDER, modelType: OpusMTType.Fp32 })

  // Wraps a translator into the function without arguments that `sideBySide` expects. Each batch
  // waits for the one before.
  const repeated = (translate: (texts: string[]) => Promise<string[]>) => () =>
    millisecondsOf(async () => {
      for (let batch = 0; batch < BATCHES; batch++) await translate(ten)
    })
  const throughBridge = (texts: string[]) => bridge.translate(texts)
  // One run of each side goes uncounted, so that the first round does not carry the cost of first
  // use.
  await repeated(inProcess)()
  await repeated(throughBridge)()
  const batches = await sideBySide(ROUNDS, repeated(throughBridge), repeated(inProcess))
  report(`${BATCHES} batches through the bridge, bare loop`, { ...batches, unit: 'ms', ratioAtMost: 1.5 })

  // Single requests are short, so there are 21 rounds here. The target asks for half the time at
  // most: 200 ms against 500 ms gives 0.4 and meets it.
  const requests = await sideBySide(
    ROUNDS * 3,
    () => millisecondsOf(() => bridge.translate(ten)),
    () =>
      millisecondsOf(async () => {
        for (const sentence of ten) await bridge.translate([sentence])
      }),
  )
  report('ten sentences in one request, in ten', { ...requests, unit: 'ms', ratioAtMost: 0.5 })
} finally {
  // The bridge is stopped before its folder goes, since the staged engine lies in there.
  await bridge.stop()
  rmSync(userData, { recursive: true, force: true })
}
