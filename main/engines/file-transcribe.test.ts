/*
 * Drives a window's run through preparation up to the start of Whisper, with the preparation steps
 * and the engine replaced by spies. `start` requests run 7 for the in-memory window that
 * `beforeEach` opens, and the tests compare its answer with the events that this window received.
 * The action is one object shared by all tests, so each run has to be cleared before the next
 * test.
 */
import { join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { ManualStop } from '@main/core/manual-stop'
import { modelUse } from '@main/models/model-use'
import type { MemoryWindow } from '@platform/testing'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { Windows } from '@shared/types/windows'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openMemoryWindow, receivedOn } from '../../tests/support/memory-windows'
import { fileTranscribeAction as action } from './file-transcribe.action'
import { vocalSeparationBridge } from './ml-engine/vocal-separation-bridge'
import { whisperTranscribeAction } from './whisper/whisper-transcribe.action'

// The moments between a request and its engine, which are too short to hit with real programs.

vi.mock('@platform', () => import('@platform/testing'))

const audio = join(CONFIG.dirs.cacheDir, 'talk.wav')
const derived = (path: string) => ({ path, isOriginal: false, cleanup: async () => {} })
/**
 * Both options are on, so that a run passes through separation and then noise reduction.
 */
const params = { ...defaultWhisperParams, vocalSeparation: true, fileAudioDenoise: 'light' as const }
const start = (audioPath = audio, output?: string) =>
  action.runWithParams('7', params, audioPath, output, window.sender)

let window: MemoryWindow

beforeEach(() => {
  window = openMemoryWindow(Windows.MainWindow)
  vi.spyOn(vocalSeparationBridge, 'isModelAvailable').mockReturnValue(true)
  vi.spyOn(ffmpegAction, 'prepareVocalSeparation').mockResolvedValue(derived('voice'))
  // The result carries the name of its input, so 'clean voice' proves that noise reduction was
  // given the separated voice.
  vi.spyOn(ffmpegAction, 'prepareFileTranscribeAudio').mockImplementation(async (from) =>
    derived(`clean ${from.inputPath}`),
  )
  vi.spyOn(whisperTranscribeAction, 'runWithParams').mockResolvedValue(true)
})

afterEach(async () => {
  await action.stopAll()
  vi.restoreAllMocks()
})

test('the engine hears the separated voice after noise reduction, and each stage is reported', async () => {
  expect(await start()).toBe(true)
  // The last undefined is what `openHalfHeard` answers when its database work fails: the engine
  // still starts, without earlier words.
  expect(whisperTranscribeAction.runWithParams).toHaveBeenCalledWith('7', params, 'clean voice', undefined, undefined)
  expect(receivedOn(window, 'whisper.run.progress')).toEqual(
    ['audio_preprocessing', 'vocal_separating', 'audio_preprocessing'].map((stage) => ({
      runningId: '7',
      progress: 0,
      stage,
    })),
  )
})

test.each([
  ['a stop that the step obeys', () => action.stop(7), true],
  ['a stop that comes too late for the step', () => action.stop(7), false],
  ['a reload of the page', () => window.sender.end('reloaded'), true],
])('%s ends the preparation with one stop event, and no engine starts', async (_case, interrupt, obeys) => {
  // The step stays pending until the signal aborts. Then it either rejects or still delivers its
  // audio, and the run has to end as stopped in both cases.
  vi.mocked(ffmpegAction.prepareVocalSeparation).mockImplementation(
    ({ signal }) =>
      new Promise((resolve, reject) =>
        signal?.addEventListener('abort', () => (obeys ? reject(new ManualStop()) : resolve(derived('voice')))),
      ),
  )
  const started = start()
  // The first call has registered its run before its first await, so the second finds it preparing
  // and answers false.
  expect([await start(), action.running, modelUse.isInUse(params.model)]).toEqual([false, true, true])
  await interrupt()
  expect([await started, action.running]).toEqual([undefined, false])
  // A reload has already removed the run from the map, yet the event is still sent, because no
  // newer run has taken the id.
  expect(receivedOn(window, 'whisper.run.error')).toEqual([{ runId: 7, isManualStop: true }])
  expect(whisperTranscribeAction.runWithParams).not.toHaveBeenCalled()
})

test('a failed preparation, or a path that is not the page’s, fails the request and sends no end', async () => {
  const voice = { ...derived('voice'), cleanup: vi.fn() }
  vi.mocked(ffmpegAction.prepareVocalSeparation).mockResolvedValueOnce(voice)
  vi.mocked(ffmpegAction.prepareFileTranscribeAudio).mockRejectedValueOnce(new Error('No noise model'))
  await expect(start()).rejects.toThrow('No noise model')
  // The separated voice is an intermediate result, which has to be released even though the step
  // after it failed.
  expect(voice.cleanup).toHaveBeenCalledOnce()
  vi.mocked(ffmpegAction.prepareVocalSeparation).mockRejectedValue(new Error('No space left'))
  await expect(start()).rejects.toThrow('No space left')
  await expect(start('/etc/passwd')).rejects.toThrow('pathNotAllowed')
  await expect(start(audio, join(CONFIG.dirs.appDir, 'config'))).rejects.toThrow('pathNotAllowed')
  // The rejection itself tells the caller, so no error event follows, and `stop` finds nothing
  // left under this id.
  expect([action.running, await action.stop(7), receivedOn(window, 'whisper.run.error')]).toEqual([false, false, []])
})
