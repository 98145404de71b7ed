// These values are stored in the database, the configuration file and window storage: never change one.

/** The languages of the interface. */
export enum Language {
  English = 'en',
  Chinese = 'zh',
  French = 'fr',
  Spanish = 'es',
  Russian = 'ru',
  German = 'de',
  Japanese = 'ja',
  Korean = 'ko',
}

/** Where the media of a note came from. */
export enum AudioFileType {
  /**
   * The texts are not simply the names in lower case: `RealTime` is stored as "real-time", with a
   * hyphen.
   */
  File = 'file',
  Recording = 'recording',
  RealTime = 'real-time',
  Link = 'link',
}

/**
 * Shares the texts "RECORDING" and "PAUSED" with `RunningStatus`, but ends in "STOPPED" where that
 * one has "CLOSED". TypeScript keeps the two enums apart even where their texts agree.
 */
export enum RecordingStatus {
  Recording = 'RECORDING',
  Paused = 'PAUSED',
  Stopped = 'STOPPED',
}

export enum RecordingMode {
  Audio = 'AUDIO',
  Video = 'VIDEO',
}

/** The state of a live run. */
export enum RunningStatus {
  /**
   * Stored as "RECORDING", not "RUNNING", so compare with the member and not with a text made from
   * its name.
   */
  Running = 'RECORDING',
  Paused = 'PAUSED',
  Closed = 'CLOSED',
  Error = 'ERROR',
}

/**
 * Each text equals its member's name, but only the text is stored: a member may be renamed if its
 * text stays as it is.
 */
export enum SettingTabType {
  General = 'General',
  RecordingAndSave = 'RecordingAndSave',
  Transcription = 'Transcription',
  Downloads = 'Downloads',
  AiService = 'AiService',
  AiPrompt = 'AiPrompt',
  Dictation = 'Dictation',
  DeviceInfo = 'DeviceInfo',
  Translation = 'Translation',
  Feedback = 'Feedback',
  LinkTranscription = 'LinkTranscription',
  About = 'About',
}

/**
 * A new thread must carry one of these, while a thread read from the server has its type as a
 * plain string, which may be something else.
 */
export enum FeedbackType {
  Advice = 'Advice',
  Issue = 'Issue',
  Demand = 'Demand',
}

export enum SearchStringType {
  CaseSensitive = 'CaseSensitive',
}

/** The layout of the note page. */
export enum TranscriptionDisplayMode {
  TranscriptAndVideo = 'TranscriptAndVideo',
  TranscriptOnly = 'TranscriptOnly',
}

/** What the side panel of a note shows. */
export enum TranscriptionSideType {
  AIChat = 'AIChat',
  Summary = 'Summary',
  Note = 'Note',
}

/** The GPU flavour of the whisper runners on Windows. */
export enum WhisperGPUEngine {
  /**
   * These texts are also the keys of `ByGpuEngine`, so a further flavour needs a path in each such
   * record before the code compiles.
   */
  Vulkan = 'Vulkan',
  CUDA = 'CUDA',
}

/**
 * The capitals belong to the stored text: "vllm" or "llamacpp" would match no member.
 */
export enum AiServiceType {
  Official = 'Official',
  OpenAI = 'OpenAI',
  DeepSeek = 'DeepSeek',
  Anthropic = 'Anthropic',
  Grok = 'Grok',
  Gemini = 'Gemini',
  Copilot = 'Copilot',
  LMStudio = 'LMStudio',
  Ollama = 'Ollama',
  LlamaCpp = 'LlamaCpp',
  VLLM = 'VLLM',
  Custom = 'Custom',
}

/**
 * The text before the first hyphen does not tell the models apart: both "zh-zipformer-onnx" and
 * "zh-en-zipformer-onnx" begin with "zh".
 */
export enum SherpaOnnxModel {
  EnglishZipformer = 'en-zipformer-onnx',
  ChineseZipformer = 'zh-zipformer-onnx',
  ChineseEnglishZipformer = 'zh-en-zipformer-onnx',
  RussianZipformer = 'ru-zipformer-onnx',
  KoreanZipformer = 'ko-zipformer-onnx',
  JapaneseZipformer = 'ja-zipformer-onnx',
}

