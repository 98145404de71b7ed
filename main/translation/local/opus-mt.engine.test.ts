/*
 * Runs the local translation service and its actions against an engine process, and follows it
 * through the runtime states it sends. The first tests use the engine of installMlEngine with
 * small test models; the last one puts a scripted engine in its place to bring about crashes and
 * silence. Each test gets a fresh copy of the models and a new record of events, and releases the
 * engine at its end.
 */
import { cpSync, existsSync, mkdirSync, truncateSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { modelUse } from '@main/models/model-use'
import { I18nKey } from '@shared/i18n/keys'
import { OpusMTType } from '@shared/translation/opus-mt'
import type { OpusMtRuntimeState } from '@shared/translation/runtime-state'
import { IpcMainSendType } from '@shared/types/ipc'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  fakeEngineCalls,
  installFakeEngine,
  installMlEngine,
  isAlive,
  recordEvents,
} from '../../../tests/support/ml-engine'
import { TEST_TRANSLATION_MODELS, TEST_TRANSLATOR } from '../../../tests/support/translation'
import { translationActions } from '../translation.action'
import { opusMtTranslationService } from './opus-mt.service'

// Vitest lifts this above the imports, so modules loaded there already get the testing platform.
vi.mock('@platform', () => import('@platform/testing'))

const compact = { ...TEST_TRANSLATOR, type: OpusMTType.Q8 }
/**
 * The first onnx is the folder of all translation models, the last one holds the weights of this
 * model.
 */
const weights = join(CONFIG.dirs.modelLocation, 'onnx', TEST_TRANSLATOR.model, 'onnx')
let states: () => OpusMtRuntimeState[]

beforeAll(() => installMlEngine())

beforeEach(async () => {
  const events = recordEvents()
  states = () => events(IpcMainSendType.TranslationOpusMtRuntimeStateChanged)
  // Copied anew for each test, since some of them cut or delete these files.
  cpSync(TEST_TRANSLATION_MODELS, join(CONFIG.dirs.modelLocation, 'onnx'), { recursive: true })
  // Must be given the configured location: for another path it logs an error, stores nothing and
  // does not throw.
  await translationActions.initModelPath(CONFIG.dirs.modelLocation)
})
afterEach(() => opusMtTranslationService.release())

const statuses = () => states().map(({ status }) => status)

test('a model loads once for all who ask, translates, and gives way to another', async () => {
  expect(await translationActions.readModelFolder()).toEqual([TEST_TRANSLATOR, compact])
  // Both ask before the model is loaded, so they have to share one load.
  const answers = await Promise.all([
    translationActions.translateByOpusMT(['Hello world.'], TEST_TRANSLATOR),
    translationActions.ensureOpusMtWorker(TEST_TRANSLATOR),
  ])
  expect(answers).toEqual([['Hallo Welt.'], { type: 'success', value: null }])
  expect([statuses()[0], statuses().at(-1), states().at(-1)?.idleReleaseSec]).toEqual(['warming', 'active', 300])
  expect(modelUse.isInUse()).toBe(false)

  // Two thousand sentences keep the engine busy long enough for the next calls to meet it at work.
  const first = translationActions.translateByOpusMT(['One. '.repeat(2000)], TEST_TRANSLATOR)
  const second = translationActions.translateByOpusMT(['Two.'], compact)
  await vi.waitUntil(() => statuses().at(-1) === 'translating', { timeout: 30_000 })
  // Asking for another model is refused while a translation runs, whereas the translation in
  // second waits for its turn.
  expect(await translationActions.ensureOpusMtWorker(compact)).toMatchObject({
    type: 'error',
    message: I18nKey.translation.opusMT.messages.switchBlockedBusy,
  })
  // The space after the last sentence is gone: 1999 times 'Eins. ' and a final 'Eins.'.
  expect((await first)[0]).toMatch(/^(Eins\. ){1999}Eins\.$/)
  expect(await second).toEqual(['Zwei.'])
})

test('an engine at work is never too slow', async () => {
  // The text is long and the limit two seconds, yet the answer must come whole: 6 × 4000 − 1 =
  // 23999 characters.
  const answer = opusMtTranslationService.translate(TEST_TRANSLATOR, ['One. '.repeat(4000)], { timeoutMs: 2000 })
  expect((await answer)[0]).toHaveLength('Eins. '.length * 4000 - 1)
})

