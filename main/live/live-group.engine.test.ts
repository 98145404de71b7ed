/*
 * Runs whole live sessions against a real speech engine and ffmpeg, with windows and notifications
 * held in memory. A test starts the group for a page, feeds it samples as sound and a finished
 * webm as the recording, then ends the session by a stop, a crash or a cancelled start. It
 * compares the words, the events sent and the saved file with the sentences that were read. The
 * tests share one installed model and one group, so each has to leave the group stopped and the
 * model in place.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { modelUse } from '@main/models/model-use'
import { notification, windows } from '@platform'
import type { MemoryWindow } from '@platform/testing'
import { REALTIME_SESSION_START_CANCELLED_MESSAGE } from '@shared/constants/live/defaults'
import { createPresetWhisperParams } from '@shared/constants/live/engine-params'
import type { RealtimeClosePayload, RealtimeData, RealtimeErrorPayload } from '@shared/live/stream-group'
import { RecordingMode, RunningStatus } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { wordErrorRate } from '../../tests/support/librivox'
import { installMlEngine, installSmallModel, recordEvents, TEST_TRANSDUCER } from '../../tests/support/ml-engine'
import { descendantsOf } from '../../tests/support/processes'
import { installFfmpeg } from '../../tests/support/runtime'
import { READING, sentence, writeSamples } from '../../tests/support/samples'
import { LIVE_GROUPS } from './live-groups'
import { authorityForPages } from './session-authority.action'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * In samples. At two bytes each a piece has 3200 bytes, which is 100 ms at the 32 bytes per ms
 * that live sound has.
 */
const CHUNK = 1600
const group = LIVE_GROUPS.microphone.streaming
let page: MemoryWindow
const note = { params: { engine: 'sherpa-onnx', sherpaOnnxModel: TEST_TRANSDUCER } as const, realtimePreset: 'general' }
const request = { model: TEST_TRANSDUCER, realtime: { offlineMaxBacklogSec: 60 }, note }
const saveInfo: SaveInfo = {
  isSave: true,
  saveLocation: join(CONFIG.dirs.cacheDir, 'live'),
  tempFileName: 'talk.webm',
  saveFileName: 'talk.m4a',
  recordingMode: RecordingMode.Audio,
  recovery: { scene: 'realtime-microphone' },
}
let recording: Buffer
let model: string

/** Much faster than anybody speaks. */
async function speak(samples: Float32Array): Promise<void> {
  // `subarray` stops at the end of the samples, so the last piece may be shorter than the others.
  for (let start = 0; start < samples.length; start += CHUNK) {
    // Samples between -1 and 1 become 16-bit integers; the factor 32,767 keeps a full 1 from
    // overflowing.
    const pcm = Int16Array.from(samples.subarray(start, start + CHUNK), (sample) => sample * 32_767)
    expect(await group.sendData(pcm.buffer)).toEqual({ accepted: true })
    // 100 ms of sound every 8 ms or so, about twelve times the speed of speech.
    await pause(8)
  }
}

/** For good, since no other one can start. */
async function loseEngine(): Promise<void> {
  await group.pause()
  // Has to go before the kill, or a new engine could still load the model.
  rmSync(model, { recursive: true })
  // Registered before the kill, so that later tests get their model back even when this one fails.
  onTestFinished(() => void installSmallModel(TEST_TRANSDUCER))
  // Looks only among the children of this process, so an engine that something else runs is left
  // alone.
  const engine = descendantsOf(process.pid).find(({ command }) => command.includes('asr-realtime'))
  process.kill(engine!.pid, 'SIGKILL')
}

beforeAll(async () => {
  await Promise.all([installMlEngine(), installFfmpeg(), runMigrations()])
  model = installSmallModel(TEST_TRANSDUCER)
  const file = join(CONFIG.dirs.appDir, 'talk.webm')
  // A real Opus recording, because saving has to turn it into a playable m4a.
  execFileSync('ffmpeg', ['-v', 'error', '-i', writeSamples('talk', sentence(0)), '-c:a', 'libopus', file])
  recording = readFileSync(file)
})
// A fresh page for each test, since some tests end theirs and a group refuses to start for a page
// that has gone.
beforeEach(() => {
  page = windows.create() as unknown as MemoryWindow
})
// Does no harm after a test that ended its session: without one, `stop` just answers the last run
// log.
afterEach(() => group.stop())

