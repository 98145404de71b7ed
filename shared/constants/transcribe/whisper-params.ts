/*
 * Holds the default whisper options and brings stored records of either version into one complete
 * shape. Both normalizers run through the V1 form, so defaults, voice detection and the refusal of
 * other engines are settled in one place. The voice detection state is worked out separately,
 * because two fields describe it and they must agree.
 */
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import {
  isTranscribeParamsV2,
  type TranscribeParams,
  type WhisperParams,
  WhisperParamsVersion,
  WhisperStrategy,
  type WhisperTranscribeParamsV2,
  type WhisperVadMode,
} from '@shared/types/whisper'

/** These name the scene "general" but leave voice detection off; applying that scene turns it on. */
export const defaultWhisperParams: WhisperParams = {
  version: WhisperParamsVersion.V1,
  file: '',
  name: '',
  language: WhisperLanguage.Auto,
  model: WhisperModel.Tiny,
  isUseGPU: false,
  isTranslateToEnglish: false,
  threads: 2,
  fileScenePreset: 'general',
  fileSceneCustom: false,
  fileSceneBasePreset: 'general',
  fileAudioDenoise: 'off',
  vocalSeparation: false,
  prompts: [],
  maxContext: 160,
  isOffset: false,
  offsetRange: [0, 0],
  noSpeechThreshold: 0.6,
  strategy: { type: WhisperStrategy.Greedy, bestOf: 3, beamSize: 5 },
  isLimitSegment: false,
  segment: { maxLen: 60, splitOnWord: true },
  fallback: {
    entropyThreshold: 2.4,
    logProbabilityThreshold: -1,
    isUseTemperature: false,
    temperature: 0,
    temperatureIncrements: 0.2,
  },
  flashAttn: false,
  parallelDecoding: 'auto',
  tryOutputSimplified: false,
  suppressNonSpeechTokens: false,
  vadMode: 'off',
  useVad: false,
  vadThreshold: 0.5,
  vadMinSpeechDurationMs: 250,
  vadMinSilenceDurationMs: 100,
  vadMaxSpeechDurationS: 30,
  vadMinSegmentMs: 300,
  vadMaxSegmentMs: 6000,
  vadSplitSearchWindowMs: 1200,
  vadSpeechPadMs: 150,
  vadMergeGapMs: 0,
  energyThreshold: 0.02,
  energyMinSilenceMs: 300,
  vadPerSegment: false,
}

export interface WhisperVadState {
  vadMode: WhisperVadMode
  useVad: boolean
}

/** The mode decides. Records from before the modes have only `useVad`, which then meant Silero. */
export function resolveWhisperVadState({ vadMode, useVad }: Partial<WhisperVadState>): WhisperVadState {
  // A given mode wins even against `useVad`: "off" with `useVad` true comes out as off and false.
  const mode = vadMode ?? (useVad === true ? 'silero' : 'off')
  return { vadMode: mode, useVad: mode !== 'off' }
}

/** Fills in defaults one level deep: a given `strategy`, `segment` or `fallback` is taken whole. */
export function normalizeWhisperParamsToV1(params: TranscribeParams): WhisperParams {
  if (isTranscribeParamsV2(params) && params.engine !== 'whisper') {
    throw new Error('Sherpa-ONNX params cannot be normalized to Whisper V1')
  }
  // The order of the spreads matters. Voice detection comes last and is resolved from the given
  // params, not the merged ones: an old record with only `useVad` true would otherwise pick up the
  // default mode "off" and lose its detection. Nested objects and arrays are shared with the
  // defaults or the input, so the result must not be changed in place.
  return { ...defaultWhisperParams, ...params, version: WhisperParamsVersion.V1, ...resolveWhisperVadState(params) }
}

export function normalizeWhisperParamsToV2(params: TranscribeParams): WhisperTranscribeParamsV2 {
  // `sherpaModel` is taken out here so that the V2 whisper record does not carry it.
  const { sherpaModel, ...options } = normalizeWhisperParamsToV1(params)
  return { ...options, version: WhisperParamsVersion.V2, engine: 'whisper' }
}
