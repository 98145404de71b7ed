/**
 * Texts for filming a window or a screen, exported by itself and not a member of `en`. Where the
 * desktop does the asking, the hint depends on the sound: `hintAll` for everything that the
 * computer plays, `hintProgram` for a single program, whose name fills `{{name}}`. The package
 * name in `gstreamerMissing` is what the user has to install, so it stays untranslated.
 */
export const recordingApp = {
  title: 'Record an application',
  selectApp: 'Choose a window or a screen',
  selectAppTip:
    'The film shows only what you choose here, with its sound. Windows that are minimised may be missing from the list.',
  nothingChosen: 'Nothing was chosen to film. Start again, and you are asked once more.',
  gstreamerMissing: 'To film on this desktop, install the package gstreamer1.0-pipewire, and start again.',
  desktop: {
    choose: 'Choose on the desktop…',
    hintAll:
      'Press Record, and your desktop asks which window or screen to film. The film gets all that the computer plays.',
    hintProgram:
      'Press Record, and your desktop asks which window or screen to film. The film gets the sound of {{name}} and no other.',
  },
  stopFirst: 'Stop the recording before you close this window.',
  recordingCompleted: 'Your film',
}
