import { stat } from 'node:fs/promises'
import { OBS_LOGGER } from '@main/core/logger'
import type { CaptureOptions } from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RecordingMode } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { RecordingRecoverySession, RecordingScene, SaveInfo } from '@shared/types/recording'
import type { CaptureTarget } from '../engine/capability'
import { captureEngineAction } from '../engine/capture-engine.action'
import { type CaptureNotice, describeCaptureError } from '../engine/capture-session'
import { withExtension } from '../native-recording-session'
import { recordingStorageGuardService } from '../recorder/storage-guard'
import { recordingRecoveryService } from '../recovery/recording-recovery.service'
import { desktopChoice } from '../sources/desktop-choice'
import { savedSource } from '../sources/desktop-sources'
import { resolveConfiguredCaptureEngineSourceId } from '../sources/source-matching'
import type { AudioTeeConsumer } from './audio-tee-router'
import { CaptureOrchestrator, DEFAULT_OUTPUT_FORMAT } from './capture-orchestrator'
import { RecordingConsumer } from './recording-consumer'

export interface CapturePipelineOptions {
  target: CaptureTarget
  scope: LiveScope
  /** The live engine's name in the log. */
  logPrefix: string
  createTranscriptionConsumer(): AudioTeeConsumer
  /** The capture ended by itself. Whoever hears it tells the user first, then calls `stop`, which saves the recording. */
  onRuntimeInterrupted(error: Error): void
  /** The recording can take no more. The capture goes on, and what came before is saved at its end. */
  onRecordingFailed(error: Error): void
}

/** A disk that wakes or is busy may take so long for the last sound. No words wait for it. */
const SLOW_DISK_MS = 60_000

const SCENES: Record<LiveScope, RecordingScene> = {
  microphone: 'realtime-microphone',
  app: 'realtime-app',
  global: 'global-realtime',
}

interface Run {
  orchestrator: CaptureOrchestrator
  /** None when the session is not saved. */
  recording?: RecordingRecoverySession
  consumer?: RecordingConsumer
  ending?: Promise<void>
}

/** The capture engine's side of one live session: its samples go to the live engine and, if wanted, into a recording. */
export class CaptureEnginePipelineManager {
  /** Set once the recording is saved, until `reset`. */
  saveFilePath?: string
  private run?: Run
  private stopping?: Promise<void>
  private isInterrupted = false

  constructor(private readonly options: CapturePipelineOptions) {}

  get recording(): RecordingRecoverySession | undefined {
    return this.run?.recording
  }

  get captureOrchestrator(): CaptureOrchestrator | undefined {
    return this.run?.orchestrator
  }

  /** Resolves when the engine captures. After a failure, `forceCleanup` removes what was begun. */
  async start(saveInfo: SaveInfo): Promise<void> {
    const { scope, createTranscriptionConsumer, onRecordingFailed } = this.options
    const source = { ...(await this.chooseSource()), micUID: saveInfo.microphone }
    const isFilm = saveInfo.isSave && saveInfo.recordingMode === RecordingMode.Video
    const pictureNode = isFilm ? await desktopChoice.choosePicture() : undefined
    const recording = saveInfo.isSave ? await this.registerRecording(saveInfo) : undefined
    const orchestrator = new CaptureOrchestrator({
      ...source,
      pictureNode,
      outputFormat: DEFAULT_OUTPUT_FORMAT,
      recordingOutputPath: isFilm ? recording?.tempFilePath : undefined,
      frameRate: isFilm ? saveInfo.frameRate : undefined,
    })
    const run: Run = { orchestrator, recording }
    this.run = run
    orchestrator.registerConsumer(createTranscriptionConsumer())
    if (recording && !isFilm) {
      run.consumer = new RecordingConsumer(recording.tempFilePath, onRecordingFailed)
      orchestrator.registerConsumer(run.consumer)
    }
    await orchestrator.start()
    orchestrator.captureSession?.on('sessionEvent', this.watch)
    captureEngineAction.registerOrchestrator(scope, orchestrator)
    this.log('info', 'started', 'capture-engine pipeline started')
  }

  /** Settles when all sound has been handed on. `stop` does this and more. */
  endCapture(): Promise<void> {
    const { run } = this
    if (!run) return Promise.resolve()
    run.ending ??= this.end(run)
    return run.ending
  }

  /** Ends the capture and saves its recording. All callers share one stop. */
  stop(): Promise<void> {
    const { run } = this
    if (this.stopping || !run) return this.stopping ?? Promise.resolve()
    this.stopping = this.finish(run).finally(() => {
      this.stopping = undefined
    })
    return this.stopping
  }

  /** Settles when all sound from before has been handed on. */
  async pause(): Promise<void> {
    await this.run?.orchestrator.pause()
  }

