/*
 * Runs a real `PageSession` with the real microphone store against a fake bridge to the main
 * process and a fake recorder. `open` wires these together; a test then replaces single bridge
 * answers, emits main-process events and reads `runningInfo` to see what the user would be shown.
 * Late answers hold a call open, so that a test can act in the middle of a start, a stop or a
 * save. The store outlives a single test, which is why `open` resets it.
 */
import { lateAnswer } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { showAlert, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import * as toast from '@renderer/components/notification/toast'
import type { BaseRecorder } from '@renderer/features/recording/recorder/base-recorder'
import type { RealtimePcmOptions } from '@renderer/features/recording/recorder/pcm-stream'
import type { RecorderEvents } from '@renderer/features/recording/recorder/recorder-events'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { LIVE_CHANNELS } from '@shared/live/live-channels'
import { RecordingStatus, RunningStatus } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { SaveInfo } from '@shared/types/recording'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { resolveSessionStatus } from '../controls/ui-status'
import { chooseLiveEngine } from './engines'
import { PageSession } from './page-session'

vi.mock('@renderer/utils/notification')
// Mocked without an answer, `showConfirm` gives undefined, which counts as a refusal. A test that
// stops a running session must therefore set an answer or pass `skipConfirm`.
vi.mock('@renderer/components/dialog/alert-dialog-provider')
// Without this, a start would fail on the missing model before it ever asks the engine.
vi.mock('@renderer/features/transcribe/values/model-files', () => ({ checkModelFileExists: async () => true }))

const store = () => useRealtimeMicrophoneStore.getState()
const info = () => store().runningInfo
/**
 * Must name the group that `chooseLiveEngine` picks for the model set in `open`; otherwise the
 * answers below would belong to an engine that is not used.
 */
const GROUP = 'sherpaRealtimeMicrophone'
/**
 * Serves as payload for both the close and the error event. `newMedia` is what makes the session
 * count as saved.
 */
const SAVED = {
  log: 'Hello.',
  saveFilePath: '/music/a.m4a',
  newMedia: aMedia(1),
  latestRealtimeData: { text: '', isNew: false },
}
const { close, error } = LIVE_CHANNELS.microphone

/** Stands for a microphone; a test speaks through it. */
class Microphone {
  recordingStatus = RecordingStatus.Stopped
  events: RecorderEvents = {}
  pcm?: RealtimePcmOptions
  get isRecording() {
    return this.recordingStatus === RecordingStatus.Recording
  }
  start = async (events: RecorderEvents) => {
    this.events = events
    this.recordingStatus = RecordingStatus.Recording
  }
  /**
   * The session may stop its recorder more than once, for example when it ends and again when
   * listening ends. Only the first call reports the end, and the status changes before that, so a
   * nested call returns at once.
   */
  stop = vi.fn(() => {
    if (this.recordingStatus === RecordingStatus.Stopped) return
    this.recordingStatus = RecordingStatus.Stopped
    void this.events.onRecordEnd?.()
  })
  pause = () => {}
  resume = () => {}
  waitForRealtimePcmIdle = async () => {}
  /**
   * Keeps the options, so that a test can push sound through `onChunk`.
   */
  startRealtimePcmStream = async (pcm: RealtimePcmOptions) => {
    this.pcm = pcm
  }
  getLastStopPayload = () => undefined
  clearLastStopPayload = () => {}
  getLastStartError = () => undefined
}

/**
 * `audioPath` decides who hears: 'capture-engine' leaves the recorder here unused, 'webview' makes
 * the window send the sound, and none makes the start answer nothing, as when a session runs
 * already.
 */
function open(audioPath?: string) {
  const bridge = installBridge({
    [`${GROUP}.start`]: () => audioPath && { audioPath },
    // The close goes out before the stop is answered. `PageSession` relies on that order and
    // treats a stop that is answered without an end as failed.
    [`${GROUP}.stop`]: () => bridge.emit(close, SAVED),
    'media.getLightRows': () => [],
    'utils.trackAnalyticsEvent': () => {},
    'recordingRecovery.listPending': () => ({ type: 'success', value: [] }),
    'utils.getRecentSystemPowerEvents': () => [],
  })
  useRealtimeMicrophoneStore.setState({ model: 'en-zipformer-onnx', isAsrModel: true })
  store().actions.resetSession()
  const microphone = new Microphone()
  const session = new PageSession({
    scope: 'microphone',
    recorder: microphone as unknown as BaseRecorder,
    startRecorder: microphone.start,
    explainRecorderFailure: () => 'error.startRecordingFailed',
    store: () => store().actions,
    chooseEngine: () => chooseLiveEngine('microphone', store()),
    // Checks that the page already shows the start while it prepares. A failed check rejects
    // `start()`, so the test notices it.
    prepare: async () => {
      expect(info().isStarting).toBe(true)
      return { isSave: true } as SaveInfo
    },
    savingText: () => 'notification.saveRecording.processingAudio',
  })
  // Listening begins here, before any start, and ends with the test, which also stops the
  // microphone.
  onTestFinished(session.listen())
  return { bridge, microphone, session }
}

beforeEach(() => vi.resetAllMocks())

test('a new session waits until the one before has shown its note', async () => {
  const { bridge, session } = open('capture-engine')
  // The first question is refused and later ones are accepted, so the first stop below changes
  // nothing.
  vi.mocked(showConfirm).mockResolvedValueOnce(false).mockResolvedValue(true)
  const order: string[] = []
  const list = lateAnswer<object[]>()
  // Storing ends with a reload of the media list; holding that back keeps the first session in its
  // saving phase.
  bridge.answers['media.getLightRows'] = () => list.promise
  await session.start()
  expect(info()).toMatchObject({ status: RunningStatus.Running, isStarting: false, audioPath: 'capture-engine' })
  await session.stop()
  expect(info().isStopping).toBe(false)

  await session.stop()
  expect(info()).toMatchObject({ status: RunningStatus.Closed, isStopping: true })
  bridge.answers[`${GROUP}.start`] = () => {
    order.push('started')
    return { audioPath: 'capture-engine' }
  }
  // It has to wait for the saving. If it did not, it would find the old run still in place and
  // return, and 'started' would be missing from the order.
  const next = session.start()
  await expect.poll(() => bridge.callsTo('media.getLightRows')).toHaveLength(1)
  order.push('shown')
  list.resolve([])
  await next
  expect(order).toEqual(['shown', 'started'])
  expect(info().status).toBe(RunningStatus.Running)
})

test('a start that is stopped at once is undone, and the next one works', async () => {
  const { bridge, session } = open('capture-engine')
  const answer = lateAnswer<object>()
  bridge.answers[`${GROUP}.start`] = () => answer.promise
  // Answers without a close event, so undoing the start is left to `cancel`.
  bridge.answers[`${GROUP}.stop`] = () => {}
  bridge.answers[`${GROUP}.cancel`] = () => {}
  const start = session.start()
  // The stop must come after the engine was asked and before it has answered.
  await expect.poll(() => bridge.callsTo(`${GROUP}.start`)).toHaveLength(1)
  await session.stop()
  answer.resolve({ audioPath: 'capture-engine' })
  await start
  expect(bridge.callsTo(`${GROUP}.cancel`)).toHaveLength(1)
  expect(info()).toMatchObject({ status: RunningStatus.Closed, isStarting: false })
  await session.start()
  expect(info().status).toBe(RunningStatus.Running)
})

test.each([
  ['the speech engine', false],
  ['the capture', true],
])(
  'when %s fails, that is said at once, for as long as nobody has seen it, and not again when all is saved',
  async (_what, isCaptureFailure) => {
    const { bridge, session } = open('capture-engine')
    await session.start()
    // The microphone scope listens to both engines' channels, but only events on those of the
    // running engine count.
    bridge.emit(LIVE_CHANNELS.whisperMicrophone.error, { ...SAVED, error: 'of another engine' })
    expect(info().status).toBe(RunningStatus.Running)
    const isEnding = { type: 'status', scope: 'microphone', sessionId: 's', version: 2, status: 'stopping' } as const
    const failure = { error: 'It died', isCaptureFailure }
    // The failure arrives with the status change, before anything is saved, and is told at this
    // point.
    bridge.emit(IpcMainSendType.RealtimeSessionContentDelta, { ...isEnding, failure })
    expect(info()).toMatchObject({ isStopping: true, status: RunningStatus.Error })
    await expect.poll(() => showAlert).toHaveBeenCalledTimes(isCaptureFailure ? 1 : 0)
    // The error event ends the session and carries the same failure, which is not told again. The
    // close after it finds the session ended and is ignored.
    bridge.emit(error, { ...SAVED, ...failure })
    bridge.emit(close, SAVED)
    await expect.poll(() => info().isStopping).toBe(false)
    expect(info()).toMatchObject({ status: RunningStatus.Error, newMedia: { id: 1 } })
    // Counted again after the saving, since a second alert could only have come by now.
    expect(showAlert).toHaveBeenCalledTimes(isCaptureFailure ? 1 : 0)
    expect(sendError).toHaveBeenCalledTimes(isCaptureFailure ? 0 : 1)
    if (!isCaptureFailure)
      expect(sendError).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ autoClose: false }))
  },
)

