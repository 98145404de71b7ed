/*
 * Runs one microphone recording at a time, from the search for a device to the note in the
 * library. A start checks the microphone and the storage, has the main process prepare a file, and
 * only then lets the recorder listen; chunks go to that process in order. However the recorder
 * ends, by stop, by leaving or by a failed write, its end callback leads to the save. The
 * microphone store carries status, time and result to the views, while this class keeps only what
 * a session needs for itself.
 */
import { showAlert } from '@renderer/components/dialog/alert-dialog-provider'
import { buildAudioArchiveRecorderInfo } from '@renderer/config/recording'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useQmRecordingMicrophoneStore } from '@renderer/store/recording/microphone.store'
import { NOTHING_SAVED } from '@renderer/store/recording/recording-fields'
import { openRecordingRecoveryDialogOrNotify } from '@renderer/store/recording/recovery.store'
import { generateFileName } from '@renderer/utils/file-name'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RecordingStatus } from '@shared/types/enums'
import { addRecordingToLibrary } from '../add-to-library'
import { confirmDiscard } from '../checks/confirm-discard'
import { notifyAppRecorderInterruption } from '../checks/interruption-alert'
import { validateRecordingStorageBeforeStart } from '../checks/storage-check'
import { findMicrophone } from '../microphone/chosen-microphone'
import { sendChunksInOrder } from '../recorder/chunk-sender'
import { MicrophoneRecorder } from '../recorder/microphone-recorder'
import { mapRecordingRecoveryErrorToI18nKey } from '../recovery/recovery-error'

const { Recording, Paused, Stopped } = RecordingStatus
const { microphoneRecording } = ipcAction

const store = () => useQmRecordingMicrophoneStore.getState()
const reasonOf = (error: unknown) => ({ error: tryGetErrorMessage(error) })

function planRecording() {
  const { audioSaveLocation, audioArchivePreset } = useConfigStore.getState()
  return buildAudioArchiveRecorderInfo({
    saveLocation: audioSaveLocation,
    fileStem: generateFileName('Recording-{date}').name,
    preset: audioArchivePreset,
    recoveryScene: 'microphone-record',
  })
}

/** Records the microphone into a note: this window hears and encodes, the main process writes the file. */
export class VoiceRecording {
  private readonly recorder = new MicrophoneRecorder()
  /**
   * Covers the gap before the store's status changes: it stays Stopped until a start has
   * succeeded, so the status alone would let a second start through.
   */
  private isStarting = false
  /** False once the screen has gone. Nothing may listen then, not even a start that is still under way. */
  private isWanted = false
  /** Milliseconds since the epoch. */
  private startedAt?: number
  /**
   * Set by `stop()` alone, so an end by leaving or by a failed write is not reported as the user's
   * wish.
   */
  private isStopRequested = false

  constructor(private readonly onLevel: (level: number) => void) {}

  /** A second call during a start does nothing. */
  async record(): Promise<void> {
    if (this.isStarting || store().recordingStatus !== Stopped) return
    this.isStarting = true
    this.isWanted = true
    try {
      await this.start()
    } finally {
      this.isStarting = false
    }
  }

  pause(): void {
    OBS_LOGGER.info({ event: 'recording.pause', message: 'Recording paused' })
    this.recorder.pause()
    this.onLevel(0)
    store().actions.setRecordingStatus(Paused)
  }

  resume(): void {
    OBS_LOGGER.info({ event: 'recording.resume', message: 'Recording resumed' })
    this.recorder.resume()
    // If the recorder did not resume, the store stays at Paused.
    if (this.recorder.isRecording) store().actions.setRecordingStatus(Recording)
  }

  /** The file is saved once the recorder has delivered its last chunk. */
  stop(): void {
    // Without a running recorder no save would follow, and nothing would clear the loading flag
    // set below.
    if (this.recorder.recordingStatus === Stopped) return
    this.isStopRequested = true
    this.onLevel(0)
    store().actions.setProcessSaveLoading(true)
    this.recorder.stop()
  }

  async cancel(): Promise<void> {
    await observeOperation({
      event: 'recording.stop',
      context: { isCancel: true },
      // The confirmation can stay open for long, so the recorder's status is checked again after
      // the answer.
      handler: async (operation) => {
        // A recording that has ended meanwhile is being saved.
        if (!(await confirmDiscard()) || this.recorder.recordingStatus === Stopped) {
          return operation.end({ status: 'cancel', message: 'Stop cancelled' })
        }
        this.recorder.cancel()
        this.onLevel(0)
        try {
          await microphoneRecording.cancelRecord()
          operation.end({ status: 'success', message: 'Recording cancelled' })
        } catch (error) {
          operation.end({ status: 'fail', message: 'Failed to discard the recording', extra: reasonOf(error) })
          // What is left of it can be deleted there.
          void openRecordingRecoveryDialogOrNotify(I18nKey.error.somethingWentWrong)
        }
        // Runs after a failed discard too. `record()` refuses to begin unless the status is
        // Stopped, so skipping the reset would block the next recording.
        this.forgetSession()
        store().actions.reset()
      },
    })
  }

  /** For when the screen goes. What was recorded is saved all the same. */
  leave(): void {
    // Cleared before the stop, so that a start still waiting for the main process sees it and does
    // not open the microphone.
    this.isWanted = false
    this.recorder.stop()
  }

  followDevice(deviceId: string): void {
    if (deviceId) void this.recorder.switchDevice(deviceId)
  }

