/*
 * Provides the German texts for filming a window or screen, including the case where the desktop
 * itself asks for the source.
 */
import type { Translated } from '../locale-module'

/**
 * hintAll and hintProgram differ in the sound they promise: everything the computer plays, or just
 * that of the program put in for {{name}}. The package name gstreamer1.0-pipewire is something the
 * user types, so it stays literal.
 */
export const recordingApp: Translated<'recordingApp'> = {
  title: 'Anwendung aufnehmen',
  selectApp: 'Fenster oder Bildschirm wählen',
  selectAppTip:
    'Der Film zeigt nur, was Sie hier wählen, mit seinem Ton. Minimierte Fenster fehlen vielleicht in der Liste.',
  nothingChosen: 'Es wurde nichts zum Filmen ausgewählt. Starten Sie noch einmal, dann werden Sie wieder gefragt.',
  gstreamerMissing:
    'Um auf diesem Desktop zu filmen, installieren Sie das Paket gstreamer1.0-pipewire und starten noch einmal.',
  desktop: {
    choose: 'Auf dem Desktop auswählen …',
    hintAll:
      'Drücken Sie „Aufnehmen“: Der Desktop fragt dann, welches Fenster oder welcher Bildschirm gefilmt wird. Der Film bekommt alles, was der Computer abspielt.',
    hintProgram:
      'Drücken Sie „Aufnehmen“: Der Desktop fragt dann, welches Fenster oder welcher Bildschirm gefilmt wird. Der Film bekommt nur den Ton von {{name}}.',
  },
  stopFirst: 'Stoppen Sie die Aufnahme, bevor Sie dieses Fenster schließen.',
  recordingCompleted: 'Ihr Film',
}
