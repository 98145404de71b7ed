/*
 * Drives both direct dictation engines with real ffmpeg and engine processes, while pages are
 * windows in memory. One spoken sentence is prepared once, as samples and as WebM, and each test
 * gets a new page. The groups are shared by all tests, so a test has to end its session with stop
 * or cleanup, or the next start would find it still open. Results are read from the recorded
 * events, the answers of the requests and the list of running programs.
 */
import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { modelUse } from '@main/models/model-use'
import { windows } from '@platform'
import type { MemoryWindow } from '@platform/testing'
import type { DictationRunClose, DictationRunError } from '@shared/dictation/events'
import { I18nKey } from '@shared/i18n/keys'
import type { RealtimeData } from '@shared/live/stream-group'
import { RecordingMode } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { SaveInfo } from '@shared/types/recording'
import { Windows } from '@shared/types/windows'
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { stageDictation } from '../../../scripts/build/programs/dictation'
import { stageTranscribe } from '../../../scripts/build/programs/transcribe'
import { wordErrorRate } from '../../../tests/support/librivox'
import { memoryWindow, openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { installMlEngine, installSmallModel, recordEvents, TEST_TRANSDUCER } from '../../../tests/support/ml-engine'
import { installTinyModel } from '../../../tests/support/models'
import { descendantsOf } from '../../../tests/support/processes'
import { installFfmpeg } from '../../../tests/support/runtime'
import { READING, sentence, writeSamples } from '../../../tests/support/samples'
import { DictationWindowManager } from '../window/dictation-window-manager'
import { directSherpa, directWhisper } from './direct-groups'

// Vitest moves this call above the imports, so the engines get the platform in memory too.
vi.mock('@platform', () => import('@platform/testing'))

const saveInfo: SaveInfo = {
  isSave: true,
  saveLocation: join(CONFIG.dirs.cacheDir, 'spoken'),
  tempFileName: 'spoken.webm',
  saveFileName: 'spoken.m4a',
  recordingMode: RecordingMode.Audio,
}
const whisper = { model: 'Tiny', language: 'en' }
/**
 * Both functions read page when they are called, so a test that replaces it starts the next
 * session for the new one.
 */
const engines = {
  whisper: { group: directWhisper, start: () => directWhisper.start([], whisper, saveInfo, undefined, page.sender) },
  sherpa: { group: directSherpa, start: () => directSherpa.start('', TEST_TRANSDUCER, saveInfo, {}, page.sender) },
}
/**
 * Errors per expected word: below 0.2 means fewer than one in five. A sentence heard twice would
 * fail as well, because added words count.
 */
const errorRate = (text = '') => wordErrorRate([{ text }], [READING[0]!])
type Stopped = string | { text: string }
const textOf = (stopped: Stopped) => (typeof stopped === 'string' ? stopped : stopped.text)
/**
 * Looks only at descendants of this process, so the programs of others don't disturb the counts.
 */
const programs = () => descendantsOf(process.pid).filter(({ command }) => /ffmpeg|dictation/.test(command))
let page: MemoryWindow
let pcm: Buffer
let webm: Buffer
/** The same sound, and more than a decoder takes at once. */
let largeWebm: Buffer

/** At places that no container knows of. */
function cut(sound: Buffer, unit = 1): Buffer[] {
  const chunks: Buffer[] = []
  // Sizes run 1, 32, 993, 874 and so on, at most 997 units. With a unit of 1000 a chunk has at
  // most 997,000 bytes, just under the 1,048,576 that the sherpa group takes at once.
  for (let start = 0, size = 1; start < sound.length; start += size * unit, size = ((size * 31) % 997) + 1) {
    chunks.push(sound.subarray(start, start + size * unit))
  }
  return chunks
}

beforeAll(async () => {
  const stage = { folder: dirname(CONFIG.whisperCpp.dictationAppBinPath.Vulkan), flavour: 'release' } as const
  await stageTranscribe(stage)
  await stageDictation(stage)
  await Promise.all([installMlEngine(), installFfmpeg(), installTinyModel(configStore.getModelSaveLocation())])
  installSmallModel(TEST_TRANSDUCER)
  const samples = sentence(0)
  // Scales samples to signed 16 bits: 0.5 becomes 16,383, as the array drops the fraction.
  pcm = Buffer.from(Int16Array.from(samples, (sample) => sample * 32_767).buffer)
  const wav = writeSamples('spoken', samples)
  // The output goes to a pipe, where ffmpeg can't go back to fill in a length, as with a live
  // recording. Node's default limit for the output would be too small for the large one, so it is
  // 64 MiB.
  const encode = (...options: string[]) =>
    execFileSync('ffmpeg', ['-v', 'error', '-i', wav, ...options, '-live', '1', '-'], { maxBuffer: 2 ** 26 })
  webm = encode('-c:a', 'libopus', '-f', 'webm')
  // Eight channels of 8-byte samples at 192,000 Hz make about 12.3 MB for each second of speech.
  largeWebm = encode('-c:a', 'pcm_f64le', '-ar', '192000', '-ac', '8', '-f', 'matroska')
})
beforeEach(() => {
  page = windows.create() as unknown as MemoryWindow
})

describe.each(['whisper', 'sherpa'] as const)('the %s engine', (type) => {
  const { group, start } = engines[type]

  test('hears WebM as it hears samples, wherever it is cut, and each request in its turn', async () => {
    const eventsOf = recordEvents()
    // Not awaited on purpose: the requests below must wait for their turn behind the start.
    void start()
    // All requests are made at once, and only the queue keeps them in order. The WebM sent between
    // pause and resume must be refused. The last stream lacks its final chunk and must still give
    // its text.
    const answers = await Promise.all([
      group.sendPcmData(pcm),
      group.pause(true),
      group.sendData(webm),
      group.resume(),
      group.sendBuffers(cut(webm)),
      group.pause(true),
      group.resume(),
      group.sendBuffers(type === 'whisper' ? [largeWebm] : cut(largeWebm, 1000)),
      group.pause(true),
      group.resume(),
      group.sendBuffers(cut(webm).slice(0, -1)),
      group.stop(),
    ])
    expect(answers.slice(0, 4)).toEqual([true, undefined, false, undefined])
    const texts = eventsOf<RealtimeData>('dictation.run.pause').map(({ text }) => text)
    for (const text of [...texts, textOf(answers.at(-1) as Stopped)]) expect(errorRate(text)).toBeLessThan(0.2)
    expect(texts).toHaveLength(3)
    expect(eventsOf('dictation.run.data')).not.toEqual([])
    // Exactly one close and no error may have arrived.
    const [closed, ...more] = eventsOf<DictationRunClose>('dictation.run.close', 'dictation.run.error')
    expect([existsSync(closed!.saveFilePath!), more, programs(), modelUse.isInUse()]).toEqual([true, [], [], false])
  })

  test('tells of a damaged stream, and the next session hears again until its page goes', async () => {
    const eventsOf = recordEvents()
    await start()
    void group.sendPcmData(pcm)
    const noise = new Uint8Array(1024 * 1024).fill(7)
    // The first chunk is taken before the decoder gives up. That failure sets the status to Error,
    // so the last one is refused.
    const answers = await Promise.all(Array.from({ length: 20 }, () => group.sendData(noise)))
    expect([answers[0], answers.at(-1)]).toEqual([true, false])
    await expect.poll(() => group.isRunning()).toBe(false)
    // The decoder's own complaints arrive as errors too, with other words, and are left out here.
    const failures = () =>
      eventsOf<DictationRunError>('dictation.run.error').filter(
        ({ error }) => error === I18nKey.dictation.errors.engineStopped,
      )
    expect(failures()).toHaveLength(1)
    expect(await group.sendPcmData(pcm)).toBe(false)
    // A pause still works after the failure, because the engine itself lives on and has heard the
    // samples sent before the noise.
    await group.pause(true)
    expect(errorRate(eventsOf<RealtimeData>('dictation.run.pause')[0]?.text)).toBeLessThan(0.2)

    // As from a page that records on through a pause.
    await group.resume()
    await group.sendPcmData(pcm)
    // The second half of a WebM stream lacks the header, so it is damaged for a new decoder.
    await group.sendData(webm.subarray(webm.length / 2))
    await group.pause()
    expect(failures()).toHaveLength(2)
    await group.resume()
    // The resume cleared the lines from before the pause, so none of them may come back.
    expect(textOf(await group.stop())).toBe('')

    await start()
    await group.sendBuffers(cut(webm))
    // A page that goes ends its session as a stop would, and the close event carries the text.
    page.sender.end('crashed')
    await expect.poll(() => eventsOf('dictation.run.close')).toHaveLength(2)
    expect(errorRate(eventsOf<DictationRunClose>('dictation.run.close')[1]!.latestRealtimeData.text)).toBeLessThan(0.2)

    page = windows.create() as unknown as MemoryWindow
    void start()
    void group.sendBuffers(cut(webm))
    await expect.poll(programs).toHaveLength(2)
    void group.cleanup()
    await start()
    // The second start waits behind the cleanup. One program is left, the engine, as a decoder
    // starts only with the first WebM chunk.
    expect([group.isRunning(), programs().length]).toEqual([true, 1])
    await group.cleanup()
    // Still two closes: a cleanup tells nobody.
    expect([programs(), eventsOf('dictation.run.close').length, modelUse.isInUse()]).toEqual([[], 2, false])
  })

  test('that dies again and again leaves the words that it was not sure of yet', async () => {
    const eventsOf = recordEvents()
    await start()
    await group.sendPcmData(pcm)
    const shown = () => eventsOf<RealtimeData>('dictation.run.data').at(-1)?.text
    await expect.poll(shown).toBeTruthy()
    await expect
      .poll(() => {
        // Kills on each poll, so an engine that was started again dies too, until the failure is
        // told.
        for (const { pid } of programs()) process.kill(pid, 'SIGKILL')
        return eventsOf('dictation.run.error')
      })
      .toHaveLength(1)
    // No engine is left, so there is nothing to resume. The last unsure text has become a line,
    // which stop still answers.
    await expect(group.resume()).rejects.toThrow(I18nKey.dictation.errors.engineStopped)
    expect(textOf(await group.stop())).toBe(shown())
  })
})

test('whisper answers what it heard before a pause, as often as it is stopped', async () => {
  await engines.whisper.start()
  await directWhisper.sendPcmData(pcm)
  await directWhisper.pause()
  const text = await directWhisper.stop()
  expect(errorRate(text)).toBeLessThan(0.2)
  // A pause that doesn't tell its text keeps the lines, and stop doesn't clear them, so a second
  // stop joins the same ones.
  expect(await directWhisper.stop()).toBe(text)
})

test('the ML engine answers a line for each sentence', async () => {
  await engines.sherpa.start()
  // The 64,000 zero bytes are 32,000 samples, or two seconds of silence at 16 kHz, which part the
  // sentences.
  await directSherpa.sendPcmBuffers([pcm, Buffer.alloc(64_000), pcm])
  const { text } = await directSherpa.stop()
  expect(text.split('\n')).toHaveLength(2)
})

test('a page chooses how the ML engine cuts its sound', async () => {
  const realtime = { sherpaStrategyId: 'offline.energy-vad-two-line.v1' }
  await directSherpa.start('', TEST_TRANSDUCER, saveInfo, { realtime }, page.sender)
  expect(programs()[0]!.command).toContain('--mode energy-vad-two-line')
  await directSherpa.cleanup()
})

test('a start that fails leaves no recording', async () => {
  // Needs a folder of its own, since the other tests write a file of the same name to the usual
  // one.
  const unsaved = { ...saveInfo, saveLocation: join(CONFIG.dirs.cacheDir, 'unsaved') }
  await expect(directWhisper.start([], { model: 'Unknown' }, unsaved, undefined, page.sender)).rejects.toThrow()
  // By the end of the next one, it would be there.
  await engines.whisper.start()
  await directWhisper.stop()
  expect(existsSync(join(unsaved.saveLocation, unsaved.tempFileName))).toBe(false)
})

test('a page that goes takes no session of the next one along', async () => {
  const { start } = engines.whisper
  await start()
  void directWhisper.stop()
  void start()
  const { sender } = page
  page = windows.create() as unknown as MemoryWindow
  const starting = start()
  // The old page's close is queued behind the new page's start. When its turn comes, the session
  // belongs to a page that is still there, so it stays open.
  sender.end('reloaded')
  await starting
  expect(await directWhisper.sendPcmData(pcm)).toBe(true)
  await directWhisper.cleanup()
})

test('while the user dictates, the window at the cursor shows none of its words', async () => {
  vi.restoreAllMocks()
  page = openMemoryWindow(Windows.MainWindow)
  await DictationWindowManager.shared.showAt({ x: 0, y: 0 })
  await engines.whisper.start()
  await directWhisper.sendPcmData(pcm)
  await directWhisper.stop()
  const received = [page, memoryWindow(Windows.DictationWindow)].map((window) =>
    receivedOn(window, Channel.DictationRunData),
  )
  // While the window at the cursor is visible, events go to the main window alone.
  expect(received).toEqual([[expect.objectContaining({ isNew: true })], []])
})
