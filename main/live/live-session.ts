import { CaptureEngineFallbackManager } from '@main/capture/engine/capture-path'
import { CaptureEnginePipelineManager } from '@main/capture/pipeline/capture-pipeline-manager'
import { Recorder } from '@main/capture/recorder/recorder'
import { recordingRecoveryService } from '@main/capture/recovery/recording-recovery.service'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { appLanguage } from '@main/core/language'
import { OBS_LOGGER } from '@main/core/logger'
import { notification } from '@platform'
import { REALTIME_SESSION_START_CANCELLED_MESSAGE } from '@shared/constants/live/defaults'
import { I18nKey } from '@shared/i18n/keys'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import type { LiveChannels } from '@shared/live/live-channels'
import type { LiveNote, RealtimeClosePayload, RealtimeData, RealtimeSendAudioResult } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RunningStatus } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { SaveInfo } from '@shared/types/recording'
import { wordLiveFailure } from './failure-words'
import { HeardSound } from './heard-sound'
import { KeptText } from './kept-text'
import { Recognizer, type RecognizerEvents } from './recognizer'
import { realtimeSessionAuthority as authority } from './session-authority.action'
import type { CreateSpeechEngine } from './speech-engine'

export interface LiveSessionOptions {
  scope: LiveScope
  logName: string
  channels: LiveChannels
  saveInfo: SaveInfo
  /** Without it, the session becomes no note. */
  note?: LiveNote
  createEngine: CreateSpeechEngine
  /** Called before the windows learn of the end, so that the next start finds the way free. */
  onEnd(): void
}

export type AudioPath = 'capture-engine' | 'webview'

/** Far above a tenth of a second, which is what a window sends at a time. */
const MAX_CHUNK_BYTES = 1024 * 1024

/** A computer may stand still for minutes, but the text of one that is too slow must not come later and later. */
const MOST_WAITING_SEC = 300

const capturePath = new CaptureEngineFallbackManager()

/** One live session, from its start to its one end: an engine, the sound that it hears, and the recording of that. */
export class LiveSession {
  status = RunningStatus.Closed
  runLog = ''
  latestRealtimeData: RealtimeData = { text: '', isNew: false }
  private readonly recognizer: Recognizer
  /** Where the capture engine captures. */
  private pipeline?: CaptureEnginePipelineManager
  /** Where a window captures, and the session is saved. */
  private recorder?: Recorder
  /** Its text, as the windows know it. */
  private contentId = ''
  /** None where nothing is saved. */
  private keptText?: KeptText
  private readonly heard = new HeardSound()
  /** Until then, a failure is one of the start. */
  private hasBegun = false
  private startFailure?: Error
  private isCaptureFailure = false
  /** Its recording has failed, and it goes on without. */
  private isCutShort = false
  /** The disk has no room for words either. */
  private isTextUnwritten = false
  private ending?: Promise<void>
  /** For the log: how long after the beginning of its start each of these first came, in milliseconds. */
  private readonly firsts: { ready?: number; sound?: number; preview?: number; text?: number } = {}
  private readonly begunAt = performance.now()

  constructor(private readonly options: LiveSessionOptions) {
    const events: RecognizerEvents = {
      text: (data) => this.takeText(data),
      log: (text) => {
        this.runLog += text
      },
      stage: (stage) => syncDispatchAction.dispatch(options.channels.running, { stage }),
      overload: (payload) => syncDispatchAction.dispatch(options.channels.overload, payload),
      failed: (error) => this.fail(error),
    }
    this.recognizer = new Recognizer(options.createEngine, events, { mostWaitingSec: MOST_WAITING_SEC })
  }

  /** The capture begins when the engine listens, so that times in the text are times in the recording. */
  async start(): Promise<AudioPath> {
    const { scope, channels, note } = this.options
    try {
      const { path } = await capturePath.decide(this.target)
      this.throwIfFailed()
      await this.recognizer.start()
      this.throwIfFailed()
      this.mark('ready')
      this.contentId = authority.startSession(scope).sessionId
      this.status = RunningStatus.Running
      await (path === 'capture-engine' ? this.startPipeline() : this.startRecorder())
      this.throwIfFailed()
      const recording = this.pipeline?.recording ?? this.recorder?.recoverySession
      if (recording && note) {
        this.keptText = new KeptText(recording, note, this.contentId, (isUnwritten) => {
          this.isTextUnwritten = isUnwritten
          this.showDiskTrouble()
        })
      }
      this.hasBegun = true
      syncDispatchAction.dispatch(channels.running, null)
      return path
    } catch (error) {
      await this.rollBack()
      const cause = this.startFailure ?? error
      this.warn('start', `A live session did not start: ${tryGetErrorMessage(cause)}`)
      throw new Error(wordLiveFailure(cause), { cause })
    }
  }

