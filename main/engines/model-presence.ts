import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import { MissingModel } from './failure-key'
import { planRun } from './ml-engine/file/run-plan'
import { findModelFault, whisperModelPath } from './whisper/run-args'

/** Whether a transcription with these parameters would find its model. */
export async function hasModelFor(params: TranscribeParams): Promise<boolean> {
  if (resolveFileTranscribeEngine(params) === 'whisper') return !(await findModelFault(whisperModelPath(params.model)))
  try {
    planRun(normalizeFileEngineParamsForStorage(params))
    return true
  } catch (error) {
    return !(error instanceof MissingModel)
  }
}
