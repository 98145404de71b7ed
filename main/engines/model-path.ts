import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import { getModelDir } from './ml-engine/runtime'
import { whisperModelPath } from './whisper/run-args'

/** Where the model of these parameters lies, or would lie. Fails when they name none. */
export function modelPathOf(asked: TranscribeParams): string {
  const params = normalizeFileEngineParamsForStorage(asked)
  const isWhisper = resolveFileTranscribeEngine(params) === 'whisper'
  return isWhisper ? whisperModelPath(params.model) : getModelDir(String(params.model))
}
