/*
 * Provides the German texts for a window that could not start, with actions to copy diagnostics,
 * open the logs, get help or reload.
 */
import type { Translated } from '../locale-module'

/**
 * The windows entries begin with a capitalised article so that they can open the headline: with
 * caption as {{title}} it reads "Das Untertitelfenster konnte nicht gestartet werden". copy, logs
 * and report share the keys label, working, done and failed.
 */
export const startupError: Translated<'startupError'> = {
  windows: {
    caption: 'Das Untertitelfenster',
    dictation: 'Das Diktatfenster',
    global: 'Das Fenster der Live-Transkription',
  },
  headline: '{{title}} konnte nicht gestartet werden',
  hint: 'Starten Sie die Anwendung neu und versuchen Sie es noch einmal. Wenn der Fehler bleibt, sehen Sie ins Protokoll.',
  copy: {
    label: 'Diagnose kopieren',
    working: 'Wird kopiert...',
    done: 'Die Diagnose wurde in die Zwischenablage kopiert.',
    failed: 'Das Kopieren ist fehlgeschlagen. Bitte kopieren Sie den Fehler von Hand.',
  },
  logs: {
    label: 'Protokollordner öffnen',
    working: 'Wird geöffnet...',
    done: 'Der Protokollordner wurde geöffnet.',
    failed: 'Der Protokollordner konnte nicht geöffnet werden.',
  },
  report: {
    label: 'Feedback und Hilfe',
    working: 'Wird geöffnet...',
    done: 'Die Hilfeseite wurde geöffnet.',
    failed: 'Die Hilfeseite konnte nicht geöffnet werden.',
  },
  reload: 'Fenster neu laden',
}
