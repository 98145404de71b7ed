import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { createNotification } from '@renderer/components/notification/use-notification'
import { i18nT } from '@renderer/components/text/use-i18n'
import {
  notifySherpaRealtimeOverloadWarning,
  type OverloadWarningState,
} from '@renderer/features/recording/checks/overload-warning'
import { isCaptureEnginePath } from '@renderer/features/recording/microphone/use-microphone-routing'
import { RecordingClock } from '@renderer/features/recording/recorder/recording-clock'
import { checkModelFileExists } from '@renderer/features/transcribe/values/model-files'
import { ipcAction } from '@renderer/ipc/action'
import { listenManyIPC } from '@renderer/ipc/listen'
import { observeOperation } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { openRecordingRecoveryDialog, useRecordingRecoveryStore } from '@renderer/store/recording/recovery.store'
import { toCustomProtocolMediaUrl } from '@renderer/utils/media-url'
import { type NotificationOptions, sendError, sendWarning } from '@renderer/utils/notification'
import { REALTIME_SESSION_START_CANCELLED_MESSAGE } from '@shared/constants/live/defaults'
import { isI18nKey } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { LIVE_CHANNELS, type LiveChannels } from '@shared/live/live-channels'
import type { LiveFailure, RealtimeSessionContentDelta } from '@shared/live/session-content'
import type { RealtimeClosePayload, RealtimeErrorPayload, RealtimeOverloadPayload } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RecordingStatus, RunningStatus } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { SaveInfo } from '@shared/types/recording'
import { withTimeout } from '@shared/utils/with-timeout'
import type { LiveEngine } from './engines'
import { tellInterruption } from './interruption'
import type { PageSessionOptions, PageSessionStore } from './session-options'
import { SessionReport } from './session-report'
import { hearInWindow } from './window-audio'

const CLOCK_TICK_MS = 200
/** For the recorder's last piece, after a stop. */
const RECORDER_PATIENCE_MS = 5000

const { runModel, saveRecording } = I18nKey.notification

/** From the press on Start until the note is stored. */
interface Run {
  engine: LiveEngine
  saveInfo?: SaveInfo
  /** Milliseconds since the epoch. None while it starts. */
  startedAt?: number
  /** The main process has answered its start. */
  hasEngine?: boolean
  isStopRequested: boolean
  hasEnded: boolean
  /** The user knows why it ends by itself. */
  isFailureTold?: boolean
  clock: RecordingClock
  report: SessionReport
  /** Resolves when this window has sent all that it heard. */
  recorderEnd?: Promise<void>
  warned: OverloadWarningState
}

/** A stop during the start may come before there is anything to stop. */
function throwIfUnwanted({ isStopRequested, hasEnded }: Run): void {
  if (isStopRequested || hasEnded) throw new Error(REALTIME_SESSION_START_CANCELLED_MESSAGE)
}

/** A cause that has words of its own is told in them. */
function tellModelFailure(cause: string, options: NotificationOptions = {}): void {
  if (cause === I18nKey.warning.taskInRunning) sendWarning(cause)
  else sendError(isI18nKey(cause) ? cause : runModel.failed, { title: i18nT(runModel.title), ...options })
}

/**
 * The window's side of one live source. The main process recognises and saves; this side starts and ends it, hears for
 * it where no capture engine does, and shows what became of it. One lives as long as the window.
 */
export class PageSession {
  private run?: Run
  private saving?: Promise<void>
  private readonly modelNotice = createNotification(runModel)
  private readonly saveNotice = createNotification(saveRecording)

  constructor(readonly options: PageSessionOptions) {}

  /** Does nothing while one runs. The one before is stored first, since the main process keeps only one text. */
  async start(): Promise<void> {
    await this.saving
    if (this.run) return
    const engine = this.options.chooseEngine()
    const run: Run = {
      engine,
      report: new SessionReport(this.options, engine),
      isStopRequested: false,
      hasEnded: false,
      clock: new RecordingClock((...time) => this.store.setRecordingTime(...time), CLOCK_TICK_MS),
      warned: {},
    }
    this.run = run
    this.store.setRunningInfo({ isStarting: true })
    try {
      const saveInfo = await this.options.prepare()
      if (saveInfo && !run.isStopRequested) await this.launch(run, saveInfo)
    } finally {
      this.store.setRunningInfo({ isStarting: false })
      if (!run.startedAt && !run.hasEnded) this.run = undefined
    }
  }

