import type { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import type { SherpaOnnxModel, WhisperLanguage, WhisperModel } from '@shared/types/enums'

/** Mind the numbers: the first version is stored as 0, the second as 1. */
export enum WhisperParamsVersion {
  V1 = 0,
  V2 = 1,
}

export enum WhisperStrategy {
  Greedy = 'Greedy',
  BeamSearch = 'Beam Search',
}

/** The engines that really run a file. "sherpa-onnx" parameters run on the ML engine. */
export type FileTranscribeEngine = 'whisper' | 'ml-engine-asr'
export type TranscribeEngine = FileTranscribeEngine | 'sherpa-onnx'

export type NamedScenePreset = 'general' | 'dialogue' | 'speech' | 'meeting' | 'course' | 'noisy' | 'media'
export type FileScenePreset = NamedScenePreset | 'custom'
export type FileAudioDenoiseLevel = 'off' | 'light' | 'strong'
export type VadMode = 'energy' | 'silero'
export type WhisperVadMode = VadMode | 'off'
export type ParallelDecoding = 'auto' | '1' | '2' | '3' | '4'

/** The numbers of a scene: how the ML engine cuts sound into pieces of speech. */
export interface AsrVadTuning {
  sileroPositiveThreshold: number
  /** Helps to tell scenes apart; no engine reads it. */
  sileroNegativeThreshold: number
  /** Frames of 32 ms. */
  sileroRedemptionFrames: number
  /** Seconds. */
  sileroMinSpeechDuration: number
  /** Seconds. */
  sileroMaxSpeechDuration: number
  vadMinSegmentMs: number
  vadMaxSegmentMs: number
  vadSplitSearchWindowMs: number
  vadPaddingMs: number
  sileroStartBacktrackMs: number
  energyThreshold: number
  energyMinSilenceMs: number
}

export interface AsrFileAdvances extends AsrVadTuning {
  vadPreset: FileScenePreset
  vadCustom: boolean
  vadBasePreset: NamedScenePreset
  vadMode: VadMode
  /** What the scene suggests. A run uses the level of its own parameters. */
  fileAudioDenoise: FileAudioDenoiseLevel
}

/** Older records and live sessions keep their thread and GPU choices among the advances. */
export type StoredAsrAdvances = Partial<AsrFileAdvances> & { threads?: number; useGPU?: boolean; flashAttn?: boolean }

/** The parameters of the live session that a run was saved from. */
export interface RealtimeParams {
  engine?: 'sherpa-onnx' | 'whisper-realtime'
  sherpaOnnxModel?: SherpaOnnxModel | MlEngineAsrModel
  sherpaModel?: string
  model?: WhisperModel
  language?: WhisperLanguage
  isTranslateToEnglish?: boolean
  advances?: StoredAsrAdvances
}

export interface WhisperDecodingStrategy {
  type: WhisperStrategy
  bestOf: number
  beamSize: number
}

export interface WhisperFallback {
  entropyThreshold: number
  logProbabilityThreshold: number
  isUseTemperature: boolean
  temperature: number
  temperatureIncrements: number
}

/** What both versions of the whisper parameters have in common. */
export interface WhisperOptions {
  file: string
  name: string
  language: WhisperLanguage
  model: WhisperModel
  isUseGPU: boolean
  isTranslateToEnglish: boolean
  threads: number
  fileScenePreset: FileScenePreset
  fileSceneCustom: boolean
  fileSceneBasePreset: NamedScenePreset
  fileAudioDenoise: FileAudioDenoiseLevel
  vocalSeparation: boolean
  prompts: string[]
  /** Tokens. */
  maxContext: number
  isOffset: boolean
  /** Seconds. */
  offsetRange: [number, number]
  noSpeechThreshold: number
  strategy: WhisperDecodingStrategy
  /** Takes effect only while voice detection is off. */
  isLimitSegment: boolean
  segment: { maxLen: number; splitOnWord: boolean }
  fallback: WhisperFallback
  flashAttn: boolean
  parallelDecoding: ParallelDecoding
  tryOutputSimplified: boolean
  suppressNonSpeechTokens: boolean
  vadMode: WhisperVadMode
  /** Follows `vadMode`; records from before the modes have only this. */
  useVad: boolean
  vadThreshold: number
  vadMinSpeechDurationMs: number
  vadMinSilenceDurationMs: number
  vadMaxSpeechDurationS: number
  vadMinSegmentMs: number
  vadMaxSegmentMs: number
  vadSplitSearchWindowMs: number
  vadSpeechPadMs: number
  vadMergeGapMs: number
  energyThreshold: number
  energyMinSilenceMs: number
  vadPerSegment: boolean
  realtime?: RealtimeParams
}

export interface WhisperParams extends WhisperOptions {
  version?: WhisperParamsVersion.V1
  /** A streaming model under its old id. */
  sherpaModel?: string
}

export interface WhisperTranscribeParamsV2 extends WhisperOptions {
  version: WhisperParamsVersion.V2
  engine: 'whisper'
}

interface AsrParamsV2 {
  version: WhisperParamsVersion.V2
  file: string
  name: string
  language: WhisperLanguage
  fileAudioDenoise?: FileAudioDenoiseLevel
  vocalSeparation?: boolean
  threads?: number
  advances?: StoredAsrAdvances
  realtime?: RealtimeParams
}

export interface SherpaOnnxTranscribeParamsV2 extends AsrParamsV2 {
  engine: 'sherpa-onnx'
  model: SherpaOnnxModel
  useGPU?: boolean
}

export interface MlEngineAsrTranscribeParamsV2 extends AsrParamsV2 {
  engine: 'ml-engine-asr'
  model: MlEngineAsrModel
  /** ONNX Runtime's execution provider; the processor when absent. */
  provider?: string
}

export type TranscribeParamsV2 =
  WhisperTranscribeParamsV2 | SherpaOnnxTranscribeParamsV2 | MlEngineAsrTranscribeParamsV2

export type TranscribeParams = WhisperParams | TranscribeParamsV2

export function isWhisperParamsV1(params: TranscribeParams): params is WhisperParams {
  return (params.version ?? WhisperParamsVersion.V1) === WhisperParamsVersion.V1
}

export function isTranscribeParamsV2(params: TranscribeParams): params is TranscribeParamsV2 {
  return params.version === WhisperParamsVersion.V2
}

export function isWhisperTranscribeParamsV2(params: TranscribeParams): params is WhisperTranscribeParamsV2 {
  return isTranscribeParamsV2(params) && params.engine === 'whisper'
}

export function isSherpaOnnxTranscribeParamsV2(params: TranscribeParams): params is SherpaOnnxTranscribeParamsV2 {
  return isTranscribeParamsV2(params) && params.engine === 'sherpa-onnx'
}

export function isMlEngineAsrTranscribeParamsV2(params: TranscribeParams): params is MlEngineAsrTranscribeParamsV2 {
  return isTranscribeParamsV2(params) && params.engine === 'ml-engine-asr'
}

export function isSherpaRealtimeParams(realtime: RealtimeParams | null | undefined): boolean {
  return realtime?.engine === 'sherpa-onnx'
}

export function isSherpaRealtimeEngineParams(params: { realtime?: RealtimeParams }): boolean {
  return isSherpaRealtimeParams(params.realtime)
}

export function namesLegacySherpaModel(params: TranscribeParams): boolean {
  return 'sherpaModel' in params && typeof params.sherpaModel === 'string' && params.sherpaModel !== ''
}

export function resolveFileTranscribeEngine(params?: TranscribeParams | null): FileTranscribeEngine {
  if (!params) return 'whisper'
  const needsMlEngine =
    isMlEngineAsrTranscribeParamsV2(params) ||
    isSherpaOnnxTranscribeParamsV2(params) ||
    isSherpaRealtimeEngineParams(params) ||
    namesLegacySherpaModel(params)
  return needsMlEngine ? 'ml-engine-asr' : 'whisper'
}
