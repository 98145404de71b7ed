import type { CaptureOptions } from '@shared/capture-engine/protocol'
import { tellsOfFullDisk } from '@shared/log/errors'
import type { NativeRecordingEnd, RecordingRecoverySession, SaveInfo } from '@shared/types/recording'
import { awaitEnd, awaitNotice } from './engine/await-notice'
import { captureEngineAction } from './engine/capture-engine.action'
import { type CaptureNotice, CaptureSession, describeCaptureError } from './engine/capture-session'
import { MicrophoneCommands } from './engine/microphone-commands'
import { recordingStorageGuardService } from './recorder/storage-guard'
import { recordingRecoveryService } from './recovery/recording-recovery.service'
import { desktopChoice } from './sources/desktop-choice'

const READY_MS = 10_000
const STOP_MS = 15_000
const SCOPE = 'app'

export interface NativeRecordingOptions {
  saveInfo: SaveInfo
  /** As the capture engine calls it. */
  sourceId: string
  /** The engine ended before anybody asked it to. `stop` then saves what it wrote. */
  onInterrupted?: (end: Omit<NativeRecordingEnd, 'sessionId'>) => void
  makeSession?: (options: CaptureOptions) => CaptureSession
}

/** "talk.webm" becomes "talk.mov". */
export const withExtension = (name: string, extension: string) => `${name.replace(/\.[^./]*$/, '')}.${extension}`

/** A recording of a screen or window that the capture engine makes by itself. */
export class CaptureEngineRecordingSession extends MicrophoneCommands {
  captureSession: CaptureSession | undefined
  private recovery?: RecordingRecoverySession
  private isStopping = false

  constructor(private readonly options: NativeRecordingOptions) {
    super()
  }

  get isRunning(): boolean {
    return this.captureSession?.isReady === true && !this.captureSession.isEnded
  }

  /** None until the engine is ready. */
  get sessionId(): string | undefined {
    return this.captureSession?.currentSessionId
  }

  /** Resolves when the engine records. */
  async start(): Promise<void> {
    const { saveInfo, sourceId, makeSession = (options) => new CaptureSession(options) } = this.options
    await recordingStorageGuardService.assertUsable(saveInfo)
    this.recovery = await recordingRecoveryService.createSession({
      ...saveInfo,
      scene: saveInfo.recovery?.scene ?? 'app-record',
      tempFileName: withExtension(saveInfo.tempFileName, 'mov'),
      finalFileName: saveInfo.saveFileName,
      // A folder of its own, since the engine writes over what has the name.
      tempFileStrategy: saveInfo.recovery?.tempFileStrategy ?? 'save-location-temp-dir',
    })
    const { tempFilePath: recordingOutputPath } = this.recovery
    const { frameRate, microphone: micUID } = saveInfo
    try {
      const pictureNode = await desktopChoice.choosePicture()
      const session = makeSession({ sourceId, pictureNode, recordingOutputPath, frameRate, micUID })
      this.captureSession = session
      const ready = awaitNotice(session, READY_MS, readStart, () => new Error('Capture session start timed out'))
      ready.catch(() => {})
      session.start()
      await ready
      session.on('sessionEvent', this.watch)
    } catch (error) {
      await this.cancel()
      throw error
    }
    captureEngineAction.registerOrchestrator(SCOPE, this)
  }

  pause(): void {
    if (this.isRunning) this.captureSession?.pause()
  }

  resume(): void {
    if (this.isRunning) this.captureSession?.resume()
  }

  /** Answers the final file. What the engine wrote before it failed or ended is saved all the same. */
  async stop(): Promise<string | undefined> {
    const { recovery } = this
    if (!this.captureSession || !recovery) return undefined
    this.recovery = undefined
    await this.endCapture()
    this.captureSession = undefined
    return recordingRecoveryService.saveSession(recovery)
  }

  async cancel(): Promise<void> {
    const { recovery } = this
    this.recovery = undefined
    await this.killCapture()
    if (recovery) await recordingRecoveryService.cancelSession(recovery.sessionId)
  }

  /** Ends a recording whose window has gone. It is offered at the next start. */
  async leave(reason: string): Promise<void> {
    const { recovery } = this
    this.recovery = undefined
    if (!recovery) return
    await this.endCapture()
    this.captureSession = undefined
    await recordingRecoveryService.leaveSession(recovery.sessionId, reason)
  }

  protected onIdle(): void {}

  private readonly watch = (notice: CaptureNotice) => {
    const end = this.isStopping ? undefined : readInterruption(notice)
    if (!end) return
    this.release()
    this.options.onInterrupted?.(end)
  }

  private release(): void {
    this.isStopping = true
    this.captureSession?.off('sessionEvent', this.watch)
    captureEngineAction.unregisterOrchestrator(SCOPE, this)
  }

  /** A film is written in parts that each play by themselves, so it serves even if the engine had to be killed. */
  private async endCapture(): Promise<void> {
    const session = this.captureSession
    this.release()
    if (!session || session.isEnded) return
    session.stop()
    if (!(await awaitEnd(session, STOP_MS))) await this.killCapture()
  }

  private async killCapture(): Promise<void> {
    const session = this.captureSession
    this.release()
    this.captureSession = undefined
    if (!session || session.isEnded) return
    const ended = awaitEnd(session, STOP_MS)
    session.kill()
    await ended
  }
}

function readStart(notice: CaptureNotice): true | undefined {
  if (notice.type === 'ready') return true
  if (notice.type === 'error') throw new Error(describeCaptureError(notice.payload, 'Capture session start failed'))
  if (notice.type === 'exited') throw new Error(`The capture engine ended before it was ready (code ${notice.code})`)
  return undefined
}

function readInterruption(notice: CaptureNotice): Omit<NativeRecordingEnd, 'sessionId'> | undefined {
  if (notice.type === 'ended') {
    const isClosed = notice.payload.reason === 'source-closed'
    return { reason: isClosed ? 'source-closed' : 'engine-failed', detail: String(notice.payload.reason ?? '') }
  }
  if (notice.type === 'exited') return { reason: 'engine-failed', detail: `exit code ${notice.code}` }
  if (notice.type !== 'error') return undefined
  const detail = describeCaptureError(notice.payload)
  return { reason: tellsOfFullDisk(detail) ? 'disk-full' : 'engine-failed', detail }
}
