/*
 * Runs the performance benchmark in a new app for each test and checks both its dialog and the
 * report kept in the page's local storage. `startWith` joins the two things a test controls: a
 * local model server, whose answers may change between two presses, and a made-up `lspci`, which
 * decides what graphics adapter the system lists. `onScreen` then supplies the steps in the
 * dialog, and `storedReport` shows what outlasts it. The tests go through failed, stalled and
 * stopped attempts before a complete one, and expect no report until a run has reached its end.
 */
import {
  constants,
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BenchmarkReport } from '@shared/benchmark/report'
import { DEFAULT_WHISPER_MANIFEST } from '@shared/models/whisper-models'
import { WhisperModel } from '@shared/types/enums'
import { expect, onTestFinished, test } from 'vitest'
import { writeZip } from '../scripts/build/zip'
import { cachedWhisperModel } from '../scripts/setup/cached-models'
import { ROOT } from '../scripts/setup/folders.mjs'
import { startApp, type TestApp } from './support/app'
import { type Answer, answerWith, sendFile, serve } from './support/file-server'
import { enginesOf } from './support/transcription'
import { waitFor } from './support/wait'

const ZIPFORMER = 'en-zipformer-onnx'
/**
 * Four minutes in milliseconds, the time a complete measurement may take.
 */
const MEASURED_BY = 240_000

/** The small transducer as its publisher's archive, which knows other words than those of the recording. */
async function zipformerArchive(change = (content: Buffer) => content): Promise<Buffer> {
  const folder = join(ROOT, 'tests/fixtures/models', ZIPFORMER)
  // Each file is packed under a folder with the model's name. `change` is applied to the contents
  // alone, so a test can spoil what is inside while names and structure stay right.
  const entries = readdirSync(folder).map((name) => ({
    name: `${ZIPFORMER}/${name}`,
    content: change(readFileSync(join(folder, name))),
    mode: 0o100644,
  }))
  const path = join(temporaryFolder(), 'model.zip')
  await writeZip(path, entries)
  return readFileSync(path)
}

function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'qm-benchmark-'))
  // `onTestFinished` works only inside a running test, so this function and those that call it
  // cannot be used in `beforeAll` or at the top level.
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return folder
}

/** What the model server answers to who asks for a model; a test may change it at any time. */
interface Models {
  base: Answer
  zipformer: Answer
}

async function serveModels(models: Models): Promise<string> {
  // The handler uses `url` although it is assigned only when `serve` has returned. That works
  // because nobody can ask before the address has been handed out.
  const { url } = await serve((request, response) => {
    if (request.url?.startsWith('/model-manifest/whisper')) {
      // Every model stays in the manifest, but only `base.bin` has a source, and that is this
      // server. The others get an empty list, so no test can start a large download from outside.
      const entries = DEFAULT_WHISPER_MANIFEST.models.map((entry) => ({
        ...entry,
        sources: entry.appFileName === 'base.bin' ? [{ kind: 'official', url: `${url}/base.bin` }] : [],
      }))
      return void response.end(JSON.stringify({ ...DEFAULT_WHISPER_MANIFEST, models: entries }))
    }
    // Gives `base`, `zipformer` or a false value, and the last leads to a 404, as does any method
    // other than GET.
    const model = request.url === '/base.bin' ? 'base' : request.url?.endsWith(`/${ZIPFORMER}.zip`) && 'zipformer'
    // `models` is read at each request, not when the server starts. This is what lets a test
    // replace an answer later.
    const answer = request.method === 'GET' && model ? models[model] : answerWith(404)
    answer(request, response)
  })
  return url
}