test('a cut model file says so, and the other type of the model still works', async () => {
  // The file keeps its name, so a check by names would not notice. The failure has to come from
  // loading.
  truncateSync(join(weights, 'encoder_model.onnx'), 1000)
  const message = I18nKey.error.loadModelFailed
  await expect(translationActions.translateByOpusMT(['One.'], TEST_TRANSLATOR)).rejects.toThrow(message)
  expect(states().at(-1)).toMatchObject({ status: 'error', errorMessage: message })
  expect(await translationActions.translateByOpusMT(['One.'], compact)).toEqual(['Eins.'])
})

test('one type of a model is deleted, and only from the catalogue', async () => {
  // Loads the model first, so that the deletion meets an engine that holds it.
  await opusMtTranslationService.ensureReady(TEST_TRANSLATOR)
  await translationActions.deleteModel(TEST_TRANSLATOR)
  expect([existsSync(join(weights, 'encoder_model.onnx')), states().at(-1)?.status]).toEqual([false, 'idle'])
  // The other type is still listed, which shows that the common files were kept for it.
  expect(await translationActions.readModelFolder()).toEqual([compact])
  await expect(translationActions.deleteModel({ ...compact, model: '../../bin' })).rejects.toThrow('Unknown')
  await expect(translationActions.readFolderTree('/etc')).rejects.toThrow(I18nKey.error.pathNotAllowed)

  const elsewhere = join(CONFIG.dirs.appDir, 'elsewhere')
  mkdirSync(elsewhere)
  await translationActions.initModelPath(elsewhere)
  // initModelPath does not reject for a foreign folder, so the unchanged setting is what shows the
  // refusal.
  expect(configStore.getValue('onnxModelPath')).toBe(join(CONFIG.dirs.modelLocation, 'onnx'))
})

test('an engine that dies is replaced at the next use, and one at work ends with a message', async () => {
  // Answers each line with its own texts. 'crash' ends the process, 'stall' gets no answer, and
  // the line that is no message must be passed over by the reader.
  installFakeEngine(`
    say({ type: 'ready' })
    require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
      const { type, id, texts } = JSON.parse(line)
      if (type === 'quit' || texts[0] === 'crash') process.exit(3)
      console.log('not a message')
      if (texts[0] !== 'stall') say({ type: 'result', id, texts })
    })`)
  const translate = (text: string, timeoutMs?: number) =>
    translationActions.translateByOpusMT([text], TEST_TRANSLATOR, { timeoutMs })
  const { errors } = I18nKey.translation
  expect(await translate('a')).toEqual(['a'])
  // Killed between two uses, so no translation is lost: the state falls back to idle, not to
  // error.
  process.kill(fakeEngineCalls()[0]!.pid, 'SIGKILL')
  await vi.waitUntil(() => statuses().at(-1) === 'idle', { timeout: 10_000 })
  expect(await translate('b')).toEqual(['b'])
  await expect(translate('crash')).rejects.toThrow(errors.engineStopped)
  // No answer comes within 200 ms, which must read as a timeout and not as a stopped engine.
  await expect(translate('stall', 200)).rejects.toThrow(errors.engineTimeout)
  expect(statuses().at(-1)).toBe('error')

  // Stopping one translation ends its engine, and not the turn of the next.
  const stop = new AbortController()
  const stalled = opusMtTranslationService.translate(TEST_TRANSLATOR, ['stall'], { signal: stop.signal })
  // Queued behind the stalled one, without a signal of its own, so the abort must not reach it.
  const waiting = opusMtTranslationService.translate(TEST_TRANSLATOR, ['c'])
  await vi.waitUntil(() => statuses().at(-1) === 'translating', { timeout: 30_000 })
  stop.abort()
  await expect(stalled).rejects.toMatchObject({ name: 'AbortError' })
  expect(await waiting).toEqual(['c'])
  await opusMtTranslationService.release()
  // Covers every process the fake engine started, also those that crashed, stalled or were
  // stopped.
  expect(fakeEngineCalls().filter(({ pid }) => isAlive(pid))).toEqual([])
})
