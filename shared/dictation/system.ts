/** How dictation is asked for, and what it answers. */

export type DictationSystemStatus = 'idle' | 'loading' | 'ready' | 'dictating' | 'processing' | 'paused' | 'error'
export type DictationEngineType = 'whisper' | 'sherpa'
export type EngineMemoryMode = 'on_demand' | 'resident'

export interface DictationRuntimeState {
  isDictating: boolean
  isProcessing: boolean
  status: DictationSystemStatus
  /** The last text that was dictated or typed. Absent when there is none. */
  transcribeText?: string
  /** Milliseconds since 1970. */
  timestamp: number
}

export interface DictationSystemConfig {
  engineType: DictationEngineType
  /** The id of the model, whatever the name says. */
  modelLocation: string
  /** Shows the text while it is spoken. */
  realtimeDictation?: boolean
  engineMemoryMode?: EngineMemoryMode
  /** Engine settings as the pages keep them. */
  engineParams?: Record<string, unknown>
}

export interface DictationWindowOptions {
  realtimeDictation?: boolean
  engineType?: DictationEngineType
  model?: string
  engineMemoryMode?: EngineMemoryMode
  engineParams?: Record<string, unknown>
}

/** These count from the next dictation on. */
export interface DictationHabits {
  /** Key by key, or pasted at once. */
  typingMethod: 'direct' | 'clipboard'
  /** The whole dictation is decoded anew once it has ended. */
  completeTranscription: boolean
}

export interface DictationStartResult {
  success: boolean
  /** May be a translation key. */
  error?: string
}

/** The error of a start before dictation has been switched on, or when that has failed. */
export const NOT_INITIALIZED = 'System not initialized'

export interface DictationStopResult extends DictationStartResult {
  text?: string
  /** Of a text that was not typed yet: `inputProcessedText` needs it to find the right window. */
  dictationId?: number
  fallbackToClipboard?: boolean
}

/** Whoever waits longer for an AI service has other things to look at. */
export const REWRITING_MS = 120_000

export interface DictationEngineStatus {
  isLoaded: boolean
  isLoading: boolean
  memoryMode: EngineMemoryMode
  engineType?: DictationEngineType
  /** ISO-8601; absent when it never happened. */
  lastLoadTime?: string
  lastReleaseTime?: string
}

/** What the main window's microphone sends for the dictation of that number. */
export interface DictationSound {
  dictationId: number
  /** 16 kHz mono, in signed 16-bit samples. */
  pcm?: Uint8Array
  /** How loud that is, from 0 to 100. */
  volume?: number
  /** Nothing more comes. */
  isLast?: boolean
  /** The microphone was refused or lost. May be a translation key. */
  error?: string
}
