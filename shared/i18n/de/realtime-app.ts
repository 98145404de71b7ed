/*
 * Holds the German texts for transcribing an application's sound live: choosing the source, then
 * following the session's status from ready to finished.
 */
import type { Translated } from '../locale-module'

/**
 * In group the key and the wording diverge: playing is shown as "Programme" and app as "Fenster".
 * Go by the key when wiring up a list.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: 'Echtzeit-Transkription',
  selectApp: 'Wem soll zugehört werden?',
  selectAppTip:
    'Nur der Ton dessen, was Sie hier wählen, wird transkribiert. Minimierte Fenster fehlen vielleicht in der Liste.',
  everything: 'Alles, was der Computer abspielt',
  playingHint: 'Ein Programm erscheint hier, sobald es etwas abspielt.',
  reselectWindow: 'Andere Quelle',
  group: {
    screen: 'Bildschirme',
    playing: 'Programme',
    app: 'Fenster',
  },
  settings: {
    scene: 'Szene',
  },
  status: {
    ready: 'Bereit',
    selectSource: 'Quelle wählen',
    starting: 'Startet',
    inProgress: 'Nimmt auf',
    listening: 'Hört zu',
    paused: 'Pausiert',
    finishing: 'Schreibt die letzten Worte',
    stopped: 'Gestoppt',
    finished: 'Beendet',
    disconnected: 'Getrennt',
  },
}