  /** Makes a start that is under way fail, and leaves no recording of it. */
  cancelStart(): void {
    this.startFailure = new Error(REALTIME_SESSION_START_CANCELLED_MESSAGE)
    void this.recognizer.dispose()
  }

  /** A chunk from a window. */
  sendData(pcm: Uint8Array): RealtimeSendAudioResult {
    if (this.pipeline) return { accepted: false, reason: 'capture-engine-bypass' }
    if (this.status === RunningStatus.Paused) return { accepted: false, reason: 'paused' }
    if (this.status === RunningStatus.Closed || this.ending) return { accepted: false, reason: 'closed' }
    if (pcm.length > MAX_CHUNK_BYTES) {
      this.warn('pcm.too-large', 'PCM chunk too large, skipping', { size: pcm.length })
      return { accepted: false, reason: 'error' }
    }
    this.hear(pcm)
    return { accepted: true }
  }

  /** A piece of a window's encoded recording. One that has failed takes no more. */
  sendSaveData(data: Uint8Array): void {
    if (data.length > 0 && !this.recorder?.lastWriteError) this.recorder?.write(data)
  }

  async pause(): Promise<void> {
    if (this.status !== RunningStatus.Running || this.ending) return
    this.status = RunningStatus.Paused
    authority.updateStatus(this.options.scope, 'paused')
    await this.pipeline?.pause()
    // Whoever goes on at once is not to be cut off in a word.
    if (this.status !== RunningStatus.Paused || this.ending) return
    // It is paused all the same, and the words that are still missing come with the next ones.
    await this.recognizer.pause().catch((error) => this.warn('pause', tryGetErrorMessage(error)))
  }

  async resume(): Promise<void> {
    if (this.status !== RunningStatus.Paused || this.ending) return
    this.recognizer.resume()
    this.pipeline?.resume()
    this.status = RunningStatus.Running
    authority.updateStatus(this.options.scope, 'running')
  }

  /** Settles when the recording is saved and the windows know of the end. The first cause of an end is the one told. */
  end(error?: Error): Promise<void> {
    this.ending ??= this.close(error)
    return this.ending
  }

  /** Ends it as if it had never begun. */
  discard(): Promise<void> {
    this.ending ??= this.rollBack().then(this.options.onEnd)
    return this.ending
  }

  private get target() {
    return this.options.scope === 'microphone' ? 'microphone-only' : 'screen-audio'
  }

  private hear(pcm: Uint8Array): void {
    if (pcm.length === 0) return
    this.mark('sound')
    authority.activateClock(this.options.scope)
    if (this.recognizer.write(pcm)) this.heard.hear(pcm.length)
    else this.heard.miss(pcm.length)
  }

  private takeText(given: RealtimeData): void {
    const { scope, channels } = this.options
    const data = given.span ? { ...given, span: this.heard.inRecording(given.span) } : given
    this.latestRealtimeData = data
    this.mark(data.isNew ? 'text' : 'preview')
    if (data.isNew && data.text) this.runLog += `${data.text}\n`
    authority.applyRealtimeData(scope, data)
    syncDispatchAction.dispatch(channels.data, data)
  }

  private async startPipeline(): Promise<void> {
    const { scope, logName, saveInfo } = this.options
    this.pipeline = new CaptureEnginePipelineManager({
      target: this.target,
      scope,
      logPrefix: logName,
      createTranscriptionConsumer: () => ({
        id: 'transcription',
        write: (chunk) => this.hear(chunk),
        end: () => {},
        error: (error) => this.warn('transcription-error', `The capture failed: ${tryGetErrorMessage(error)}`),
      }),
      onRuntimeInterrupted: (error) => {
        // It also ends when its film finds no room, and then nothing is wrong with the sound.
        this.isCaptureFailure = !this.ending && wordLiveFailure(error) !== I18nKey.error.diskFull
        this.fail(error)
      },
      onRecordingFailed: (error) => this.goOnWithoutRecording(error),
    })
    await this.pipeline.start(saveInfo)
  }

  private async startRecorder(): Promise<void> {
    const { saveInfo } = this.options
    if (!saveInfo.isSave) return
    this.recorder = new Recorder({ onFatalWriteError: (error) => this.goOnWithoutRecording(error) })
    await this.recorder.start(saveInfo)
  }

  /** Words are worth more than their sound, and whoever speaks goes on. */
  private goOnWithoutRecording(error: Error): void {
    if (!this.hasBegun) this.fail(error)
    if (!this.hasBegun || this.ending) return
    this.isCutShort = true
    this.showDiskTrouble()
    this.runLog += `${error.message}\n`
    this.warn('recording', `A live session is no longer recorded: ${error.message}`)
    const body = getI18nTexts(appLanguage.current).backend.errors.liveSoundLost
    notification.show({ title: 'Quillmere', body }).catch(() => {})
  }

