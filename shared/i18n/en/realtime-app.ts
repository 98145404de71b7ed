/**
 * Texts for choosing a source of sound and following its live transcription. It is exported by
 * itself and is not a member of `en`. The group keys differ from what users read: `playing` is
 * headed 'Programs' and `app` is headed 'Windows'. In the same way the status `inProgress` reads
 * 'Recording', while `finishing` covers the time in which the last words are still being written.
 */
export const realtimeApp = {
  title: 'Live transcription',
  selectApp: 'Choose whom to listen to',
  selectAppTip:
    'Only the sound of what you choose here is transcribed. Windows that are minimised may be missing from the list.',
  everything: 'All that the computer plays',
  playingHint: 'A program shows here as soon as it plays something.',
  reselectWindow: 'Choose another',
  group: {
    screen: 'Screens',
    playing: 'Programs',
    app: 'Windows',
  },
  settings: {
    scene: 'Scene',
  },
  status: {
    ready: 'Ready',
    selectSource: 'Choose a source',
    starting: 'Starting',
    inProgress: 'Recording',
    listening: 'Listening',
    paused: 'Paused',
    finishing: 'Writing the last words',
    stopped: 'Stopped',
    finished: 'Finished',
    disconnected: 'Disconnected',
  },
}
