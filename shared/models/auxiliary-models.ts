/*
 * Settings for the three models that work beside the recognisers: archive name and address,
 * folder, file names and audio format. Two are plain constants. The third depends on the platform
 * and on whether the build has a model server, so a function works it out and a constant holds the
 * answer for the running platform.
 */
import { type PlatformFlags, runtimePlatformFlags } from '@shared/runtime-platform'
import { COMMUNITY_GGML_URL, hasModelServer } from './locations'

export const SPEAKER_DIARIZATION_MODEL_ID = 'speaker-diarization'
export const VOCAL_SEPARATION_MODEL_ID = 'vocal-separation-mdx'
export const DTLN_MODEL_ID = 'dtln-voice-enhance'

export const SPEAKER_DIARIZATION_MODEL_CONFIG = {
  id: SPEAKER_DIARIZATION_MODEL_ID,
  appDirName: 'speaker-diarization',
  segmentationModelFileName: 'segmentation-model.onnx',
  embeddingModelFileName: 'embedding-model.onnx',
  downloadFileName: 'speaker-diarization.zip',
  sources: [`${COMMUNITY_GGML_URL}/speaker-diarization/speaker-diarization.zip`],
  sampleRate: 16_000,
  channels: 1,
}

/** The CoreML package exists on a model server only; without one, macOS takes the ONNX file as well. */
export function resolveVocalSeparationModelConfig(flags: PlatformFlags, withModelServer = hasModelServer) {
  // One name serves the file, its archive and the address, so the three agree: a Mac with a server
  // gets "vocal-separation-mdx-fp16.mlpackage" out of "vocal-separation-mdx-fp16.mlpackage.zip".
  const modelFileName = `vocal-separation-mdx-fp16.${flags.isMacPlatform && withModelServer ? 'mlpackage' : 'onnx'}`
  return {
    id: VOCAL_SEPARATION_MODEL_ID,
    appDirName: 'vocal-separation-mdx',
    modelFileName,
    downloadFileName: `${modelFileName}.zip`,
    sources: [`${COMMUNITY_GGML_URL}/vocal-separation/${modelFileName}.zip`],
    sampleRate: 44_100,
    outputSampleRate: 16_000,
    channels: 2,
  }
}

/**
 * Settled once, on import; for other flags, call the function.
 */
export const VOCAL_SEPARATION_MODEL_CONFIG = resolveVocalSeparationModelConfig(runtimePlatformFlags)

export const DTLN_MODEL_CONFIG = {
  id: DTLN_MODEL_ID,
  appDirName: 'dtln-voice-enhance',
  model1FileName: 'model_1.onnx',
  model2FileName: 'model_2.onnx',
  downloadFileName: 'dtln-voice-enhance.zip',
  downloadSizeBytes: 3_683_118,
  sources: [`${COMMUNITY_GGML_URL}/voice-enhance/dtln-voice-enhance.zip`],
  sampleRate: 16_000,
}
