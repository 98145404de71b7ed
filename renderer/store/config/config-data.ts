/*
 * Defines the shape of the settings record, the values it has on a first start, and what makes a
 * record saved by an earlier release usable again. `repairSavedConfig` converts or derives the
 * fields that need more than a yes or no, and `savedConfigChecks` holds tests for single fields.
 * Defaults and repair both write the transcription scene through `sceneFields`, so preset and
 * advances agree from the start. Nothing here holds state: the actions reach the live record
 * through `ConfigAccess`.
 */
import {
  clampRealtimeAppVideoFrameRate,
  DEFAULT_APP_RECORDING_FRAME_RATE,
  DEFAULT_REALTIME_APP_SAVE_MODE,
  DEFAULT_REALTIME_APP_VIDEO_FRAME_RATE,
  DEFAULT_REDUCE_SPEAKER_ECHO,
  REALTIME_APP_SAVE_MODES,
  type RealtimeAppSaveMode,
} from '@renderer/config/recording'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import {
  AUDIO_ARCHIVE_PRESETS,
  type AudioArchivePreset,
  DEFAULT_AUDIO_ARCHIVE_PRESET,
} from '@shared/constants/audio-archive'
import { SHARED_SETTINGS, type SharedSettings } from '@shared/constants/shared-settings'
import { defaultAsrFileAdvances, normalizeDefaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import { isMlEngineAsrModel, type MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isLegacySherpaModel, isSherpaOnnxModel, SherpaModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import {
  Language,
  SherpaOnnxModel,
  TranscriptionDisplayMode,
  WhisperGPUEngine,
  WhisperLanguage,
  WhisperModel,
} from '@shared/types/enums'
import type { AsrFileAdvances, FileScenePreset } from '@shared/types/whisper'
import { type FieldChecks, isOneOf, type SavedRecord } from '../persistence'

/**
 * The older `SherpaModel` is no part of this union, so it has a field and a download list of its
 * own but cannot be typed as the default for files.
 */
export type TranscribeModel = WhisperModel | SherpaOnnxModel | MlEngineAsrModel

export interface ConfigData extends SharedSettings {
  /**
   * Moves along when `setDefaultTranscribeModel` gets a Whisper model, and otherwise keeps the
   * last one. It is also the fallback for a saved `defaultTranscribeModel` that no engine knows.
   */
  whisperModel: WhisperModel
  /** From the time before the onnx streaming models. */
  sherpaModel: SherpaModel
  /**
   * Follows `defaultTranscribeModel` in the same way, but for the onnx streaming models.
   */
  sherpaOnnxModel: SherpaOnnxModel
  /** Offered first for file transcription. */
  defaultTranscribeModel: TranscribeModel
  whisperLanguage: WhisperLanguage
  /** Of the interface. */
  language: Language
  whisperGPUEngine: WhisperGPUEngine
  /** The three folders are empty until the main window has run `init` once. */
  modelSaveLocation: string
  audioSaveLocation: string
  /**
   * `initFolders` puts the default folder here when the saved one is empty or cannot be found.
   */
  cacheLocation: string
  /**
   * This list and the other `downloaded` fields mirror what was last read from the model folder.
   * `reloadDownloadedModels` replaces them whole, so an entry added by hand lasts only until the
   * next reading.
   */
  downloadedModels: WhisperModel[]
  downloadedCoreMLModels: WhisperModel[]
  downloadedSherpaModels: SherpaModel[]
  downloadedSherpaOnnxModels: SherpaOnnxModel[]
  downloadedMlEngineAsrModels: MlEngineAsrModel[]
  isVocalSeparationModelDownloaded: boolean
  isDtlnModelDownloaded: boolean
  isSpeakerDiarizationModelDownloaded: boolean
  /** The user chose the model folder, and it isn't there: its disk may be missing. */
  isModelFolderMissing: boolean
  /** Bytes that unfinished downloads have left, by the model's id or, of a translation model, its key. */
  unfinishedDownloads: Record<string, number>
  useOnnxEngine: boolean
  /** True until the model folder is known to hold no files of the first releases. */
  isFirstTimeOpenV2: boolean
  transcriptionDisplayMode: TranscriptionDisplayMode
  /** How many file transcriptions may run at once. */
  defaultBatchConcurrentLimit: number
  /** Always the `vadPreset` of `defaultAsrFileAdvances`. */
  defaultSherpaOnnxFilePreset: FileScenePreset
  defaultAsrFileAdvances: AsrFileAdvances
  recordingFrameRate: number
  audioArchivePreset: AudioArchivePreset
  realtimeAppSaveMode: RealtimeAppSaveMode
  realtimeAppVideoFrameRate: number
  /** How often the display is drawn anew in a second, as last measured. */
  lastDetectedDisplayFrameRate: number | null
  reduceSpeakerEcho: boolean
  dualAudioCaptureRiskNoticeAckVersion: number
}

/**
 * The actions need no more of the store than this. `set` takes only the fields that change, and
 * the actions count on the others staying as they are.
 */
export interface ConfigAccess {
  get(): ConfigData
  set(change: Partial<ConfigData>): void
}

/** The speech models of every engine that are in the model folder. */
export const downloadedSpeechModels = (config: ConfigData): string[] => [
  ...config.downloadedModels,
  ...config.downloadedSherpaModels,
  ...config.downloadedSherpaOnnxModels,
  ...config.downloadedMlEngineAsrModels,
]

/**
 * Takes the preset out of the advances instead of accepting it separately, so the two fields
 * cannot disagree. Use the whole result: setting one of the fields alone breaks the rule that ties
 * them.
 */
export const sceneFields = (advances: AsrFileAdvances) => ({
  defaultSherpaOnnxFilePreset: advances.vadPreset,
  defaultAsrFileAdvances: advances,
})

export function defaultConfigData(systemLocale: string | undefined): ConfigData {
  // Decides only the language of the speech. The interface starts in English whatever the system's
  // locale is.
  const speaksChinese = normalizeSupportedLanguage(systemLocale) === Language.Chinese
  // The empty folders are filled in later by `initFolders`, where an empty string gives way to the
  // app's own folder. The advances are copied before they go in, so the record does not hold the
  // shared default object itself.
  return {
    whisperModel: WhisperModel.Tiny,
    sherpaModel: SherpaModel.ChineseEnglishZipformer,
    sherpaOnnxModel: SherpaOnnxModel.ChineseEnglishZipformer,
    defaultTranscribeModel: WhisperModel.Tiny,
    whisperLanguage: speaksChinese ? WhisperLanguage.Chinese : WhisperLanguage.Auto,
    language: Language.English,
    whisperGPUEngine: WhisperGPUEngine.Vulkan,
    modelSaveLocation: '',
    audioSaveLocation: '',
    cacheLocation: '',
    ...SHARED_SETTINGS,
    downloadedModels: [],
    downloadedCoreMLModels: [],
    downloadedSherpaModels: [],
    downloadedSherpaOnnxModels: [],
    downloadedMlEngineAsrModels: [],
    isVocalSeparationModelDownloaded: false,
    isDtlnModelDownloaded: false,
    isSpeakerDiarizationModelDownloaded: false,
    isModelFolderMissing: false,
    unfinishedDownloads: {},
    useOnnxEngine: false,
    isFirstTimeOpenV2: true,
    transcriptionDisplayMode: TranscriptionDisplayMode.TranscriptAndVideo,
    defaultBatchConcurrentLimit: 1,
    ...sceneFields({ ...defaultAsrFileAdvances }),
    recordingFrameRate: DEFAULT_APP_RECORDING_FRAME_RATE,
    audioArchivePreset: DEFAULT_AUDIO_ARCHIVE_PRESET,
    realtimeAppSaveMode: DEFAULT_REALTIME_APP_SAVE_MODE,
    realtimeAppVideoFrameRate: DEFAULT_REALTIME_APP_VIDEO_FRAME_RATE,
    lastDetectedDisplayFrameRate: null,
    reduceSpeakerEcho: DEFAULT_REDUCE_SPEAKER_ECHO,
    dualAudioCaptureRiskNoticeAckVersion: 0,
  }
}

/**
 * Gives a whole number of at least 1 for whatever was saved or typed: 2.9 becomes 2 and '3'
 * becomes 3. Undefined turns into NaN and 0 stays 0, and `|| 1` makes 1 of both. -4 passes that
 * step and is raised by `Math.max`.
 */
export const normalizeConcurrentLimit = (limit: unknown): number => Math.max(1, Math.trunc(Number(limit)) || 1)

const isTranscribeModel = (model: unknown) =>
  isWhisperModel(model) || isSherpaOnnxModel(model) || isMlEngineAsrModel(model)
/**
 * NaN fails, as it is not greater than 0, and so does a number saved as text, such as '30'.
 */
const isPositive = (value: unknown) => typeof value === 'number' && value > 0

/**
 * The language, the concurrent limit and the app video frame rate have no entry, because
 * `repairSavedConfig` computes a new value for them from whatever was saved.
 */
export const savedConfigChecks: FieldChecks<ConfigData> = {
  whisperModel: isWhisperModel,
  sherpaModel: isLegacySherpaModel,
  sherpaOnnxModel: isSherpaOnnxModel,
  defaultTranscribeModel: isTranscribeModel,
  whisperLanguage: isOneOf(WhisperLanguage),
  whisperGPUEngine: isOneOf(WhisperGPUEngine),
  transcriptionDisplayMode: isOneOf(TranscriptionDisplayMode),
  recordingFrameRate: isPositive,
  audioArchivePreset: isOneOf(AUDIO_ARCHIVE_PRESETS),
  realtimeAppSaveMode: isOneOf(REALTIME_APP_SAVE_MODES),
  lastDetectedDisplayFrameRate: isPositive,
}

/** Reads the shapes that earlier releases saved. */
export function repairSavedConfig(saved: SavedRecord): SavedRecord {
  // The older field name is read only when the newer one is null or undefined. The preset that
  // ends up in the record is the one inside the normalized advances, not the saved one as it
  // stands.
  const advances = normalizeDefaultAsrFileAdvances({
    preset: saved.defaultSherpaOnnxFilePreset,
    advances: saved.defaultAsrFileAdvances ?? saved.defaultSherpaOnnxFileAdvances,
  })
  // Both come from the raw record. The Whisper model is handed on untested, which is why
  // `defaultTranscribeModel` also has an entry in `savedConfigChecks`.
  const { defaultTranscribeModel, whisperModel } = saved
  // The saved fields are spread first so that the repaired ones win. A missing language reaches
  // its normalizer as the text 'undefined', and a missing frame rate reaches the clamp as NaN.
  return {
    ...saved,
    ...sceneFields(advances),
    language: normalizeSupportedLanguage(String(saved.language)),
    defaultTranscribeModel: isTranscribeModel(defaultTranscribeModel) ? defaultTranscribeModel : whisperModel,
    defaultBatchConcurrentLimit: normalizeConcurrentLimit(saved.defaultBatchConcurrentLimit),
    realtimeAppVideoFrameRate: clampRealtimeAppVideoFrameRate(Number(saved.realtimeAppVideoFrameRate)),
  }
}