  resume(): void {
    this.run?.orchestrator.resume()
  }

  /** Throws the run away. A recording that only failed to be saved is no longer part of it. */
  async forceCleanup(): Promise<void> {
    const { run } = this
    if (!run || this.stopping) return this.stopping?.catch(() => {})
    this.run = undefined
    this.release(run)
    await run.orchestrator.forceStop()
    await run.consumer?.waitForFinish()
    if (!run.recording) return
    try {
      await recordingRecoveryService.cancelSession(run.recording.sessionId)
    } catch (error) {
      const message = 'Failed to remove discarded capture-engine temp recording'
      const context = { discardedPath: run.recording.tempFilePath, error: tryGetErrorMessage(error) }
      this.log('warn', 'recording-discard-failed', message, context)
    }
  }

  reset(): void {
    this.saveFilePath = undefined
    this.isInterrupted = false
  }

  private async chooseSource(): Promise<CaptureOptions> {
    const { target, scope } = this.options
    if (target === 'microphone-only') return { micOnly: true }
    if (scope !== 'app') return { global: true }
    const saved = savedSource()
    if (!saved.captureEngineSourceId && !saved.displayMediaId) {
      throw new Error('capture-engine app mode requires captureEngineSourceId or displayMediaId')
    }
    return { sourceId: await resolveConfiguredCaptureEngineSourceId(saved) }
  }

  private async registerRecording(saveInfo: SaveInfo): Promise<RecordingRecoverySession> {
    await recordingStorageGuardService.assertUsable(saveInfo)
    const isFilm = saveInfo.recordingMode === RecordingMode.Video
    return recordingRecoveryService.createSession({
      ...saveInfo,
      scene: saveInfo.recovery?.scene ?? SCENES[this.options.scope],
      tempFileName: withExtension(saveInfo.tempFileName, isFilm ? 'mov' : 'pcm'),
      finalFileName: saveInfo.saveFileName,
      tempFileStrategy: saveInfo.recovery?.tempFileStrategy ?? 'save-location-temp-dir',
      rawPcm: isFilm ? undefined : DEFAULT_OUTPUT_FORMAT,
    })
  }

  private async end(run: Run): Promise<void> {
    this.release(run)
    await run.orchestrator.stop()
  }

  private async finish(run: Run): Promise<void> {
    await this.endCapture()
    await run.consumer?.waitForFinish(SLOW_DISK_MS)
    // Whatever becomes of the recording now, throwing the run away no longer touches it.
    this.run = undefined
    if (run.recording) await this.save(run.recording)
  }

  private async save(recording: RecordingRecoverySession): Promise<void> {
    const { sessionId, tempFilePath } = recording
    const isEmpty = await stat(tempFilePath).then(
      ({ size }) => size === 0,
      () => true,
    )
    if (isEmpty) {
      this.log('warn', 'recording-empty', 'Recording file is empty, skipping save')
      return recordingRecoveryService.cancelSession(sessionId)
    }
    try {
      this.saveFilePath = await recordingRecoveryService.saveSession(recording)
      this.log('info', 'recording-saved', 'Recording file saved', { outputPath: this.saveFilePath })
    } catch (error) {
      const message = `Recording save failed: ${tryGetErrorMessage(error)}`
      this.log('error', 'recording-save-failed', message, { tempFilePath })
      if (recording.recordingMode === RecordingMode.Video) throw error
    }
  }

  private readonly watch = (notice: CaptureNotice) => {
    if (notice.type === 'error') this.interrupt(new Error(describeCaptureError(notice.payload)))
    if (notice.type === 'ended') this.interrupt(new Error('capture-engine stream ended unexpectedly'))
    if (notice.type === 'exited') {
      this.interrupt(new Error(`capture-engine exited unexpectedly (code=${notice.code})`))
    }
  }

  /** Once for each run, and never while it is being stopped. */
  private interrupt(error: Error): void {
    if (this.isInterrupted || !this.run || this.run.ending) return
    this.isInterrupted = true
    const context = { scope: this.options.scope, error: error.message }
    this.log('warn', 'runtime-interrupted', 'capture-engine pipeline interrupted while running', context)
    this.options.onRuntimeInterrupted(error)
  }

  private release({ orchestrator }: Run): void {
    orchestrator.captureSession?.off('sessionEvent', this.watch)
    captureEngineAction.unregisterOrchestrator(this.options.scope, orchestrator)
  }

  private log(level: 'info' | 'warn' | 'error', name: string, message: string, context: object = {}): void {
    const { logPrefix } = this.options
    OBS_LOGGER[level]({ event: `${logPrefix}.capture-engine.${name}`, message, context: { logPrefix, ...context } })
  }
}