/** Only `Transcribing` comes with a progress figure worth showing. */
export enum TranscriptionStage {
  Preparing = 'preparing',
  VocalSeparating = 'vocal_separating',
  AudioPreprocessing = 'audio_preprocessing',
  AudioProcessing = 'audio_processing',
  ModelLoading = 'model_loading',
  VadAnalyzing = 'vad_analyzing',
  Transcribing = 'transcribing',
}

/**
 * Size, language and variant are joined in one text, so compare whole values. A test for the
 * beginning "LargeV3" would also catch "LargeV3Turbo", "LargeV3Chinese" and "LargeV3TurboQ5".
 */
export enum WhisperModel {
  Tiny = 'Tiny',
  TinyEnglish = 'TinyEnglish',
  Base = 'Base',
  BaseEnglish = 'BaseEnglish',
  Small = 'Small',
  SmallEnglish = 'SmallEnglish',
  Medium = 'Medium',
  MediumEnglish = 'MediumEnglish',
  LargeV2 = 'LargeV2',
  LargeV3 = 'LargeV3',
  LargeV3Turbo = 'LargeV3Turbo',
  DistilSmallEnglish = 'DistilSmallEnglish',
  DistilMediumEnglish = 'DistilMediumEnglish',
  DistilLargeV2English = 'DistilLargeV2English',
  DistilLargeV3 = 'DistilLargeV3',
  TinyChinese = 'TinyChinese',
  BaseChinese = 'BaseChinese',
  SmallChinese = 'SmallChinese',
  MediumChinese = 'MediumChinese',
  LargeV3Chinese = 'LargeV3Chinese',
  LargeV3TurboChinese = 'LargeV3TurboChinese',
  BelleLargeV3TurboChinese = 'BelleLargeV3TurboChinese',
  LargeV3TurboQ5 = 'LargeV3TurboQ5',
  BelleLargeV3TurboChineseQ5 = 'BelleLargeV3TurboChineseQ5',
}

/**
 * Contains the same codes as `Language` for the eight interface languages, but the compiler does
 * not accept a member of one enum for the other.
 */
export enum WhisperLanguage {
  /**
   * Not a language code, so code that needs a real language has to treat it separately.
   */
  Auto = 'auto',
  English = 'en',
  Chinese = 'zh',
  German = 'de',
  Spanish = 'es',
  Russian = 'ru',
  Korean = 'ko',
  French = 'fr',
  Japanese = 'ja',
  Portuguese = 'pt',
  Turkish = 'tr',
  Polish = 'pl',
  Catalan = 'ca',
  Dutch = 'nl',
  Arabic = 'ar',
  Swedish = 'sv',
  Italian = 'it',
  Indonesian = 'id',
  Hindi = 'hi',
  Finnish = 'fi',
  Vietnamese = 'vi',
  Hebrew = 'he',
  Ukrainian = 'uk',
  Greek = 'el',
  Malay = 'ms',
  Czech = 'cs',
  Romanian = 'ro',
  Danish = 'da',
  Hungarian = 'hu',
  Tamil = 'ta',
  Norwegian = 'no',
  Thai = 'th',
  Urdu = 'ur',
  Croatian = 'hr',
  Bulgarian = 'bg',
  Lithuanian = 'lt',
  Latin = 'la',
  Maori = 'mi',
  Malayalam = 'ml',
  Welsh = 'cy',
  Slovak = 'sk',
  Telugu = 'te',
  Persian = 'fa',
  Latvian = 'lv',
  Bengali = 'bn',
  Serbian = 'sr',
  Azerbaijani = 'az',
  Slovenian = 'sl',
  Kannada = 'kn',
  Estonian = 'et',
  Macedonian = 'mk',
  Breton = 'br',
  Basque = 'eu',
  Icelandic = 'is',
  Armenian = 'hy',
  Nepali = 'ne',
  Mongolian = 'mn',
  Bosnian = 'bs',
  Kazakh = 'kk',
  Albanian = 'sq',
  Swahili = 'sw',
  Galician = 'gl',
  Marathi = 'mr',
  Punjabi = 'pa',
  Sinhala = 'si',
  Khmer = 'km',
  Shona = 'sn',
  Yoruba = 'yo',
  Somali = 'so',
  Afrikaans = 'af',
  Occitan = 'oc',
  Georgian = 'ka',
  /**
   * Has three letters where the other languages have two, so neither a length check nor cutting a
   * code to two letters works here.
   */
  Yue = 'yue',
}
