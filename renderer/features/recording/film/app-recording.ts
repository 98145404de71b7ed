import { showAlert } from '@renderer/components/dialog/alert-dialog-provider'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { ensureHomePermissionsOrGuide } from '@renderer/store/permission-guide.store'
import { useQmRecordingAppStore } from '@renderer/store/recording/app.store'
import { getWindowAndAppList } from '@renderer/store/recording/recordable-windows'
import {
  openRecordingRecoveryDialog,
  openRecordingRecoveryDialogOrNotify,
} from '@renderer/store/recording/recovery.store'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RecordingStatus } from '@shared/types/enums'
import type { ActiveRecording, NativeRecordingEnd } from '@shared/types/recording'
import { addRecordingToLibrary } from '../add-to-library'
import { confirmDiscard } from '../checks/confirm-discard'
import { notifyAppRecorderInterruption } from '../checks/interruption-alert'
import { validateRecordingStorageBeforeStart } from '../checks/storage-check'
import { chosenMicrophone } from '../microphone/chosen-microphone'
import { AppRecorder, getRecorderStartFailureI18nKey } from '../recorder/app-recorder'
import { sendChunksInOrder } from '../recorder/chunk-sender'
import { stopTracks } from '../recorder/microphone-input'
import type { RecorderStopPayload } from '../recorder/recorder-events'
import { RecordingClock } from '../recorder/recording-clock'
import { toStopPayload } from './native-end'

const { Recording, Paused, Stopped } = RecordingStatus
const { recording } = ipcAction

/** Enough to see what goes on. The film itself gets the processor's time. */
const PREVIEW: MediaTrackConstraints = { frameRate: { ideal: 15 }, width: { max: 1280 }, height: { max: 1280 } }

const store = () => useQmRecordingAppStore.getState()
const reasonOf = (error: unknown) => ({ error: tryGetErrorMessage(error) })

export interface AppRecordingEvents {
  /** The microphone's, 0 to 100. */
  onLevel(level: number): void
  /** The live picture of what is recorded. */
  onPreview(stream: MediaStream | null): void
  onActive(active: ActiveRecording | null): void
  /** Answers false when the user went to the settings instead. */
  confirmMicrophone(deviceId?: string): Promise<boolean>
  /** Tells how the saving goes. */
  notice: Record<'sendStartMessage' | 'sendSuccessMessage' | 'sendFailedMessage' | 'closeStartMessage', () => void>
}

/**
 * Records a window or a screen into a note. The main process says who captures: its capture engine, of which this
 * window only shows a picture, or this window's own recorder.
 */
export class AppRecording {
  readonly recorder = new AppRecorder()
  private active?: ActiveRecording
  private preview?: MediaStream
  /** Of a native recording; the window's recorder has one of its own. */
  private clock?: RecordingClock
  private isStarting = false
  /** False once the screen has gone. Nothing may record then, not even a start that is still under way. */
  private isWanted = false
  private isFinalising = false
  private isStopRequested = false
  /** Milliseconds since the epoch. */
  private startedAt?: number

  constructor(private readonly events: AppRecordingEvents) {}

  private get isNative(): boolean {
    return this.active?.recordPath === 'capture-engine'
  }

  /** A second call during a start does nothing. */
  async record(): Promise<void> {
    const { recordingStatus, selectedWindow } = store()
    if (this.isStarting || recordingStatus !== Stopped || !selectedWindow) return
    this.isStarting = true
    this.isWanted = true
    useQmRecordingAppStore.setState({ isStarting: true })
    try {
      await this.start()
    } finally {
      this.isStarting = false
      useQmRecordingAppStore.setState({ isStarting: false })
    }
  }

  pause(): void {
    OBS_LOGGER.info({ event: 'recording.app.pause', message: 'App recording paused' })
    if (this.isNative) void recording.pauseRecord()
    else this.recorder.pause()
    this.clock?.halt()
    store().actions.setRecordingStatus(Paused)
  }

  resume(): void {
    OBS_LOGGER.info({ event: 'recording.app.resume', message: 'App recording resumed' })
    if (this.isNative) void recording.resumeRecord()
    else this.recorder.resume()
    this.clock?.run()
    store().actions.setRecordingStatus(Recording)
  }

