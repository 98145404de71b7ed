/*
 * Supplies the German wording for the application's menus, the tray menu and the messages that
 * refuse an action while work is running. It is a plain constant with no logic: the nested keys
 * are the lookup path, and the Translated<'menu'> annotation has the compiler check the object
 * against that type. Groups from file to developer carry a label that names the menu itself,
 * followed by its entries; tray and conflict have no label.
 */
import type { Translated } from '../locale-module'

/**
 * Keys are identifiers and stay in English; just the values are German. "Einstellungen" stands
 * under view.settings, app.preferences and tray.settings, so a change of term has to be made in
 * the three places together. The devtools entries say "ein- oder ausblenden" because one fixed
 * text has to fit both states of a toggle. The conflict texts are full sentences in the formal
 * "Sie" form and name what the user must do first, for example stop the recording before starting
 * a new one.
 */
export const menu: Translated<'menu'> = {
  file: {
    label: 'Datei',
    openFile: 'Datei öffnen',
    importMedia: 'Medien importieren',
    recentFiles: 'Zuletzt verwendete Dateien',
    noRecentFiles: 'Keine zuletzt verwendeten Dateien',
    exportTranscription: 'Transkription exportieren',
    exit: 'Beenden',
  },
  edit: {
    label: 'Bearbeiten',
    undo: 'Rückgängig',
    redo: 'Wiederholen',
    cut: 'Ausschneiden',
    copy: 'Kopieren',
    paste: 'Einfügen',
    selectAll: 'Alles auswählen',
  },
  view: {
    label: 'Ansicht',
    home: 'Start',
    mediaLibrary: 'Mediathek',
    aiChat: 'KI-Assistent',
    settings: 'Einstellungen',
    toggleTheme: 'Design wechseln',
  },
  transcription: {
    label: 'Transkription',
    recordAudio: 'Audio aufnehmen',
    recordApp: 'App aufnehmen',
    realtimeTranscription: 'Mikrofon in Echtzeit transkribieren',
    realtimeAppTranscription: 'App in Echtzeit transkribieren',
    voiceDictation: 'Sprachdiktat',
    globalTranscription: 'Globale Transkription',
  },
  ai: {
    label: 'KI',
    newChat: 'Neuer Chat',
    serviceSettings: 'Einstellungen der KI-Dienste',
    modelManagement: 'Modellverwaltung',
    chatHistory: 'Chatverlauf',
  },
  window: {
    label: 'Fenster',
    minimize: 'Minimieren',
    zoom: 'Zoomen',
    fullScreen: 'Vollbild einschalten',
  },
  help: {
    label: 'Hilfe',
    about: 'Über Quillmere',
    documentation: 'Dokumentation',
    feedback: 'Feedback senden',
  },
  app: {
    label: 'Quillmere',
    preferences: 'Einstellungen',
  },
  developer: {
    label: 'Entwickler',
    toggleDevtools: 'Entwicklertools ein- oder ausblenden',
    toggleCaptionWindowDevtools: 'Konsole des Untertitelfensters ein- oder ausblenden',
    toggleGlobalRealtimeWindowDevtools: 'Konsole des globalen Echtzeitfensters ein- oder ausblenden',
    toggleDictationWindowDevtools: 'Konsole des Diktatfensters ein- oder ausblenden',
  },
  tray: {
    fileTranscription: 'Dateitranskription',
    status: 'Status',
    stopTask: 'Aktuelle Aufgabe stoppen',
    settings: 'Einstellungen',
    disabledReasons: {
      permission: 'Berechtigung erforderlich',
      model: 'Modell herunterladen',
      busy: 'Aufgabe läuft',
    },
    statusLabels: {
      idle: 'Bereit',
      recording: 'Aufnahme',
      realtime: 'Echtzeit',
      global: 'Global',
      dictation: 'Diktat',
    },
  },
  conflict: {
    navigationBlocked:
      'Beenden oder pausieren Sie die laufende Aufnahme oder Transkription, bevor Sie die Ansicht wechseln.',
    transcriptionBlocked: 'Stoppen Sie die laufende Aufnahme oder Transkription, bevor Sie eine neue starten.',
    filesBlocked: 'Warten Sie, bis die laufenden Aufgaben fertig sind, bevor Sie mit Dateien arbeiten.',
    exitBlocked: 'Stoppen Sie laufende Aufgaben vor dem Beenden, damit keine Daten verloren gehen.',
  },
}