test('a session gives every word once, and a pause ends the sentence before it', async () => {
  const eventsOf = recordEvents()
  expect(await group.start(request, saveInfo, page.sender)).toEqual({ audioPath: 'webview' })
  // The first start has finished, so this one answers nothing; while it was still under way, it
  // would throw.
  expect(await group.start(request, saveInfo, page.sender)).toBeUndefined()
  expect(modelUse.isInUse(TEST_TRANSDUCER)).toBe(true)
  await group.sendSaveData(recording)
  await speak(sentence(0))
  await group.pause()
  const heard = (await authorityForPages.getSnapshot('microphone')).segments.map(({ text }) => ({ text }))
  expect(wordErrorRate(heard, READING.slice(0, 1))).toBeLessThan(0.1)
  // Refused sound is answered with a reason, not an exception.
  expect(await group.sendData(new ArrayBuffer(3200))).toEqual({ accepted: false, reason: 'paused' })
  expect(await group.getStatus()).toBe(RunningStatus.Paused)
  await group.resume()
  await speak(sentence(2))
  // Both calls come before the end, so they share one stop: one close event, and the same log for
  // both.
  const logs = await Promise.all([group.stop(), group.stop()])

  const [closed, ...more] = eventsOf<RealtimeClosePayload>('realtime-microphone.close')
  expect(more).toEqual([])
  expect(logs).toEqual([closed?.log, closed?.log])
  expect((await ffmpegAction.getMediaInfo(closed!.saveFilePath!)).duration).toBeGreaterThan(1)
  const { status, segments } = await authorityForPages.getSnapshot('microphone')
  expect(status).toBe('closed')
  expect(wordErrorRate(segments, [READING[0]!, READING[2]!])).toBeLessThan(0.1)
  // At least one event changed the line in progress instead of beginning a new one.
  expect(eventsOf<RealtimeData>('realtime-microphone.data').some(({ isNew }) => !isNew)).toBe(true)
  expect([await group.isRunning(), modelUse.isInUse()]).toEqual([false, false])
})

// The ends are functions because the table is built before `beforeEach` has made a page.
test.each([
  ['its engine dies and its model is gone', 'error', loseEngine],
  ['its page goes', 'close', () => page.sender.end('crashed')],
])('a session ends once, and is a note, when %s', async (_what, channel, end) => {
  const eventsOf = recordEvents()
  await group.start(request, saveInfo, page.sender)
  await group.sendSaveData(recording)
  await speak(sentence(0))
  await end()
  // Nothing here awaits the end: the session stops by itself, so the test has to poll for it.
  await expect.poll(() => group.isRunning()).toBe(false)
  const ends = eventsOf<RealtimeErrorPayload>('realtime-microphone.close', 'realtime-microphone.error')
  // Events of both channels are gathered, so an end that was told on the wrong one, or on both,
  // fails here.
  expect(ends).toEqual(eventsOf(`realtime-microphone.${channel}`))
  expect(ends).toHaveLength(1)
  // Only the crashed page calls for a notification; in the other case the page is still there to
  // show the error.
  expect(notification.show).toHaveBeenCalledTimes(channel === 'close' ? 1 : 0)
  const { saveFilePath, newMedia } = ends[0]!
  expect([existsSync(saveFilePath!), newMedia?.filePath]).toEqual([true, saveFilePath])
  // Also the line that was in progress.
  expect(wordErrorRate(newMedia?.currentRunHistory?.transcripts ?? [], READING.slice(0, 1))).toBeLessThan(0.1)
})

// The ending is noted per source before `stop` first waits, so the other engine's start finds it
// and holds back.
test('after a crash, a session of the other engine waits for the end of the one before', async () => {
  await group.start(request, saveInfo, page.sender)
  await speak(sentence(0))
  page.sender.end('crashed')
  const next = windows.create() as unknown as MemoryWindow
  const params = createPresetWhisperParams('general')
  // It has no model here.
  await expect(LIVE_GROUPS.microphone.whisper.start({ params }, saveInfo, next.sender)).rejects.toThrow()
  // Without that wait, the start above would fail at once, while this group was still saving.
  expect(group.running).toBe(false)
})

test('a start that is stopped, or cannot succeed, leaves nothing', async () => {
  const eventsOf = recordEvents()
  const start = group.start(request, saveInfo, page.sender)
  // Attached before the stop, so that the rejection has a handler when it comes.
  const cancelled = expect(start).rejects.toThrow(REALTIME_SESSION_START_CANCELLED_MESSAGE)
  await expect(group.start(request, saveInfo, page.sender)).rejects.toThrow('error.taskAlreadyRunning')
  await group.stop()
  await cancelled
  // `prepare` throws before a session exists or the model is marked as in use, so there is nothing
  // to undo.
  await expect(group.start({ model: 'Tiny' }, saveInfo, page.sender)).rejects.toThrow('Unsupported model type: Tiny.')
  installSmallModel(TEST_TRANSDUCER)
  // A page that has gone gets no answer instead of an error, although the model is there again.
  page.sender.end('reloaded')
  expect(await group.start(request, saveInfo, page.sender)).toBeUndefined()
  expect(eventsOf('realtime-microphone.close', 'realtime-microphone.error')).toEqual([])
  expect([await group.isRunning(), modelUse.isInUse()]).toEqual([false, false])
})