  async stop(): Promise<void> {
    if (!this.active || this.isFinalising) return
    this.isStopRequested = true
    store().actions.setProcessSaveLoading(true)
    // The window's recorder has chunks to deliver first, and then calls for the saving itself.
    if (this.isNative) await this.finalise()
    else this.recorder.stop()
  }

  async cancel(): Promise<void> {
    // A recording that has ended meanwhile is being saved.
    if (!(await confirmDiscard()) || !this.active || this.isFinalising) return
    if (!(await this.discard())) return void openRecordingRecoveryDialogOrNotify(I18nKey.error.somethingWentWrong)
    OBS_LOGGER.info({ event: 'recording.app.stop', message: 'Recording cancelled', context: { isCancel: true } })
  }

  /** For when the screen goes. What was recorded is saved all the same. */
  leave(): void {
    this.isWanted = false
    if (this.isStarting) this.recorder.stop()
    else void this.stop()
  }

  /** The capture engine has stopped by itself. */
  endedByEngine(end: NativeRecordingEnd): void {
    if (end.sessionId !== this.active?.sessionId) return
    const title = I18nKey.error.captureInterruptedTitle
    const body = I18nKey.recording.errors.storageFull
    void this.finalise(end.reason === 'disk-full' ? () => showAlert({ title, body }) : this.tellOf(toStopPayload(end)))
  }

  private start(): Promise<void> {
    return observeOperation({
      event: 'recording.app.start',
      context: { windowId: store().selectedWindow?.id },
      handler: async (operation) => {
        try {
          const obstacle = await this.prepare()
          if (obstacle) return operation.end({ status: 'cancel', message: obstacle })
          operation.end({ status: 'success', message: 'App recording started' })
        } catch (error) {
          operation.end({ status: 'fail', message: 'Failed to start app recording', extra: reasonOf(error) })
          await this.discard()
          if (this.isWanted) sendError(getRecorderStartFailureI18nKey(error))
        }
      },
    })
  }

  /** Starts recording, unless something stands in the way that the user has been told of. Answers what. */
  private async prepare(): Promise<string | undefined> {
    const windowList = await getWindowAndAppList()
    if (!windowList) {
      await ensureHomePermissionsOrGuide(['screenRecording'], () => this.record())
      return 'No recordable windows returned; showing permission guide'
    }
    const { resolution, selectedWindow } = await store().actions.syncWindowListSelection(windowList)
    if (!selectedWindow || (resolution !== 'exact' && resolution !== 'remapped')) {
      sendWarning(I18nKey.warning.appNotFound)
      return 'Selected window is no longer available for recording'
    }
    const microphone = chosenMicrophone()
    if (!(await this.events.confirmMicrophone(microphone))) return 'App recording start cancelled by dual audio notice'
    const saveInfo = { ...AppRecorder.generateSaveVideoFileInfo(), microphone }
    if (!(await validateRecordingStorageBeforeStart(saveInfo))) {
      return 'App recording start blocked by storage validation'
    }
    // Another screen may have chosen a source of its own since.
    await recording.selectRecordApp(selectedWindow.id, selectedWindow.captureEngineSourceId)
    store().actions.setRecordingTime('00:00')
    this.startedAt = Date.now()
    this.active = await recording.startRecord(saveInfo)
    if (!this.isWanted) throw new Error('The screen has gone')
    if (this.isNative) void this.watchEngine(this.active)
    else await this.recordHere(microphone)
    this.events.onActive(this.active)
    store().actions.setRecordingStatus(Recording)
    return undefined
  }

  /** The engine records already. A picture of that is nice to have, and nobody waits for it. */
  private async watchEngine(watched: ActiveRecording): Promise<void> {
    this.clock = new RecordingClock(store().actions.setRecordingTime)
    this.clock.run()
    // A live picture of the screen would show itself, again and again, in the film as well.
    // And a Wayland desktop would ask once more what to show.
    if (store().selectedWindow?.isScreen || store().selectedWindow?.isFilmedByDesktop) return
    try {
      const preview = await navigator.mediaDevices.getDisplayMedia({ video: PREVIEW, audio: false })
      if (this.active !== watched) return stopTracks(preview)
      this.preview = preview
      this.events.onPreview(preview)
      // The browser offers to stop it, which the film survives.
      for (const track of preview.getTracks()) track.addEventListener('ended', () => this.events.onPreview(null))
    } catch (error) {
      OBS_LOGGER.warn({
        event: 'recording.app.preview-play.failed',
        message: 'Failed to show a preview of the native recording',
        extra: reasonOf(error),
      })
    }
  }