test('after a stop, the last words are written, and then the recording is saved', async () => {
  const { bridge, session } = open('capture-engine')
  const ended = lateAnswer<void>()
  // Keeps the stop unanswered, so that the phases between the request and the end can be seen.
  bridge.answers[`${GROUP}.stop`] = () => ended.promise
  await session.start()
  const stopped = session.stop({ skipConfirm: true })
  const shown = () => resolveSessionStatus(info(), 'stopped')
  await expect.poll(shown).toBe('finishing')
  const change = { type: 'status', scope: 'microphone', sessionId: 's', version: 2 } as const
  // Recognition is over, so the text counts as stopped, while `isStopping` stays true until the
  // note is stored.
  bridge.emit(IpcMainSendType.RealtimeSessionContentDelta, { ...change, status: 'closed' })
  expect([shown(), info().isStopping]).toEqual(['stopped', true])
  bridge.emit(close, SAVED)
  ended.resolve()
  await stopped
  await expect.poll(() => info().isStopping).toBe(false)
})

test('a disk without room for the recording is named until somebody has read it', async () => {
  const { bridge, session } = open('capture-engine')
  const messageKey = 'recording.errors.storageFull'
  // The saving notice does not go through the mocked notification helper, so the toast itself is
  // watched.
  const tell = vi.spyOn(toast, 'sendError')
  bridge.answers['recordingStorage.validate'] = () => ({ valid: false, messageKey })
  // An end without a note leads to the storage check, whose message key replaces the general
  // failure text.
  bridge.answers[`${GROUP}.stop`] = () => bridge.emit(close, { ...SAVED, saveFilePath: undefined, newMedia: undefined })
  await session.start()
  await session.stop({ skipConfirm: true })
  await expect.poll(() => tell).toHaveBeenCalledWith(messageKey, expect.objectContaining({ autoClose: false }))
})

