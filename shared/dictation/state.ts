/** The stages of a dictation, as its window and the home screen show them. */
export enum DictationState {
  INITIALIZING = 'initializing',
  LOADING = 'loading',
  RECORDING = 'recording',
  TRANSCRIBING = 'transcribing',
  AI_PROCESSING = 'ai_processing',
  TYPING = 'typing',
  COMPLETED = 'completed',
  /** The text could not be typed, and is on the clipboard. */
  COPIED = 'copied',
  CLOSING = 'closing',
}