  private showDiskTrouble(): void {
    if (this.status === RunningStatus.Closed) return
    const { liveTextUnwritten, liveSoundLost } = I18nKey.backend.errors
    const notice = this.isTextUnwritten ? liveTextUnwritten : this.isCutShort ? liveSoundLost : undefined
    authority.setNotice(this.options.scope, notice)
  }

  private throwIfFailed(): void {
    if (this.startFailure) throw this.startFailure
  }

  private async rollBack(): Promise<void> {
    const wasShown = this.status !== RunningStatus.Closed
    this.status = RunningStatus.Closed
    this.keptText?.forget()
    const steps = [this.pipeline?.forceCleanup(), this.recorder?.cancel(), this.recognizer.dispose()]
    for (const outcome of await Promise.allSettled(steps)) {
      if (outcome.status === 'rejected') this.warn('start.rollback', tryGetErrorMessage(outcome.reason))
    }
    if (wasShown) authority.closeSession(this.options.scope)
  }

  private fail(error: Error): void {
    if (!this.hasBegun) {
      this.startFailure ??= error
      return
    }
    this.runLog += `${error.message}\n`
    void this.end(error)
  }

  private async close(cause?: Error): Promise<void> {
    const { scope, channels } = this.options
    let error = cause
    const keepFirst = (failure: Error) => {
      this.warn('end', `A live session did not end well: ${tryGetErrorMessage(failure)}`)
      error ??= failure
    }
    const failure = cause && { error: wordLiveFailure(cause), isCaptureFailure: this.isCaptureFailure }
    // The recording ends here, and so must the times of the words that are still to come.
    authority.updateStatus(scope, 'stopping', failure)
    // What the capture engine still holds is part of what was said, and so is what the live engine has not written yet.
    await this.pipeline?.endCapture().catch(keepFirst)
    const saving = this.saveRecording().catch(keepFirst)
    await this.recognizer.pause().catch(keepFirst)
    await this.recognizer.dispose().catch(keepFirst)
    authority.finalizeTerminalText(scope, this.latestRealtimeData)
    // Nobody is to wait for more words, though a long recording takes minutes to save.
    const told = error
    if (told) authority.reportError(scope, wordLiveFailure(told))
    else authority.closeSession(scope)
    if (!(await authority.waitForTranslationsSettled(scope))) {
      this.warn('translation.timeout', 'Translation not settled before save')
    }
    const saveFilePath = (await saving) ?? undefined
    const payload: RealtimeClosePayload = {
      log: this.runLog,
      latestRealtimeData: this.latestRealtimeData,
      saveFilePath,
      isCutShort: this.isCutShort,
      newMedia: await this.keptText?.becomeNote(this.runLog, saveFilePath),
      args: this.recognizer.args,
    }
    this.status = RunningStatus.Closed
    this.logEnd(payload, error)
    this.options.onEnd()
    if (error) {
      const message = wordLiveFailure(error)
      const isShown = authority.getSnapshot(scope).sessionId === this.contentId
      if (error !== told && isShown) authority.reportError(scope, message)
      const { isCaptureFailure } = this
      syncDispatchAction.dispatch(channels.error, { ...payload, error: message, isCaptureFailure })
    } else {
      syncDispatchAction.dispatch(channels.close, payload)
    }
  }

  private async saveRecording(): Promise<string | undefined> {
    if (!this.pipeline) {
      const { lastWriteError, recoverySession } = this.recorder ?? {}
      // What came before it failed is saved all the same.
      if (lastWriteError && recoverySession) return recordingRecoveryService.saveSession(recoverySession)
      return this.recorder?.saveRecordFile()
    }
    await this.pipeline.stop()
    return this.pipeline.saveFilePath
  }

  private mark(what: keyof typeof this.firsts): void {
    this.firsts[what] ??= Math.round(performance.now() - this.begunAt)
  }

  private logEnd({ saveFilePath }: RealtimeClosePayload, error?: Error): void {
    OBS_LOGGER[error ? 'error' : 'info']({
      event: 'realtime.end',
      message: error ? 'A live session ended with an error' : 'A live session ended',
      context: { logName: this.options.logName, firstsMs: this.firsts },
      extra: { saveFilePath, error: error && tryGetErrorMessage(error) },
    })
  }

  private warn(name: string, message: string, context: object = {}): void {
    const { logName } = this.options
    OBS_LOGGER.warn({ event: `realtime.${name}`, message, context: { logName, ...context } })
  }
}
