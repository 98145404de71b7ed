/*
 * Turns a request for live recognition or dictation into the options that start an engine process,
 * and those options into a key for sharing one. Both builders first make a recognizer
 * configuration, then pass through one common function that settles architecture, folder, language
 * and provider. Voice enhancement and the Silero model path are added as extra arguments on top.
 * The key is built from the finished options, so requests that differ only in wishes without
 * effect share an engine.
 */
import { existsSync } from 'node:fs'
import { CONFIG } from '@main/core/config'
import { resolveModelOverrides } from '@shared/constants/live/scenes'
import type { SherpaRealtimeConfig } from '@shared/constants/live/strategies'
import { DTLN_MODEL_CONFIG } from '@shared/models/auxiliary-models'
import {
  getMlEngineAsrModelConfig,
  MlEngineAsrModelArch,
  resolveMlEngineAsrModelLanguage,
} from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { getAuxiliaryModelPath, getDefaultAsrProvider, getModelDir } from '../runtime'
import {
  buildDictationOfflineRecognizerConfig,
  buildRealtimeOfflineRecognizerConfig,
  type ExtraArgs,
  type OfflineRecognizerConfig,
  offlineRecognizerConfigToExtraArgs,
} from './recognizer-config'

export interface StreamBridgeStartOptions {
  subcommand: 'asr-realtime' | 'asr-dictation'
  modelArch: MlEngineAsrModelArch
  modelDir: string
  backend?: string
  language?: string
  provider?: string
  numThreads?: number
  /**
   * Names without the leading dashes. They become command line arguments after the fixed ones.
   */
  extraArgs?: ExtraArgs
}

export interface StreamModel {
  model: string
  /** The folder that holds the model folders. */
  modelLocation: string
  /** What the user chose. Some models know more than one. */
  language?: string
}

/** All that decides which engine process somebody needs. */
export interface StreamRequest extends StreamModel {
  /** Over the defaults. */
  realtimeConfig?: Partial<SherpaRealtimeConfig>
  voiceEnhance?: boolean
}

export interface DtlnModelPaths {
  model1Path: string
  model2Path: string
}

export function resolveModelArch(model: string): MlEngineAsrModelArch | undefined {
  // Models of the sherpa-onnx kind all count as transducers; the others bring their architecture
  // in their own entry. Undefined means that the engine cannot stream the model.
  return isSherpaOnnxModel(model) ? MlEngineAsrModelArch.Transducer : getMlEngineAsrModelConfig(model)?.arch
}

export const supportsStreamBridge = (model: string) => resolveModelArch(model) !== undefined

export function resolveDtlnModelPaths(): DtlnModelPaths | undefined {
  const model1Path = getAuxiliaryModelPath(DTLN_MODEL_CONFIG.appDirName, DTLN_MODEL_CONFIG.model1FileName)
  const model2Path = getAuxiliaryModelPath(DTLN_MODEL_CONFIG.appDirName, DTLN_MODEL_CONFIG.model2FileName)
  // Both files or nothing, since enhancement needs the pair.
  return existsSync(model1Path) && existsSync(model2Path) ? { model1Path, model2Path } : undefined
}

export function resolveStreamBridgeVoiceEnhanceOptions(isWished = false): { enabled: boolean; extraArgs?: ExtraArgs } {
  const paths = isWished && resolveDtlnModelPaths()
  // Missing models turn the wish off without an error, so the session still starts, only without
  // enhancement. Callers can spread the absent `extraArgs`, which adds nothing.
  if (!paths) return { enabled: false }
  const extraArgs = { 'voice-enhance': true, 'dtln-model1': paths.model1Path, 'dtln-model2': paths.model2Path }
  return { enabled: true, extraArgs }
}

export function sherpaModelToStreamBridgeOptions(
  request: StreamModel & Pick<StreamBridgeStartOptions, 'subcommand'> & { config: OfflineRecognizerConfig },
  moreArgs?: ExtraArgs,
): StreamBridgeStartOptions {
  const { model, modelLocation, config, subcommand } = request
  // A sherpa-onnx model takes no language, whatever the user chose.
  const language = isSherpaOnnxModel(model) ? 'auto' : resolveMlEngineAsrModelLanguage(model, request.language)
  const modelArch = resolveModelArch(model)
  if (!modelArch) throw new Error(`Unsupported model for ml-engine stream: ${model}`)
  // An `auto` language is left out altogether, so its key equals that of a request without a
  // choice. Of two extra arguments with the same name, the one from `moreArgs` wins because it is
  // spread last.
  return {
    subcommand,
    modelArch,
    modelDir: getModelDir(model, modelLocation),
    backend: 'auto',
    ...(language !== 'auto' && { language }),
    provider: getDefaultAsrProvider(),
    extraArgs: { ...offlineRecognizerConfigToExtraArgs(config), ...moreArgs },
  }
}

export function buildRealtimeStreamBridgeOptions(
  request: StreamModel & { realtimeConfig: SherpaRealtimeConfig; voiceEnhance?: boolean; sileroVadModelPath?: string },
): StreamBridgeStartOptions {
  const { model, realtimeConfig, voiceEnhance, sileroVadModelPath = CONFIG.libs.mlEngineModels.vadOnnx } = request
  // The model's own values go in before the configuration is built, so that whatever is derived
  // from them fits.
  const config = buildRealtimeOfflineRecognizerConfig(resolveModelOverrides(realtimeConfig, model), model)
  // The finished configuration decides on the Silero path, not the requested strategy, because an
  // unknown strategy falls back to the Silero mode. For other modes the condition is false, and
  // spreading false adds nothing.
  return sherpaModelToStreamBridgeOptions(
    { ...request, config, subcommand: 'asr-realtime' },
    {
      ...(config.mode === 'silero-vad-two-line' && { 'silero-vad-model-path': sileroVadModelPath }),
      ...resolveStreamBridgeVoiceEnhanceOptions(voiceEnhance).extraArgs,
    },
  )
}

/**
 * Unlike the live builder, this one passes the partial configuration on as it is and applies no
 * model overrides.
 */
export function buildDictationStreamBridgeOptions(request: StreamRequest): StreamBridgeStartOptions {
  return sherpaModelToStreamBridgeOptions(
    { ...request, config: buildDictationOfflineRecognizerConfig(request.realtimeConfig), subcommand: 'asr-dictation' },
    resolveStreamBridgeVoiceEnhanceOptions(request.voiceEnhance).extraArgs,
  )
}

/** An engine that enhances voices, for which it may lack the models, is loaded for its session alone. */
export const isReusable = ({ extraArgs }: StreamBridgeStartOptions) => extraArgs?.['voice-enhance'] !== true

/** Two sessions with the same key can use the same engine process. */
export function serializeStreamBridgeConfigKey(options: StreamBridgeStartOptions): string {
  const { subcommand, modelArch, modelDir, provider = '', numThreads = '', language, extraArgs } = options
  // An absent provider or thread count keeps its place as an empty part, while a language adds a
  // part only when there is one: `asr-dictation|parakeet|/dir|cpu||de|…`. The back end is not in
  // the key; the builders here set it to `auto`.
  const parts = [subcommand, modelArch, modelDir, provider, numThreads, ...(language ? [language] : [])]
  if (extraArgs) {
    // Sorted, so that the order in which arguments were added does not matter: `b` then `a` still
    // gives `a=1&b=2`.
    const names = Object.keys(extraArgs).sort()
    parts.push(names.map((name) => `${name}=${extraArgs[name]}`).join('&'))
  }
  return parts.join('|')
}