  private start(): Promise<void> {
    return observeOperation({
      event: 'recording.start',
      context: { inputDeviceId: useDeviceStore.getState().inputDevice },
      handler: async (operation) => {
        const deviceId = await findMicrophone()
        if (!deviceId) {
          sendError(I18nKey.recording.errors.noMicrophone)
          return operation.end({ status: 'fail', message: 'No input device available for recording' })
        }
        const saveInfo = planRecording()
        // Tells the catch block whether the main process already holds a session that must be
        // cancelled.
        let isPrepared = false
        try {
          if (!(await validateRecordingStorageBeforeStart(saveInfo))) {
            return operation.end({ status: 'cancel', message: 'Recording start blocked by storage validation' })
          }
          const { setSaveRecordingResult, setRecordingTime, setRecordingStatus } = store().actions
          // The old result is cleared only after the storage check, so a blocked start leaves it
          // in place.
          setSaveRecordingResult(NOTHING_SAVED)
          setRecordingTime('00:00')
          this.forgetSession()
          await microphoneRecording.startRecord(saveInfo)
          isPrepared = true
          // The screen may have gone during the await above. Listening is then skipped, the
          // recorder is not recording, and the next line throws, which cancels the prepared
          // session.
          if (this.isWanted) await this.listen(deviceId)
          if (!this.recorder.isRecording) throw this.recorder.getLastStartError() ?? new Error('Recorder was stopped')
          this.startedAt = Date.now()
          setRecordingStatus(Recording)
          operation.end({ status: 'success', message: 'Recording started' })
        } catch (error) {
          // A failure of this clean-up is swallowed so that the first error is the one reported.
          if (isPrepared) await microphoneRecording.cancelRecord().catch(() => {})
          // If `startRecord` itself rejects, `isPrepared` is still false and the message is mapped
          // from that error. If the recorder fails afterwards, the cause is the microphone.
          const cause = isPrepared
            ? I18nKey.recording.errors.microphoneFailed
            : mapRecordingRecoveryErrorToI18nKey(tryGetErrorMessage(error))
          if (this.isWanted) sendError(cause)
          operation.end({ status: 'fail', message: 'Failed to start recording', extra: reasonOf(error) })
        }
      },
    })
  }

  private listen(deviceId: string): Promise<void> {
    return this.recorder.start(deviceId, {
      bufferData: false,
      onData: sendChunksInOrder(microphoneRecording.sendData, (error) => {
        OBS_LOGGER.error({
          event: 'recording.runtime-write.failed',
          message: 'Failed to persist microphone recording chunk',
          extra: reasonOf(error),
        })
        // A gap in the file would be worse than an early end, so recording stops and what was
        // written goes to the save.
        this.recorder.stop()
      }),
      onFailed: (error) => {
        // Another microphone could not be opened, which ends the recording. Other failures are told elsewhere.
        if (this.recorder.recordingStatus !== Stopped) sendError(I18nKey.recording.errors.microphoneFailed)
        OBS_LOGGER.error({
          event: 'recording.recorder.failed',
          message: 'Microphone recorder failed',
          extra: reasonOf(error),
        })
      },
      onMicVolume: this.onLevel,
      onUpdateTime: store().actions.setRecordingTime,
      // The one way into `save()`: `stop()` and `leave()` only stop the recorder and rely on this
      // callback.
      onRecordEnd: () => this.save(),
    })
  }

  private save(): Promise<void> {
    // Read and then cleared, so that a later session cannot report this one's reason for stopping.
    const stopPayload = this.recorder.getLastStopPayload()
    this.recorder.clearLastStopPayload()
    // Copied now because `forgetSession()` in the finally block clears both before the
    // interruption notice needs them.
    const { startedAt: sessionStartedAt, isStopRequested: userStopRequested } = this
    const { setProcessSaveLoading, setSaveRecordingResult, setRecordingStatus } = store().actions
    // `stop()` has set this already, but an end through `leave()` or a failed write has not.
    setProcessSaveLoading(true)
    return observeOperation({
      event: 'recording.save',
      context: { stopReason: stopPayload?.reason ?? 'unknown' },
      handler: async (operation) => {
        try {
          const filePath = await microphoneRecording.stopRecord()
          // An empty answer counts as a failed save and takes the same way to recovery as a
          // rejection.
          if (!filePath) throw new Error('Recording file save failed: no path returned')
          const saved = await addRecordingToLibrary(filePath, false)
          setSaveRecordingResult(saved)
          operation.end({ status: 'success', message: 'Recording saved', context: { mediaId: saved.media?.id } })
        } catch (error) {
          operation.end({ status: 'fail', message: 'Recording file save failed', extra: reasonOf(error) })
          store().actions.setRecordingTime('00:00')
          await openRecordingRecoveryDialogOrNotify()
        } finally {
          // Success and failure both end here, so the dialog can be closed and the next recording
          // can begin.
          this.onLevel(0)
          setProcessSaveLoading(false)
          setRecordingStatus(Stopped)
          this.forgetSession()
        }
        // Comes after the status is back at Stopped, and also after a failed save.
        const end = { sessionStartedAt, userStopRequested, stopPayload }
        await notifyAppRecorderInterruption({ scene: 'microphone', alert: showAlert, ...end })
      },
    })
  }

  private forgetSession(): void {
    this.startedAt = undefined
    this.isStopRequested = false
  }
}
