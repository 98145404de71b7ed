import type { PreparedAudio } from '@main/converter/ffmpeg.action'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { pathAccess } from '@main/core/path-access'
import { modelUse } from '@main/models/model-use'
import type { Sender } from '@platform'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { TranscriptionStage } from '@shared/types/enums'
import type { RunId } from '@shared/types/events'
import { IpcMainSendType } from '@shared/types/ipc'
import type { Segment } from '@shared/types/segment'
import { type FileTranscribeEngine, resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import type { EngineFault } from './failure-key'
import { openHalfHeard, ownerOf } from './half-heard'
import { mlEngineTranscribeAction } from './ml-engine/ml-engine-transcribe.action'
import { prepareAudio } from './prepare-audio'
import type { OnProgress, RunLogs } from './run-types'
import { whisperTranscribeAction } from './whisper/whisper-transcribe.action'

const ENGINES = { whisper: whisperTranscribeAction, 'ml-engine-asr': mlEngineTranscribeAction }

/** A window's run, from its start until the window clears it. */
interface Runtime {
  engine: FileTranscribeEngine
  /** Present while the audio is being prepared. */
  preprocessing?: AbortController
  preparedAudio?: PreparedAudio
  stopWatchingPage?(): void
}

/** The one door into the engines for a file: it prepares the audio, picks the engine and remembers which has the run. */
export class FileTranscribeAction {
  private readonly runtimes = new Map<string, Runtime>()
  /** Runs that are stopped from now on go on at the next start. */
  isClosing = false

  /** Runs that a caller in the main process waits for do not count. */
  get running(): boolean {
    const isPreparing = [...this.runtimes.values()].some((runtime) => runtime.preprocessing)
    return isPreparing || Object.values(ENGINES).some((engine) => engine.running)
  }

  /** Until the window that started it has stored what was heard. */
  isHearing(runId: RunId): boolean {
    return this.runtimes.has(String(runId))
  }

  /**
   * Answers true once the engine has started, false when this id is already running, and nothing when the run was
   * stopped before. The rest comes as events. The run ends with the page that started it.
   */
  async runWithParams(
    runId: RunId,
    asked: TranscribeParams,
    audioPath: string,
    outputFile: string | undefined,
    sender: Sender,
  ): Promise<boolean | undefined> {
    const source = pathAccess.assertReadable(audioPath)
    if (outputFile) pathAccess.assertWritable(`${outputFile}.json`)
    const { engine, params } = chooseEngine(asked)
    const earlier = this.runtimes.get(String(runId))
    if (earlier && (earlier.preprocessing || ENGINES[earlier.engine].isRunning(runId))) return false
    earlier?.stopWatchingPage?.()

    const preprocessing = new AbortController()
    const runtime: Runtime = { engine, preprocessing }
    this.runtimes.set(String(runId), runtime)
    runtime.stopWatchingPage = sender.onGone(() => void this.clearRunningInfo(runId))
    const report = (stage: TranscriptionStage) =>
      syncDispatchAction.dispatch(IpcMainSendType.WhisperRunProgress, { runningId: runId, progress: 0, stage })

    try {
      report(TranscriptionStage.AudioPreprocessing)
      runtime.preparedAudio = await modelUse.during(params.model, () =>
        prepareAudio(params, source, preprocessing.signal, report),
      )
      throwIfStopped(preprocessing.signal)
      const { path } = runtime.preparedAudio
      // What is added to the prompt while a run is under way is meant for the next one.
      const order = { params: { ...params, prompts: [] }, source, audioPath: path, signal: preprocessing.signal }
      const heard = await openHalfHeard(ownerOf('run', runId), order)
      throwIfStopped(preprocessing.signal)
      runtime.preprocessing = undefined
      const hasStarted = await (engine === 'whisper'
        ? whisperTranscribeAction.runWithParams(runId, params, path, outputFile, heard)
        : mlEngineTranscribeAction.run(runId, params, path, heard))
      if (!hasStarted) await this.forget(runId, runtime)
      return hasStarted
    } catch (error) {
      runtime.preprocessing = undefined
      if (!isManualStop(error) && !preprocessing.signal.aborted) {
        await this.forget(runId, runtime)
        throw error
      }
      // Once the run was cleared, its id may have been started again.
      if ((this.runtimes.get(String(runId)) ?? runtime) === runtime) {
        syncDispatchAction.dispatch(IpcMainSendType.WhisperRunError, { runId: Number(runId), isManualStop: true })
      }
      await releaseAudio(runtime)
      return undefined
    }
  }

  /** False when nothing with this id is running. The run's error event follows when its process has gone. */
  async stop(runId: RunId): Promise<boolean> {
    const runtime = this.runtimes.get(String(runId))
    if (runtime?.preprocessing) {
      runtime.preprocessing.abort()
      return true
    }
    try {
      return (await Promise.all(enginesOf(runtime).map((engine) => engine.stop(runId)))).includes(true)
    } finally {
      await releaseAudio(runtime)
    }
  }

  /** For the end of the application. */
  async stopAll(): Promise<void> {
    this.isClosing = true
    const forgotten = [...this.runtimes].map(([runId, runtime]) => this.forget(runId, runtime))
    await Promise.all([...forgotten, ...Object.values(ENGINES).map((engine) => engine.stopAll())])
  }

  getLog(runId: RunId): RunLogs {
    const logs = enginesOf(this.runtimes.get(String(runId))).map((engine) => engine.getLog(runId))
    return logs.find((log) => log.runLog || log.failedLog) ?? logs.at(-1) ?? { runLog: null, failedLog: null }
  }

  getFault(runId: RunId): EngineFault | undefined {
    return enginesOf(this.runtimes.get(String(runId))).flatMap((engine) => engine.getFault(runId) ?? [])[0]
  }

  /** Also ends whatever is still working for the run. */
  async clearRunningInfo(runId: RunId): Promise<void> {
    const runtime = this.runtimes.get(String(runId))
    const cleared = enginesOf(runtime).map((engine) => engine.clearRunningInfo(runId))
    await Promise.all([...cleared, runtime && this.forget(runId, runtime)])
  }

  async transcribe(
    params: TranscribeParams,
    audioPath: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
    owner?: string,
  ): Promise<Segment[]> {
    return (await this.transcribeWithMeta(params, audioPath, onProgress, signal, owner)).segments
  }

  /**
   * For callers in the main process. It sends no events, and only the signal stops it. With an `owner`, the next call for
   * the same one goes on from where this one was, until its words are forgotten.
   */
  async transcribeWithMeta(
    asked: TranscribeParams,
    audioPath: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
    owner?: string,
  ) {
    const { engine, params } = chooseEngine(asked)
    const audio = await modelUse.during(params.model, () => prepareAudio(params, audioPath, signal))
    try {
      const order = { params, source: audioPath, audioPath: audio.path, signal }
      const heard = owner ? await openHalfHeard(owner, order) : undefined
      const { segments, detectedLanguage } = await ENGINES[engine].transcribeWithMeta(
        params,
        audio.path,
        heard && onProgress ? (percent) => onProgress(heard.percentOf(percent)) : onProgress,
        signal,
        heard,
      )
      return {
        segments: [...(heard?.segments ?? []), ...segments],
        detectedLanguage: detectedLanguage ?? heard?.language,
      }
    } finally {
      await audio.cleanup()
    }
  }

  readonly runSync = this.transcribe
  readonly runSyncWithMeta = this.transcribeWithMeta

  private forget(runId: RunId, runtime: Runtime): Promise<void> {
    if (this.runtimes.get(String(runId)) === runtime) this.runtimes.delete(String(runId))
    runtime.preprocessing?.abort()
    runtime.stopWatchingPage?.()
    return releaseAudio(runtime)
  }
}

export const fileTranscribeAction = new FileTranscribeAction()

/** Whisper normalises its parameters by itself. */
function chooseEngine(asked: TranscribeParams) {
  const engine = resolveFileTranscribeEngine(asked)
  return { engine, params: engine === 'whisper' ? asked : normalizeFileEngineParamsForStorage(asked) }
}

/** Without a record, the run may be with either. */
function enginesOf(runtime: Runtime | undefined) {
  return runtime ? [ENGINES[runtime.engine]] : Object.values(ENGINES)
}

async function releaseAudio(runtime: Runtime | undefined): Promise<void> {
  const audio = runtime?.preparedAudio
  if (runtime) runtime.preparedAudio = undefined
  await audio?.cleanup()
}
