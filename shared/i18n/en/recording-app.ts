export const recordingApp = {
  title: 'Record an application',
  selectApp: 'Choose a window or a screen',
  selectAppTip:
    'The film shows only what you choose here, with its sound. Windows that are minimised may be missing from the list.',
  stopFirst: 'Stop the recording before you close this window.',
  recordingCompleted: 'Your film',
}