/** A search path on which the system lists this graphics adapter, or none, whatever the machine has. */
function withAdapter(adapter = ''): string {
  const folder = temporaryFolder()
  // The doubled backslashes reach the script as plain `\n` and `\t`, and `printf '%b'` turns them
  // into line breaks and tabs.
  const region = '\\n\\tRegion 0: Memory at f0000000 (32-bit, non-prefetchable) [size=16M]\\n\\n'
  // Without an adapter the script stays empty, and `lspci` succeeds without listing anything. The
  // name stands between single quotes in the shell, so it must not contain one itself.
  const script = adapter && `printf '%b' '01:00.0 VGA compatible controller: ${adapter} (rev a1)${region}'`
  writeFileSync(join(folder, 'lspci'), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
  // The folder comes first, so this `lspci` is found before the system's, while all other programs
  // are still found as usual.
  return `${folder}:${process.env.PATH}`
}

async function startWith(options: { server: string; adapter?: string; base?: string }) {
  const app = await startApp({
    env: { PATH: withAdapter(options.adapter), QM_MODEL_SERVER_URL: options.server },
    prepare(userData) {
      const models = join(userData, 'data', 'models')
      mkdirSync(models, { recursive: true })
      // With the model in place nothing needs to be fetched for Whisper. The flag makes a
      // copy-on-write clone where the file system can, and an ordinary copy elsewhere.
      if (options.base) copyFileSync(options.base, join(models, 'base.bin'), constants.COPYFILE_FICLONE)
    },
  })
  onTestFinished(() => app.dispose())
  // Makes the app take its manifests from the server of this test before the benchmark looks for a
  // source.
  await app.action('file.refreshModelManifests')
  return app
}

const storedReport = (app: TestApp): Promise<BenchmarkReport | null> =>
  app.page.evaluate(
    () => JSON.parse(localStorage.getItem('performance-benchmark-storage') ?? '{}').state?.latestReport ?? null,
  )

const onScreen = ({ page }: TestApp) => {
  const dialog = page.getByRole('dialog', { name: 'Performance benchmark' })
  // The exact name matters: by default Playwright also accepts parts of a name, and "Start" would
  // match "Start using Quillmere" too.
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click()
  return {
    dialog,
    press,
    alert: dialog.getByRole('alert'),
    open: () => page.getByRole('button', { name: 'Run the test' }).click(),
    result: () => dialog.getByText('Benchmark completed', { exact: true }).first().waitFor({ timeout: MEASURED_BY }),
    async stop() {
      // The confirmation is a dialog of its own, hence the search from the page. The wait for
      // "Start" makes sure that the stop is complete before the caller goes on.
      await press('Stop benchmark')
      await page.getByRole('alertdialog').getByRole('button', { name: 'Stop', exact: true }).click()
      await dialog.getByRole('button', { name: 'Start', exact: true }).waitFor()
    },
  }
}

test('from the home banner to advice that lasts, with both models fetched on the way', async () => {
  const base = readFileSync(await cachedWhisperModel(WhisperModel.Base))
  const models = { base: answerWith(404), zipformer: sendFile(await zipformerArchive()) }
  const app = await startWith({ server: await serveModels(models) })
  const { dialog, press, alert, open, result, stop } = onScreen(app)

  await open()
  await press('Start')
  await expect.poll(() => alert.innerText()).toMatch(/download source does not have this file/)
  // Sends 50 million bytes and then falls silent with the connection open, so the download is
  // certain to be unfinished when it is stopped.
  models.base = sendFile(base, { cutAfter: 50_000_000, after: 'stall' })
  await press('Retest')
  await press('Start')
  // The pattern leaves out 0%, so some of the file has arrived by now.
  await dialog.getByText(/Downloading: [1-9]\d*%/).waitFor()
  await stop()
  expect(await storedReport(app)).toBeNull()

  models.base = sendFile(base)
  await press('Start')
  await result()
  for (const text of ['Spoken: Early in the morning', 'Heard: Early in the morning'])
    await dialog.getByText(text).waitFor()
  await dialog.getByRole('img', { name: 'Processor, memory and GPU load during the benchmark' }).waitFor()
  const report = await storedReport(app)
  expect(report).toMatchObject({ capabilityTier: 'L0', mlEngineProbe: { model: ZIPFORMER } })
  // At most one word in ten may be wrong. No such demand is made of the small transducer, which
  // knows other words than those spoken.
  expect(report?.whisperProbe?.wer).toBeLessThanOrEqual(0.1)
  await press('Start using Quillmere')
  // `count` below does not wait, so the dialog must have gone before the banner is looked for.
  await dialog.waitFor({ state: 'detached' })
  expect(await app.page.getByRole('button', { name: 'Run the test' }).count()).toBe(0)

  await app.restart()
  expect(await storedReport(app)).toEqual(report)
  const { page } = app
  await page.getByRole('button', { name: 'Downloads' }).click()
  await page.getByRole('button', { name: 'Browse models' }).click()
  const tiny = page.getByRole('listitem', { name: 'Tiny', exact: true })
  await tiny.getByText('Recommended Whisper model.').waitFor()
  await page.getByRole('tab', { name: 'Device Info' }).click()
  await page.getByRole('dialog').getByText('Whisper · Tiny · CPU only').waitFor()
})

test('a card that the runner cannot use, a killed runner and a lost page; one engine is enough', async () => {
  const base = await cachedWhisperModel(WhisperModel.Base)
  // The server has neither model. Whisper is copied into place by `startWith`, so only the second
  // engine goes without, and the benchmark must still reach a result.
  const server = await serveModels({ base: answerWith(404), zipformer: answerWith(404) })
  const app = await startWith({ server, base, adapter: 'NVIDIA Corporation AD102 [GeForce RTX 4090]' })
  const { dialog, press, alert, open, result, stop } = onScreen(app)
  // Waiting for the process itself makes sure that the kill, the stop and the reload below each
  // meet a runner that is really there.
  const runnerStarts = () => waitFor('the runner', () => enginesOf(app)[0])

  await open()
  await press('Start')
  process.kill((await runnerStarts()).pid, 'SIGKILL')
  await expect.poll(() => alert.innerText()).toMatch(/Transcribe failed/)
  await press('Retest')
  await press('Start')
  await runnerStarts()
  await stop()
  expect(enginesOf(app)).toEqual([])

  await press('Start')
  await runnerStarts()
  // The runner must end with the page that asked for it, or it would go on working for nobody. The
  // lost attempt leaves no report either.
  await app.page.reload()
  await expect.poll(() => enginesOf(app)).toEqual([])
  expect(await storedReport(app)).toBeNull()

  await open()
  await press('Start')
  await result()
  await dialog.getByText(/engine was not measured: The download source does not have this file/).waitFor()
  // An array must match in length as well, so there are exactly two runs: one that asked for
  // Vulkan and ended on the processor, and one on the processor from the outset. The advice
  // therefore has to leave the GPU off, despite the card that `lspci` lists.
  expect(await storedReport(app)).toMatchObject({
    whisperRuns: [{ requestedProvider: 'Vulkan', actualProvider: 'CPU', didFallbackToCpu: true }, { provider: 'CPU' }],
    providerDecision: { provider: 'CPU', reasonKey: 'no_discrete_gpu' },
    recommendationProfile: { recommendedConfig: { fileTranscribe: { whisperUseGpu: false } } },
  })
})

test('a virtual machine is asked first, and a model that does not load is left out', async () => {
  const base = await cachedWhisperModel(WhisperModel.Base)
  // Each file keeps its length but consists of the letter x, so the archive unpacks properly and
  // the trouble shows only when the model is loaded.
  const spoilt = await zipformerArchive((content) => Buffer.alloc(content.length, 'x'))
  const server = await serveModels({ base: answerWith(404), zipformer: sendFile(spoilt) })
  const app = await startWith({ server, base, adapter: 'Microsoft Corporation Hyper-V virtual VGA' })
  const { dialog, press, open, result } = onScreen(app)
  await open()
  await press('Start')
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Run anyway' }).click()
  await result()
  await dialog.getByText(/engine was not measured/).waitFor()
  // The report is stored although the machine is virtual, but marked as less reliable.
  expect(await storedReport(app)).toMatchObject({ deviceProfile: 'virtual_machine', confidence: 'low' })
})