  /** What was said before it is still recognised. */
  async pause(): Promise<void> {
    const run = this.liveRun
    if (!run) return
    const { recorder } = this.options
    recorder.pause()
    this.showPause(run)
    try {
      await recorder.waitForRealtimePcmIdle()
      await run.engine.group.pause()
    } catch (error) {
      run.report.warn('pause.failed', 'Failed to pause realtime', error)
      if (run.hasEnded) return
      recorder.resume()
      this.showProgress(run)
      sendError(I18nKey.error.pauseFailed)
    }
  }

  /** The engine goes first, so that it is ready for the first word. */
  async resume(): Promise<void> {
    const run = this.liveRun
    if (!run) return
    try {
      // A pause that still waits for this must reach the engine first.
      await this.options.recorder.waitForRealtimePcmIdle()
      await run.engine.group.resume()
    } catch (error) {
      run.report.warn('resume.failed', 'Failed to resume realtime', error)
      if (!run.hasEnded) sendError(I18nKey.error.continueFailed)
      return
    }
    if (run.hasEnded) return
    this.options.recorder.resume()
    this.showProgress(run)
  }

  /** Resolves when the session has ended. Its note may still be on the way. During a start it cancels that. */
  async stop({ skipConfirm = false } = {}): Promise<void> {
    const { run } = this
    if (!run || run.hasEnded || run.isStopRequested) return
    if (!run.startedAt) {
      run.isStopRequested = true
      await run.engine.group.stop()
      return
    }
    await observeOperation({
      event: run.report.nameOf('stop'),
      handler: async (operation) => {
        const isAsked = !skipConfirm && this.options.asksAtStop !== false
        const question = { ...I18nKey.confirm.stop, actionButtonVariant: 'destructive' as const }
        // Meanwhile it may have ended by itself.
        if ((isAsked && !(await showConfirm(question))) || run.hasEnded || run.isStopRequested) {
          return operation.end({ status: 'cancel', message: 'Stop cancelled' })
        }
        run.isStopRequested = true
        run.clock.halt()
        this.store.setRunningInfo({ isStopping: true, volume: 0 })
        this.saveNotice.sendStartMessage(this.options.savingText())
        run.report.track('STOPPED')
        const hasStopped = await this.finish(run)
        if (hasStopped) operation.end({ status: 'success', message: 'Session stopped' })
        else operation.end({ status: 'fail', message: 'Failed to stop session' })
      },
    })
  }

  /** Resolves when no note is on the way any more. */
  readonly stored = async (): Promise<void> => this.saving

  /** Follows what the main process tells of this source. Answers the function that ends it, for when the page goes. */
  listen(): () => void {
    const { scope, recorder } = this.options
    const families: LiveChannels[] = [LIVE_CHANNELS[scope]]
    if (scope === 'microphone') families.push(LIVE_CHANNELS.whisperMicrophone)
    const removers = families.map((channels) => {
      const act = (handle: (run: Run) => void) => {
        if (this.run?.engine.channels === channels) handle(this.run)
      }
      const end = (payload: RealtimeClosePayload, failure?: RealtimeErrorPayload) => {
        if (this.run?.hasEngine) return act((run) => this.end(run, payload, failure))
        // The page before this one began it. A start that is under way here waits for just that.
        if (payload.newMedia)
          void useMediaStore
            .getState()
            .actions.loadList()
            .catch(() => {})
      }
      return listenManyIPC({
        [channels.running]: (progress: { stage: string } | null) =>
          act(() => {
            if (progress) this.modelNotice.sendUpdateMessage(I18nKey.transcription.progress.modelInitializing)
          }),
        [channels.overload]: (payload: RealtimeOverloadPayload) => act((run) => this.warnOfOverload(run, payload)),
        [channels.close]: (payload: RealtimeClosePayload) => end(payload),
        [channels.error]: (payload: RealtimeErrorPayload) => end(payload, payload),
      })
    })
    const stopFollowing = listenManyIPC({
      [IpcMainSendType.RealtimeSessionContentDelta]: (delta: RealtimeSessionContentDelta) => {
        if (delta.scope !== scope || delta.type !== 'status') return
        if (delta.status === 'stopping') this.showEnding(delta.failure)
        if (delta.status === 'closed') this.showSaving()
      },
    })
    return () => {
      for (const remove of [...removers, stopFollowing]) remove()
      recorder.stop()
    }
  }

