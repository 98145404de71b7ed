/**
 * Holds the English texts of short notices, mostly grouped by kind, with `virtualMicrophone` as a
 * plain string beside the groups. A module that imports it under this name hides the browser's
 * global `alert` function there.
 */
export const alert = {
  confirm: {
    discard: 'Discard',
  },
  error: {
    networkError: 'The network could not be reached',
  },
  info: {
    loading: 'Loading...',
    uploading: 'Uploading...',
  },
  stop: {
    title: 'Still transcribing',
    body: 'Stop the transcription before you close this window.',
  },
  virtualMicrophone: 'This looks like a virtual microphone. It may not pick up your voice.',
  warning: {
    title: 'Warning',
    unsavedChanges: 'You have unsaved changes. Discard them?',
  },
}
