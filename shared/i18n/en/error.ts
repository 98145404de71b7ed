/**
 * Holds the English messages for failed operations, most as plain strings, with `fileNotExist` as
 * an object of `title` and `desc`. Interrupted captures are told apart by source (application,
 * global, microphone) and by cause: keys with `BySystem` are for a detected lock screen or sleep,
 * the others list several possible causes. Not every body has a title of its own:
 * `filmInterruptedBody`, `captureInterruptedLikelySystemKillBody` and
 * `globalCaptureInterruptedBySystemBody` have none, so a title cannot be derived from the name of
 * the body. Several bodies promise that the sound received so far was saved, which holds only
 * while the stopping code does save it.
 */
export const error = {
  pleaseTryAgain: 'There is a problem with the current operation, please try again',
  memoryFull: 'There is not enough memory for this model. Choose a smaller one, or close other programs.',
  diskFull: 'The disk is full. Free some space and try again.',
  libraryHeld: 'Quillmere cannot write to its library at the moment, and keeps trying.',
  diskMissing: 'The drive with the chosen folder is not connected',
  pathNotAllowed: 'Quillmere has no access to this file or folder. Please choose it again.',
  somethingWentWrong: 'Something went wrong, please try again later.',
  somethingFailed: 'Something went wrong. You can report the problem or restart the application',
  startRecordingFailed: 'Recording failed, please refresh the app list and try again',
  displayAudioTrackMissing:
    'No system audio was detected for the selected window. Make sure the shared window is playing audio and try again.',
  failToChangeLanguage: 'Failed to change language',
  translateFailed: 'Translate failed, please try again or change to other services',
  noSoundInFile: 'No sound could be read from {{name}}',
  convertFfmpegFailed: 'There are some issues with converting audio formats',
  stopWhisperStreamFailed: 'Some unknown problems occurred while stopping real-time transcription, please try again',
  pauseFailed: 'Failed to pause real-time',
  continueFailed: 'Failed to continue real-time',
  transcribeFailed: 'Transcribe failed, please try again later',
  taskAlreadyRunning: 'Task is already running, please wait for it to finish.',
  fileNotExist: {
    title: 'File not exist',
    desc: 'Please check your media file',
  },
  alreadyInQueue:
    'The current task is in the waiting list, please wait for the running task to complete before running a new task',
  downloadFailed: 'Download failed, please try again later',
  offline: 'The network has been disconnected',
  recordSaveFailed: 'Failed to save the record file',
  checkUpdateFailed:
    'Check the update failed, if retry can not solve the problem, please go to the official website to download the latest installation package',
  accessAIFailed: 'There was some problem accessing AI, please try again later',
  accessAiServiceFailed: 'Failed to access AI service, please check the service status',
  accessAiServiceModelFailed: 'Failed to load the current model, please confirm that the current model is loaded',
  listModelFailed: 'Failed to get the model list, please check the baseUrl',
  getListDataFailed: 'Failed to get the list data, please try again later',
  loadModelFailed: 'Failed to load the model, please check the model file and try again',
  invalidModel: 'This speech model is missing or damaged. Download it again in the settings.',
  languageDetectionFailed: 'Language detection failed, please try again',
  captureInterruptedTitle: 'App capture interrupted',
  captureInterruptedBody:
    'The capture source for real-time app transcription was interrupted. Common causes include lock screen, sleep, screen saver, closing or switching the shared window, or screen recording permission changes. Please reselect the window and start again.',
  filmInterruptedBody:
    'The recording was interrupted. Common causes are a closed window, a locked screen and sleep. What was recorded until then is saved.',
  captureInterruptedLikelySystemKillBody:
    'System audio capture was interrupted by the system. The session has been stopped and the audio received so far was saved. On macOS, low available disk space can terminate the ScreenCaptureKit audio stream; check whether free space is below 25GB, free up space, then start again.',
  captureInterruptedBySystemTitle: 'System state change interrupted capture',
  captureInterruptedBySystemBody:
    'A lock-screen or sleep event was detected during this session, so the app capture track was interrupted. Please unlock or resume the system, then reselect the window and start again.',
  globalCaptureInterruptedTitle: 'Global realtime transcription stopped',
  globalCaptureInterruptedBody:
    'System audio capture for global realtime transcription was interrupted. The session has been stopped and the audio received so far was saved. Check screen recording permission, system audio output, and the shared display state before starting again.',
  globalCaptureInterruptedBySystemBody:
    'A lock-screen or sleep event was detected during this session, so system audio capture for global realtime transcription was interrupted. Please unlock or resume the system, then start again.',
  microphoneInterruptedTitle: 'Microphone capture interrupted',
  microphoneInterruptedBody:
    'Microphone capture was interrupted. Common causes include lock screen, sleep, microphone disconnection, or microphone permission changes. Please check the input device and start again.',
  microphoneInterruptedBySystemTitle: 'System state change interrupted microphone capture',
  microphoneInterruptedBySystemBody:
    'A lock-screen or sleep event was detected during this session, so microphone capture was interrupted. Please unlock or resume the system, verify the input device, and start again.',
  copyFailed: 'The text could not be copied',
}
