import type { Dispatch } from '@main/core/events/default-targets'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { observeOperation } from '@main/core/observe'
import { modelUse } from '@main/models/model-use'
import type { WhisperLanguage } from '@shared/types/enums'
import type { RunId } from '@shared/types/events'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import type { EngineFault } from '../failure-key'
import type { HalfHeard } from '../half-heard'
import type { OnProgress, RunLogs } from '../run-types'
import { detectLanguage, percentOfRecognition, recognize, toSegments, VAD_PERCENT } from './file/recognize'
import { planRun } from './file/run-plan'
import { TranscriptionTask } from './file/transcription-task'
import { forgetVoiceDetection, resolveVadFile } from './file/vad-cache'

/** Transcribes prepared audio with an onnx model, and reports on the same channels as the whisper runner. */
export class MlEngineTranscribeAction {
  /** A task that has ended stays for its logs, until it is cleared. */
  private readonly tasks = new Map<number, TranscriptionTask>()

  get running(): boolean {
    return [...this.tasks.values()].some((task) => task.isRunning)
  }

  isRunning(runningId: RunId): boolean {
    return this.tasks.get(Number(runningId))?.isRunning ?? false
  }

  /** Answers as soon as the task has started; false when this run is already going on. */
  run(runningId: RunId, params: TranscribeParams, audioPath: string, heard?: HalfHeard): Promise<boolean> {
    const id = Number(runningId)
    return observeOperation({
      event: 'ml-engine-asr.transcribe.run',
      context: { runningId: id, audioPath },
      handler: (collector) => {
        if (this.tasks.get(id)?.isRunning) {
          collector.end({ status: 'fail', message: 'Transcription already running' })
          return false
        }
        const send: Dispatch = (...event) => {
          // A cleared task may end late, when its id already belongs to a newer one.
          if ((this.tasks.get(id) ?? task) === task) syncDispatchAction.dispatch(...event)
        }
        const task: TranscriptionTask = new TranscriptionTask(id, planRun(params), audioPath, send, heard)
        this.tasks.set(id, task)
        void task.execute()
        collector.end({ status: 'success', message: 'ml-engine ASR transcription started' })
        return true
      },
    })
  }

  /** For a measure that must not profit from an earlier run. */
  forgetVoiceDetection(params: TranscribeParams, audioPath: string): Promise<void> {
    return forgetVoiceDetection(audioPath, planRun(params).vad)
  }

  async transcribe(...request: Parameters<MlEngineTranscribeAction['transcribeWithMeta']>): Promise<Segment[]> {
    return (await this.transcribeWithMeta(...request)).segments
  }

  /** For callers that wait for the result. It sends no events, and only its signal stops it. */
  async transcribeWithMeta(
    params: TranscribeParams,
    audioPath: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
    heard?: HalfHeard,
  ): Promise<{ segments: Segment[]; detectedLanguage?: WhisperLanguage }> {
    const plan = planRun(params)
    const recognized = await modelUse.during(plan.model, async () => {
      const vadFilePath = await resolveVadFile(audioPath, plan.vad, {
        signal,
        onProgress: (value) => onProgress?.(value * VAD_PERCENT),
      })
      return recognize(plan, {
        inputPath: audioPath,
        vadFilePath,
        signal,
        heard,
        onProgress: (value) => onProgress?.(percentOfRecognition(value)),
        onSegment: (segment) => heard?.add(toSegments([segment], plan)),
      })
    })
    return { segments: toSegments(recognized, plan), detectedLanguage: detectLanguage(recognized) }
  }

  /** The task reports the stop when its engine has gone. */
  stop(runningId: RunId): boolean {
    const task = this.tasks.get(Number(runningId))
    if (!task?.isRunning) return false
    task.stop()
    return true
  }

  stopAll(): void {
    for (const id of this.tasks.keys()) this.stop(id)
  }

  getLog(runningId: RunId): RunLogs {
    const task = this.tasks.get(Number(runningId))
    return { runLog: task?.runLog ?? null, failedLog: task?.failedLog ?? null }
  }

  getFault(runningId: RunId): EngineFault | undefined {
    return this.tasks.get(Number(runningId))?.fault
  }

  clearRunningInfo(runningId: RunId): void {
    this.stop(runningId)
    this.tasks.delete(Number(runningId))
  }
}

export const mlEngineTranscribeAction = new MlEngineTranscribeAction()
