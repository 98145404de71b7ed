/*
 * Turns stored transcription parameters into a plan of model, engine options and voice detection
 * options for the bridge. The model is settled first, then the installation is checked, and only
 * then are folder, provider, threads and detection worked out. Parameters that cannot be run
 * therefore fail here, before a process is started.
 */
import { existsSync } from 'node:fs'
import { cpus } from 'node:os'
import { CONFIG } from '@main/core/config'
import {
  isMlEngineAsrModel,
  ML_ENGINE_ASR_MODEL_CONFIGS,
  MlEngineAsrModelArch,
  resolveMlEngineAsrModelLanguage,
} from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import {
  isMlEngineAsrTranscribeParamsV2,
  isSherpaOnnxTranscribeParamsV2,
  isTranscribeParamsV2,
  type StoredAsrAdvances,
  type TranscribeParams,
} from '@shared/types/whisper'
import { MissingModel } from '../../failure-key'
import { getDefaultAsrProvider, getModelDir } from '../runtime'
import { type AsrRunOptions, asrBridge, type MlEngineVadOptions } from './asr-bridge'

const MIN_TASK_THREADS = 1
const MAX_TASK_THREADS = 4
/**
 * Silero's patience is stored as a number of frames, while the engine's option is in seconds.
 */
const SECONDS_PER_SILERO_FRAME = 0.032

/** What a set of transcription parameters means for the engine. */
export interface RunPlan {
  model: string
  engine: Pick<AsrRunOptions, 'modelArch' | 'modelDir' | 'maxSegmentSeconds' | 'language' | 'provider' | 'numThreads'>
  vad: MlEngineVadOptions
}

/** Fails when the parameters name no model of this engine, or the model or the engine is not installed. */
export function planRun(params: TranscribeParams): RunPlan {
  const { model, language, ...limits } = resolveModel(params)
  const fault = `ml-engine ASR not available: model=${model}`
  // A missing engine or library gives a plain Error and a missing model a MissingModel, so that a
  // caller can tell the two apart. The order matters: isModelAvailable also answers false when the
  // engine itself is missing.
  if (!asrBridge.isBinAvailable() || !asrBridge.isSherpaLibAvailable()) throw new Error(fault)
  if (!asrBridge.isModelAvailable(model)) throw new MissingModel(fault)
  const isV2 = isTranscribeParamsV2(params)
  const provider = isMlEngineAsrTranscribeParamsV2(params) ? params.provider : undefined
  return {
    model,
    engine: {
      ...limits,
      modelDir: getModelDir(model),
      language: language === 'auto' ? undefined : language,
      provider: provider || getDefaultAsrProvider(),
      numThreads: resolveThreads(isV2 ? params.threads : undefined),
    },
    vad: resolveVadOptions(isV2 && 'advances' in params ? params.advances : undefined),
  }
}

/**
 * Parameters for this engine name a model whose configuration gives the architecture and the
 * longest segment. The rest must name a sherpa-onnx model, in `model` or in `sherpaModel`; these
 * run as Transducer and without a segment limit.
 */
function resolveModel(params: TranscribeParams) {
  if (isMlEngineAsrTranscribeParamsV2(params)) {
    const model: string = params.model
    if (!isMlEngineAsrModel(model)) throw new Error(`Unknown ml-engine ASR model: ${model}`)
    const { arch, maxSegmentSeconds } = ML_ENGINE_ASR_MODEL_CONFIGS[model]
    const language = resolveMlEngineAsrModelLanguage(model, params.language)
    return { model, language, modelArch: arch, maxSegmentSeconds }
  }
  const model = isSherpaOnnxTranscribeParamsV2(params) ? params.model : 'sherpaModel' in params && params.sherpaModel
  if (!model) throw new Error('ml-engine ASR model not configured in params')
  if (!isSherpaOnnxModel(model)) throw new Error(`Unknown sherpa-onnx ASR model: ${model}`)
  return { model, language: params.language, modelArch: MlEngineAsrModelArch.Transducer }
}

/**
 * Anything but a number above 0, NaN included, gives the default: 2 threads from four processors
 * on, else 1. A wish is rounded and kept between 1 and 4, so 0.3 becomes 1, 2.6 becomes 3 and 16
 * becomes 4.
 */
export function resolveThreads(wished: unknown, processors = cpus().length): number {
  if (typeof wished !== 'number' || !(wished > 0)) return processors >= 4 ? 2 : 1
  return Math.min(MAX_TASK_THREADS, Math.max(MIN_TASK_THREADS, Math.round(wished)))
}

/**
 * Silero is taken when nothing is stored or the settings ask for it, provided that its model file
 * exists. Otherwise energy detection steps in without an error. The limits in `shaping` hold for
 * both modes, the other settings only for their own.
 */
export function resolveVadOptions(advances: StoredAsrAdvances | undefined): MlEngineVadOptions {
  const vadModelPath = CONFIG.libs.mlEngineModels.vadOnnx
  const wantsSilero = !advances || advances.vadMode === 'silero'
  const { vadMinSegmentMs, vadMaxSegmentMs, vadSplitSearchWindowMs, vadPaddingMs, ...tuning } = advances ?? {}
  const shaping = { vadMinSegmentMs, vadMaxSegmentMs, vadSplitSearchWindowMs, vadPaddingMs }
  if (!wantsSilero || !existsSync(vadModelPath)) {
    const { energyThreshold, energyMinSilenceMs } = tuning
    return { vadMode: 'energy', energyThreshold, energyMinSilenceMs, ...shaping }
  }
  // 25 redemption frames become 25 * 0.032 = 0.8 seconds of silence. The `&&` keeps undefined as
  // it is instead of turning it into NaN, which would be a wrong value rather than a missing one.
  return {
    vadMode: 'silero',
    vadModelPath,
    vadThreshold: tuning.sileroPositiveThreshold,
    vadMinSilence: tuning.sileroRedemptionFrames && tuning.sileroRedemptionFrames * SECONDS_PER_SILERO_FRAME,
    vadMinSpeech: tuning.sileroMinSpeechDuration,
    vadMaxSpeech: tuning.sileroMaxSpeechDuration,
    sileroStartBacktrackMs: tuning.sileroStartBacktrackMs,
    ...shaping,
  }
}