test('a session that another page runs is left alone', async () => {
  const { bridge, session } = open()
  await session.start()
  expect(sendWarning).toHaveBeenCalledOnce()
  // The start was refused, so this page owns no session and must not stop the one that runs.
  expect(bridge.callsTo(`${GROUP}.stop`)).toEqual([])
  expect(info()).toMatchObject({ status: RunningStatus.Closed, isStarting: false })
})

test('a start that waited for the end of a session from before a crash is not ended with it', async () => {
  const { bridge, session } = open('capture-engine')
  bridge.answers[`${GROUP}.start`] = () => {
    // Comes before the start is answered, so it cannot belong to the new session; it only makes
    // the page reload its list.
    bridge.emit(close, SAVED)
    return { audioPath: 'capture-engine' }
  }
  await session.start()
  expect(info().status).toBe(RunningStatus.Running)
})

test('the window sends what it hears, waits while the session is held back, and ends with it', async () => {
  const { bridge, microphone, session } = open('webview')
  // One answer for each chunk sent: the silence, the first sound, then the chunk that is held
  // back. After these, everything is accepted, which brings the session back to running.
  const answers = [{ accepted: true }, { accepted: true }, { accepted: false, reason: 'paused' }]
  bridge.answers[`${GROUP}.sendData`] = () => answers.shift() ?? { accepted: true }
  bridge.answers[`${GROUP}.getStatus`] = () => RunningStatus.Running
  const time = vi.spyOn(performance, 'now').mockReturnValue(1000)
  await session.start()
  const hear = () => microphone.pcm?.onChunk(new ArrayBuffer(2))
  // 300 ms after the start at 1000. At 32 bytes per millisecond the missing time makes 9600 bytes,
  // sent ahead of the 2 bytes heard.
  time.mockReturnValue(1300)
  await hear()
  const sent = bridge.callsTo(`${GROUP}.sendData`).map(([chunk]) => (chunk as ArrayBuffer).byteLength)
  expect(sent, 'silence for the 300 ms before, and the sound').toEqual([9600, 2])
  expect(info().status).toBe(RunningStatus.Running)
  await hear()
  expect(info().status).toBe(RunningStatus.Paused)
  await hear()
  expect(info().status).toBe(RunningStatus.Running)
  expect(bridge.callsTo(`${GROUP}.sendData`)).toHaveLength(4)

  bridge.answers[`${GROUP}.sendData`] = () => ({ accepted: false, reason: 'closed' })
  await hear()
  await hear()
  // The first of the two chunks is refused as closed, and the second is no longer sent: 4 + 1 = 5.
  expect(bridge.callsTo(`${GROUP}.sendData`)).toHaveLength(5)
  // Only the stop answer emits a close in this test, so the note shows that the window ended the
  // session by itself.
  await expect.poll(() => info().newMedia?.id).toBe(1)
  expect(info().status).toBe(RunningStatus.Closed)
})
