/*
 * Computes the values with which the form for a new file starts. Saved defaults are merged over
 * the built-in ones, the file's facts and the device's threads are added, and the result is
 * extended with the engine, model and settings for the other models. The builders get their
 * settings as arguments; only the last function reads the stores, so the rest can be called with
 * any settings.
 */
import { languageForModel } from '@renderer/config/model-rules'
import type { ConfigData, TranscribeModel } from '@renderer/store/config/config-data'
import { useConfigStore } from '@renderer/store/config.store'
import { resolveDefaultTaskThreads, useDeviceStore } from '@renderer/store/devices.store'
import { whisperStore } from '@renderer/store/whisper.store'
import { normalizeDefaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import { defaultWhisperParams, normalizeWhisperParamsToV2 } from '@shared/constants/transcribe/whisper-params'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import {
  isSherpaOnnxModel,
  SherpaOnnxModelToLanguage,
  sherpaOnnxSupportsOffline,
} from '@shared/models/streaming-models'
import type { WhisperParams, WhisperTranscribeParamsV2 } from '@shared/types/whisper'
import { DEFAULT_ASR_FILE_PARAMS, engineOfModel, type TranscribeFormValues } from './form-values'

export interface FileFacts {
  filePath: string
  fileName: string
  /** Seconds. */
  duration: number
}

export type ModelSettings = Pick<
  ConfigData,
  | 'defaultTranscribeModel'
  | 'whisperModel'
  | 'whisperLanguage'
  | 'downloadedModels'
  | 'downloadedSherpaOnnxModels'
  | 'downloadedMlEngineAsrModels'
>

/**
 * Any part may be missing, and the merge below fills it from the built-in values.
 */
type SavedDefaults = Partial<Omit<WhisperParams, 'version'>>

export interface FormSettings
  extends ModelSettings,
    Pick<ConfigData, 'defaultSherpaOnnxFilePreset' | 'defaultAsrFileAdvances'> {
  deviceThreads: number
  defaultParams?: SavedDefaults
}

/** The configured model while it is downloaded; otherwise any that is, a whisper model first. */
export function resolveDefaultTranscribeSelection(settings: ModelSettings) {
  const { defaultTranscribeModel, whisperModel, whisperLanguage } = settings
  const streaming = settings.downloadedSherpaOnnxModels.filter(sherpaOnnxSupportsOffline)
  const usable: TranscribeModel[] = [
    ...settings.downloadedModels,
    ...streaming,
    ...settings.downloadedMlEngineAsrModels.filter(isMlEngineAsrModel),
  ]
  // The first candidate that is usable wins: if defaultTranscribeModel is not downloaded but
  // whisperModel is, the latter is taken. With nothing downloaded the result is still
  // whisperModel, so a returned model is no proof that it can run.
  const model = [defaultTranscribeModel, whisperModel, ...usable].find((one) => usable.includes(one)) ?? whisperModel
  // Filled even when another kind of model is selected, and undefined if no downloaded streaming
  // model works offline.
  const sherpaOnnxModel = isSherpaOnnxModel(model) ? model : streaming[0]
  return {
    model,
    language: languageForModel(model, whisperLanguage),
    sherpaOnnxModel,
    sherpaLanguage: sherpaOnnxModel ? SherpaOnnxModelToLanguage[sherpaOnnxModel] : whisperLanguage,
  }
}

/**
 * A plain spread would replace strategy, segment and fallback as wholes, so each is merged by
 * itself: a saved strategy with one field keeps the built-in others. sherpaModel and realtime are
 * taken out because they have no place in a file's parameters.
 */
export function buildMergedWhisperDefaults(defaultParams: SavedDefaults = {}): WhisperTranscribeParamsV2 {
  const { sherpaModel, realtime, ...saved } = defaultParams
  const builtIn = normalizeWhisperParamsToV2(defaultWhisperParams)
  return {
    ...builtIn,
    ...saved,
    strategy: { ...builtIn.strategy, ...saved.strategy },
    segment: { ...builtIn.segment, ...saved.segment },
    fallback: { ...builtIn.fallback, ...saved.fallback },
  }
}

/** The built-in number is nobody's choice, and too much for a small computer. */
function resolveThreads(deviceThreads: number, chosen = defaultWhisperParams.threads): number {
  // A saved number equal to the built-in one cannot be told from no choice and is treated the
  // same. Any other is capped by the device: 12 chosen on a device with 8 threads gives 8.
  return chosen === defaultWhisperParams.threads
    ? resolveDefaultTaskThreads(deviceThreads)
    : Math.min(chosen, deviceThreads)
}

export function buildDefaultWhisperFileTranscribeValues(
  file: FileFacts,
  settings: Pick<FormSettings, 'deviceThreads' | 'defaultParams' | 'whisperModel' | 'whisperLanguage'>,
): WhisperTranscribeParamsV2 {
  // The clone keeps edits in the form from reaching nested objects of the saved defaults. Fields
  // after it override saved ones of the same name. The range covers the whole file, so 90 seconds
  // give [0, 90], though isOffset starts as false.
  return {
    ...structuredClone(buildMergedWhisperDefaults(settings.defaultParams)),
    engine: 'whisper',
    model: settings.whisperModel,
    language: settings.whisperLanguage,
    threads: resolveThreads(settings.deviceThreads, settings.defaultParams?.threads),
    file: file.filePath,
    name: file.fileName,
    isOffset: false,
    offsetRange: [0, file.duration],
  }
}

export function buildDefaultFileTranscribeFormValues(file: FileFacts, settings: FormSettings): TranscribeFormValues {
  const { model, language, sherpaOnnxModel } = resolveDefaultTranscribeSelection(settings)
  const whisper = buildDefaultWhisperFileTranscribeValues(file, settings)
  // Both engines' settings start with this same number, already fitted to the device.
  const { threads } = whisper
  const advances = normalizeDefaultAsrFileAdvances({
    preset: settings.defaultSherpaOnnxFilePreset,
    advances: settings.defaultAsrFileAdvances,
  })
  // The selected model and its language replace those of the whisper values, as the selection may
  // belong to another engine. asr.language keeps the configured language, without the adjustment
  // for the selected model.
  return {
    ...whisper,
    engine: engineOfModel(model),
    model,
    language,
    asr: { ...DEFAULT_ASR_FILE_PARAMS, sherpaOnnxModel, language: settings.whisperLanguage, threads, advances },
  }
}

/**
 * Reads the stores once through getState, so it can be called outside a component, and later
 * changes of the settings do not touch a form already built.
 */
export function buildDefaultFileTranscribeFormValuesFromSettings(file: FileFacts): TranscribeFormValues {
  return buildDefaultFileTranscribeFormValues(file, {
    ...useConfigStore.getState(),
    deviceThreads: useDeviceStore.getState().threads,
    defaultParams: whisperStore.getState().defaultParams,
  })
}
