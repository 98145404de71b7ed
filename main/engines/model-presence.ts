import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import { MissingModel } from './failure-key'
import { planRun } from './ml-engine/file/run-plan'
import { getModelDir } from './ml-engine/runtime'
import { findModelFault, whisperModelPath } from './whisper/run-args'

const isWhisper = (params: TranscribeParams) => resolveFileTranscribeEngine(params) === 'whisper'

/** Where the model of these parameters lies, or would lie. Fails when they name none. */
export function modelPathOf(asked: TranscribeParams): string {
  const params = normalizeFileEngineParamsForStorage(asked)
  return isWhisper(params) ? whisperModelPath(params.model) : getModelDir(String(params.model))
}

/** Whether a transcription with these parameters would find its model. */
export async function hasModelFor(params: TranscribeParams): Promise<boolean> {
  if (isWhisper(params)) return !(await findModelFault(modelPathOf(params)))
  try {
    planRun(normalizeFileEngineParamsForStorage(params))
    return true
  } catch (error) {
    return !(error instanceof MissingModel)
  }
}
