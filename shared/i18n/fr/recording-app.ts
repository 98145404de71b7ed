/*
 * Carries the French texts for filming a window or screen with its sound, including the case where
 * the desktop itself asks what to film.
 */
import type { Translated } from '../locale-module'

/**
 * `hintAll` and `hintProgram` differ only in the sound promised: everything the computer plays, or
 * just `{{name}}`. The package name in `gstreamerMissing` is typed by the user as it stands, so it
 * must not be translated.
 */
export const recordingApp: Translated<'recordingApp'> = {
  title: 'Enregistrer une application',
  selectApp: 'Choisissez une fenêtre ou un écran',
  selectAppTip:
    'Le film ne montre que ce que vous choisissez ici, avec son son. Les fenêtres réduites peuvent manquer dans la liste.',
  nothingChosen: 'Rien n’a été choisi à filmer. Recommencez, et la question sera reposée.',
  gstreamerMissing: 'Pour filmer sur ce bureau, installez le paquet gstreamer1.0-pipewire, puis recommencez.',
  desktop: {
    choose: 'Choisir sur le bureau…',
    hintAll:
      'Appuyez sur Enregistrer : votre bureau demande alors quelle fenêtre ou quel écran filmer. Le film reçoit tout ce que joue l’ordinateur.',
    hintProgram:
      'Appuyez sur Enregistrer : votre bureau demande alors quelle fenêtre ou quel écran filmer. Le film reçoit uniquement le son de {{name}}.',
  },
  stopFirst: 'Arrêtez l’enregistrement avant de fermer cette fenêtre.',
  recordingCompleted: 'Votre film',
}
