/**
 * English texts for actions that are refused, delayed or replaced by a fallback. Several entries
 * describe neighbouring cases and differ in the way out: a waiting item cannot be deleted for now,
 * while a running one can be once it is stopped by hand. A model held by dictation is freed by
 * switching dictation off, whereas one in use needs a wait. The names inside double braces are
 * placeholders and have to stay unchanged. The unit after {{backlog}} belongs to the text, so a
 * value of 12 reads "backlog 12s" and must be a bare number of seconds.
 */
export const warning = {
  deleteWaitingTask: 'The item being deleted is in the queue list and cannot be deleted at the moment',
  deleteRunningTask: 'The item to be deleted is being transcribed. Please stop it manually before deleting it.',
  fileOrFolderNotExist: 'File or folder does not exist',
  noTranscriptionHistory: 'No transcription history found. Please transcribe the file first.',
  manualCloseBeforeExit: 'Please manually stop the current task before performing this operation',
  downloadModelFirst: 'Please download a model in the settings first',
  languageDetectFallbackModel: 'Language detection automatically switched to {{model}}',
  featureInProgress: 'The current feature is in development, so stay tuned',
  inLoading: 'Please wait patiently, data loading...',
  loginAndTry: 'You are not logged in yet, please log in first and try again',
  reachedUsageLimit: 'This feature has reached its usage limit',
  taskInRunning: 'The task is running, please wait until it is completed before trying again',
  realtimeOverloaded:
    'Current device is overloaded (backlog {{backlog}}s). Realtime transcription may be delayed and some audio may be dropped.',
  adviceToSwitchGPU: 'The current model is recommended to use a GPU or switch to a smaller model',
  adviceNoGPU: 'No GPU detected, transcription may fall back to CPU (performance may be affected)',
  appNotFound: 'No application found, please ensure the application exists and is not in full screen mode',
  microphoneDeviceDisconnectedFallback: 'Current microphone is unavailable. Switched back to the default microphone.',
  microphoneDeviceDisconnectedDisabled: 'Current microphone is unavailable. Please choose another microphone.',
  modelFolderMissing: 'The model folder is not there. Connect its disk, or choose another folder in the settings.',
  modelHeldByDictation:
    'Dictation keeps this model ready. Switch dictation off, or choose another model for it, and try again.',
  modelInUse: 'This model is in use. Please try again when its transcription or download has finished.',
  modelPathInUse:
    'Cannot modify model path as models are currently in use. Please wait for dictation, file transcription, and app transcription to complete before trying again.',
  modelPathInvalid:
    'Model path must use only English letters, numbers, colon/slash characters, or "-" without spaces or other special characters.',
  modelPathNested: 'Choose a folder outside the current model folder.',
}