  private get store(): PageSessionStore {
    return this.options.store()
  }

  private get liveRun(): Run | undefined {
    const { run } = this
    return run?.startedAt && !run.hasEnded && !run.isStopRequested ? run : undefined
  }

  private launch(run: Run, saveInfo: SaveInfo): Promise<void> {
    const { engine } = run
    run.saveInfo = saveInfo
    const { recorder, onStarted } = this.options
    this.store.resetSession()
    this.store.setRunningInfo({ isStarting: true })
    return observeOperation({
      event: run.report.nameOf('start'),
      context: run.report.describe(),
      handler: async (operation) => {
        try {
          if (!(await checkModelFileExists(engine.model))) throw new Error(I18nKey.error.invalidModel)
          throwIfUnwanted(run)
          this.modelNotice.sendStartMessage()
          const answer = await engine.start(saveInfo)
          if (!answer) throw new Error(I18nKey.warning.taskInRunning)
          run.hasEngine = true
          throwIfUnwanted(run)
          const { audioPath } = answer
          if (!isCaptureEnginePath(audioPath)) {
            await hearInWindow(this.options, run, {
              onHeldBack: () => this.showPause(run),
              onGoingOn: () => this.showProgress(run),
              onEnded: () => this.followRecorder(run),
            })
          }
          throwIfUnwanted(run)
          run.startedAt = Date.now()
          run.clock.run()
          this.store.setRunningInfo({ status: RunningStatus.Running, audioPath })
          onStarted?.()
          run.report.start()
          this.modelNotice.sendSuccessMessage()
          operation.end({ status: 'success', message: 'Session started' })
        } catch (error) {
          const message = tryGetErrorMessage(error)
          const isCancelled = message === REALTIME_SESSION_START_CANCELLED_MESSAGE || run.isStopRequested
          recorder.stop()
          this.modelNotice.closeStartMessage()
          if (!isCancelled) tellModelFailure(message)
          // Its end is told as well, but nothing came of it.
          if (run.hasEngine && !run.hasEnded) {
            this.run = undefined
            await engine.group
              .cancel()
              .catch((failure) => run.report.warn('start.undo', 'Failed to end the start', failure))
          }
          if (!run.hasEnded) this.store.resetSession()
          if (isCancelled) operation.end({ status: 'cancel', message: 'Session start cancelled' })
          else operation.end({ status: 'fail', message: 'Failed to start session', extra: { error: message } })
        }
      },
    })
  }

  /** Ends the session in the main process, which then tells of the end. Answers whether that worked. */
  private async finish(run: Run): Promise<boolean> {
    const { recorder } = this.options
    try {
      // Its last piece belongs into the recording, also after a pause.
      if (recorder.recordingStatus !== RecordingStatus.Stopped) recorder.stop()
      if (run.recorderEnd && (await withTimeout(run.recorderEnd, RECORDER_PATIENCE_MS)).timedOut) {
        run.report.warn('recorder-stop.timeout', 'Recorder stop timed out, forcing IPC stop')
      }
      await run.engine.group.stop()
      // The end is told before the stop is answered.
      if (!run.hasEnded) throw new Error('The session was gone')
      return true
    } catch (error) {
      run.report.warn('stop.failed', 'Realtime session stop request failed', error)
      if (run.hasEnded) return false
      run.hasEnded = true
      this.run = undefined
      this.saveNotice.closeStartMessage()
      if (!(await openRecordingRecoveryDialog())) sendError(I18nKey.error.stopWhisperStreamFailed)
      this.store.setRunningInfo({ status: RunningStatus.Error, isStopping: false, volume: 0 })
      run.report.end('stop_request_failed')
      this.options.onEnded?.()
      return false
    }
  }

