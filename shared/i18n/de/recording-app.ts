import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: 'Anwendung aufnehmen',
  selectApp: 'Fenster oder Bildschirm wählen',
  selectAppTip:
    'Der Film zeigt nur, was Sie hier wählen, mit seinem Ton. Minimierte Fenster fehlen vielleicht in der Liste.',
  stopFirst: 'Stoppen Sie die Aufnahme, bevor Sie dieses Fenster schließen.',
  recordingCompleted: 'Ihr Film',
}
