/*
 * Runs the speaker diarization hooks and their store against a bridge double whose runs stay open
 * until the test answers them. `mountNote` mounts the task runner, the progress binding and the
 * hooks of note 1 together, so a queued task leads to a call on the bridge. The tests then compare
 * the ids asked for with what the note shows.
 */
import { lateAnswer } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  useNoteSpeakerDiarization,
  useNoteSpeakerDiarizationProgressBinding,
  useNoteSpeakerDiarizationStatus,
} from './use-note-speaker-diarization'
import { useSpeakerDiarizationTaskRunner } from './use-speaker-diarization-task-runner'

vi.mock('@renderer/utils/notification')

const { actions } = useSpeakerDiarizationTaskStore.getState()
let bridge: BridgeDouble
/**
 * The answer of the latest run only. Each call of `speakerDiarization.run` replaces it, so
 * `answer` settles the run that was asked for last.
 */
let outcome: ReturnType<typeof lateAnswer<object>>

const askedRuns = () => bridge.callsTo('speakerDiarization.run').map(([runId]) => runId)
const enqueue = (id: number) => act(() => void actions.enqueueTask({ runHistoryId: id, mediaId: id }))
const answer = (result: object) => act(async () => outcome.resolve(result))

function mountNote() {
  return renderHook(() => {
    useSpeakerDiarizationTaskRunner()
    useNoteSpeakerDiarizationProgressBinding()
    return { ...useNoteSpeakerDiarization(aMedia(1)), ...useNoteSpeakerDiarizationStatus(1) }
  }).result
}

beforeEach(() => {
  vi.clearAllMocks()
  // The store belongs to the module and would carry its tasks over into the next test.
  actions.reset()
  bridge = installBridge({
    'speakerDiarization.isAvailable': () => true,
    'speakerDiarization.stop': () => {},
    'speakerDiarization.run': () => {
      outcome = lateAnswer()
      return outcome.promise
    },
    'media.getLightRows': () => [],
  })
})

test('a note is diarized once for each asking, and can be diarized again', async () => {
  const note = mountNote()
  await act(note.current.onSpeakerDiarization)
  // Note 1 is in the store already, so this adds nothing. A second run would show up in
  // `askedRuns` below.
  enqueue(1)
  // 0.426 is 42.6 percent, shown as 43.
  act(() => bridge.emit(IpcMainSendType.SpeakerDiarizationProgress, { runHistoryId: 1, progress: 0.426 }))
  expect(note.current).toMatchObject({ isBusy: true, isRunning: true, progress: 43 })
  await answer({ type: 'success', value: { speakerCount: 2 } })
  expect(note.current).toMatchObject({ isBusy: false, isCompleted: true })
  expect(sendSuccess).toHaveBeenCalledWith(expect.stringContaining('(2 '), expect.anything())

  await act(note.current.onSpeakerDiarization)
  expect([askedRuns(), note.current.isCompleted]).toEqual([[1, 1], false])
})

test('a stop is no error, and the next task starts only when the stopped one has ended', async () => {
  const note = mountNote()
  for (const id of [1, 2, 3, 4]) enqueue(id)
  // Task 2 still waits, so it leaves the queue without a call to the bridge. Only stopping task 1,
  // which runs, makes the one call, and task 3 has to wait until run 1 has answered.
  await act(() => actions.stopTask('speaker-diarization:2'))
  await act(() => actions.stopTask('speaker-diarization:1'))
  expect([askedRuns(), bridge.callsTo('speakerDiarization.stop').length]).toEqual([[1], 1])
  await answer({ type: 'error', message: 'error.pleaseTryAgain' })
  expect([askedRuns(), note.current.isCompleted]).toEqual([[1, 3], false])
  expect(sendSuccess).toHaveBeenCalledExactlyOnceWith('transcription.status.stopped', expect.anything())
  expect(sendError).not.toHaveBeenCalled()

  // The same answer as before, but nobody stopped run 3, so this time it is an error. Task 4
  // starts all the same.
  await answer({ type: 'error', message: 'error.pleaseTryAgain' })
  expect(askedRuns()).toEqual([1, 3, 4])
  expect(sendError).toHaveBeenCalledExactlyOnceWith('error.pleaseTryAgain', expect.anything())
})

test('without the model, its download is offered', async () => {
  // Holds for this test only, as a new bridge is installed before each one.
  bridge.answers['speakerDiarization.isAvailable'] = () => false
  const note = mountNote()
  await act(note.current.onSpeakerDiarization)
  expect(note.current).toMatchObject({ downloadDialogOpen: true, isBusy: false })
})