  private end(run: Run, payload: RealtimeClosePayload, failure?: RealtimeErrorPayload): void {
    if (run.hasEnded) return
    run.hasEnded = true
    run.clock.halt()
    this.tellCause(run, failure)
    this.options.recorder.stop()
    const { saveFilePath, newMedia } = payload
    this.store.setRunningInfo({
      status: failure ? RunningStatus.Error : RunningStatus.Closed,
      isStopping: true,
      isRunningDone: true,
      volume: 0,
      newMedia,
      ...(saveFilePath && { saveFilePath, saveFileUrl: toCustomProtocolMediaUrl(saveFilePath) }),
    })
    this.saving = this.tellOutcome(run, payload, failure !== undefined).finally(() => {
      this.saving = undefined
      this.run = undefined
      this.store.setRunningInfo({ isStopping: false })
      this.options.onEnded?.()
    })
  }

  private async tellOutcome(run: Run, payload: RealtimeClosePayload, isError: boolean): Promise<void> {
    const { isStopRequested } = run
    const { newMedia, isCutShort } = payload
    // The notification at that moment is easily missed, and some desktops show none.
    const { liveSoundLost, liveTextUnwritten } = I18nKey.backend.errors
    if (isCutShort) sendWarning(newMedia ? liveSoundLost : liveTextUnwritten, { autoClose: false })
    if (!newMedia) {
      if (isStopRequested || !(await openRecordingRecoveryDialog())) await this.tellUnsaved(run)
      return run.report.end('save_failed')
    }
    // The note is there, even when its list cannot be read just now.
    await useMediaStore
      .getState()
      .actions.loadList()
      .catch((error) => run.report.warn('save.list', 'Failed to refresh media list after save', error))
    this.saveNotice.sendSuccessMessage()
    run.report.end(isError ? 'stream_error' : isStopRequested ? 'user_stop' : 'stream_closed')
  }

  /** What was recorded is kept, and the button that leads to it appears. */
  private async tellUnsaved({ saveInfo }: Run): Promise<void> {
    await useRecordingRecoveryStore.getState().actions.checkPendingSessions({ forceOpen: false })
    const storage = saveInfo && (await ipcAction.recordingStorage.validate(saveInfo).catch(() => undefined))
    // Saving takes minutes after a long session, and whoever has spoken may be elsewhere by then.
    this.saveNotice.sendFailedMessage(storage?.valid === false ? storage.messageKey : undefined, { autoClose: false })
  }

  /** It may have ended by itself, as when the microphone was unplugged. */
  private async followRecorder(run: Run): Promise<void> {
    if (!run.startedAt || run.hasEnded || run.isStopRequested) return
    this.tellCause(run)
    await this.finish(run)
  }

  /** It hears nothing more, but its last words may take a moment. */
  private showEnding(failure?: LiveFailure): void {
    const { run } = this
    if (!run?.startedAt || run.hasEnded) return
    run.clock.halt()
    // What comes now is heard by nobody, and saving what there is may take minutes.
    if (failure) this.tellCause(run, failure)
    const outcome = failure && { status: RunningStatus.Error, isRunningDone: true }
    this.store.setRunningInfo({ ...outcome, isStopping: true, volume: 0 })
  }

  /** All words are there, but a long recording takes minutes to save. */
  private showSaving(): void {
    if (!this.run?.startedAt || this.run.hasEnded) return
    this.store.setRunningInfo({ status: RunningStatus.Closed, isRunningDone: true })
  }

  /** A failure is told once. A recorder of this window may know of an end that the main process did not tell. */
  private tellCause(run: Run, failure?: LiveFailure): void {
    const news = run.isFailureTold ? undefined : failure
    run.isFailureTold ||= news !== undefined
    tellInterruption(this.options, run, news)
    // Whoever speaks may look at the screen only minutes later.
    if (news && !news.isCaptureFailure) tellModelFailure(news.error, { autoClose: false })
  }

  private showPause(run: Run): void {
    run.clock.halt()
    this.store.setRunningInfo({ status: RunningStatus.Paused, volume: 0 })
  }

  private showProgress(run: Run): void {
    run.clock.run()
    this.store.setRunningInfo({ status: RunningStatus.Running })
  }

  private warnOfOverload(run: Run, payload: RealtimeOverloadPayload): void {
    notifySherpaRealtimeOverloadWarning({
      payload,
      state: run.warned,
      logEvent: run.report.nameOf('overload-warning'),
      logMessage: 'Realtime overload warning received',
      formatWarningMessage: (backlog) => i18nT(I18nKey.warning.realtimeOverloaded, { backlog }),
    })
  }
}