  private async recordHere(micDeviceId?: string): Promise<void> {
    const onData = sendChunksInOrder(recording.sendData, (error) => {
      const event = 'recording.app.runtime-write.failed'
      OBS_LOGGER.error({ event, message: 'Failed to persist app recording chunk', extra: reasonOf(error) })
      this.recorder.stop()
    })
    await this.recorder.start(
      {
        bufferData: false,
        onData,
        onFailed: (error) => this.failedWhileRecording(error),
        onUpdateTime: store().actions.setRecordingTime,
        onMicVolume: this.events.onLevel,
        onRecordEnd: () => this.endedHere(),
      },
      { micDeviceId },
    )
    if (!this.recorder.isRecording) throw this.recorder.getLastStartError() ?? new Error('Recorder was stopped')
    this.events.onPreview(this.recorder.mediaStream)
  }

  private failedWhileRecording(error: Error): void {
    const event = 'recording.app.runtime-failed'
    OBS_LOGGER.error({ event, message: 'App recorder failed while recording', extra: reasonOf(error) })
    if (this.recorder.recordingStatus === Stopped) return
    // Another microphone could not be opened. What there is so far must not be lost to it.
    sendError(I18nKey.recording.errors.microphoneFailed)
    this.recorder.stop()
  }

  private async endedHere(): Promise<void> {
    const payload = this.recorder.getLastStopPayload()
    this.recorder.clearLastStopPayload()
    if (payload?.reason !== 'cancel') await this.finalise(this.tellOf(payload))
  }

  private tellOf(stopPayload?: RecorderStopPayload) {
    const { startedAt: sessionStartedAt, isStopRequested: userStopRequested } = this
    const end = { sessionStartedAt, userStopRequested, stopPayload }
    return () => notifyAppRecorderInterruption({ scene: 'app', isFilm: true, alert: showAlert, ...end })
  }

  /** Makes the file, and says why. However many reasons a recording has to end, that happens once. */
  private async finalise(tell?: () => Promise<unknown>): Promise<void> {
    if (this.isFinalising || !this.active) return
    this.isFinalising = true
    this.clock?.halt()
    store().actions.setProcessSaveLoading(true)
    // Nobody may be there to read it.
    void tell?.()
    await this.save()
    this.forget()
  }

  private save(): Promise<void> {
    const { notice } = this.events
    notice.sendStartMessage()
    return observeOperation({
      event: 'recording.app.stop',
      context: { isCancel: false },
      handler: async (operation) => {
        try {
          const filePath = await recording.stopRecord()
          if (!filePath) throw new Error('Recording save file path is empty')
          store().actions.setSaveRecordingResult(await addRecordingToLibrary(filePath, true))
          notice.sendSuccessMessage()
          operation.end({ status: 'success', message: 'App recording saved' })
        } catch (error) {
          operation.end({ status: 'fail', message: 'Failed to stop app recording', extra: reasonOf(error) })
          if (await openRecordingRecoveryDialog()) notice.closeStartMessage()
          else notice.sendFailedMessage()
        }
      },
    })
  }

  /** Answers false when some of it may be left on the disk. */
  private async discard(): Promise<boolean> {
    this.recorder.cancel()
    let isGone = true
    if (this.active) {
      await recording.cancelRecord().catch((error) => {
        isGone = false
        const event = 'recording.app.cancel-record-failed'
        OBS_LOGGER.warn({ event, message: 'Failed to cancel the recording', extra: reasonOf(error) })
      })
    }
    this.forget()
    return isGone
  }

  private forget(): void {
    if (this.preview) stopTracks(this.preview)
    this.clock?.halt()
    this.preview = undefined
    this.clock = undefined
    this.active = undefined
    this.startedAt = undefined
    this.isFinalising = false
    this.isStopRequested = false
    this.events.onPreview(null)
    this.events.onActive(null)
    this.events.onLevel(0)
    store().actions.setProcessSaveLoading(false)
    store().actions.setRecordingStatus(Stopped)
  }
}
