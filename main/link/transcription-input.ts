import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import type { LinkTask } from '@shared/link/task'
import { WhisperLanguage } from '@shared/types/enums'
import { type SherpaOnnxTranscribeParamsV2, type TranscribeParams, WhisperParamsVersion } from '@shared/types/whisper'
import { buildLinkWavCacheName } from '@shared/utils/wav-cache-name'

/** Answers the WAV to transcribe. The copy of an earlier run is reused only if it was made from this very file. */
export async function prepareAudio({ id, downloadedFilePath = '' }: LinkTask, signal: AbortSignal): Promise<string> {
  return (await ffmpegAction.ensureWhisperFormat(downloadedFilePath, buildLinkWavCacheName(id), signal)).path
}

/** Fills in what a window left out, in the form in which parameters are stored. */
export function toRunParams(asked: Partial<TranscribeParams>, file: string, name: string): TranscribeParams {
  if (asked.version !== WhisperParamsVersion.V2 || asked.engine !== 'sherpa-onnx') {
    return normalizeFileEngineParamsForStorage({ ...defaultWhisperParams, ...asked, file, name } as TranscribeParams)
  }
  if (!asked.model) throw new Error('Sherpa model is required for link transcription')
  const params = { language: WhisperLanguage.Auto, useGPU: false, ...asked, file, name }
  return normalizeFileEngineParamsForStorage(params as SherpaOnnxTranscribeParamsV2)
}
