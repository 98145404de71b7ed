/*
 * Provides the German texts for what goes on behind the pages: the state of connections, database,
 * synchronisation and storage, the labels of logs, shortcuts and tray, and the messages for errors
 * and for quitting. Everything is a fixed string without placeholders, so no value is filled in.
 * Groups repeat keys such as `status`, `connected` and `error` with wording of their own; changing
 * one leaves its namesakes as they are.
 */
import type { Translated } from '../locale-module'

/**
 * Several texts promise a behaviour and have to change along with it. `textNotTyped` says that the
 * text is on the clipboard, which is what `DictationState.COPIED` stands for. `liveSoundLost`
 * tells of a recording shorter than its text, while `liveTextUnwritten` is about text that is not
 * saved yet and can still be rescued by freeing space. In `quitConfirm`, `message` lists the work
 * that resumes at the next start, `unsavedEdits` and `unsavedWords` name what would be lost, and
 * `dictationKey` recommends minimising the window, since the key works only while the application
 * runs.
 */
export const backend: Translated<'backend'> = {
  title: 'Hintergrunddienste',
  connection: {
    status: 'Verbindungsstatus',
    connected: 'Verbunden',
    disconnected: 'Getrennt',
    connecting: 'Verbindung wird hergestellt',
    failed: 'Verbindung fehlgeschlagen',
    timeout: 'Zeitüberschreitung der Verbindung',
    retry: 'Erneut verbinden',
    autoReconnect: 'Automatisch neu verbinden',
  },
  api: {
    title: 'API-Dienste',
    endpoint: 'Endpunkt',
    status: 'Status',
    online: 'Online',
    offline: 'Offline',
    latency: 'Latenz',
    requests: 'Anfragen',
    errors: 'Fehler',
    rateLimit: 'Anfragelimit',
  },
  database: {
    title: 'Datenbank',
    status: 'Datenbankstatus',
    connected: 'Verbunden',
    error: 'Datenbankfehler',
    migrations: 'Migrationen',
    backup: 'Backup',
    restore: 'Wiederherstellen',
    optimize: 'Optimieren',
    size: 'Datenbankgröße',
    tables: 'Tabellen',
  },
  sync: {
    title: 'Datensynchronisierung',
    status: 'Synchronisierungsstatus',
    syncing: 'Wird synchronisiert',
    completed: 'Synchronisierung abgeschlossen',
    failed: 'Synchronisierung fehlgeschlagen',
    lastSync: 'Letzte Synchronisierung',
    autoSync: 'Automatisch synchronisieren',
    syncNow: 'Jetzt synchronisieren',
    conflicts: 'Konflikte',
  },
  storage: {
    title: 'Speicher',
    local: 'Lokaler Speicher',
    cloud: 'Cloud-Speicher',
    usage: 'Speichernutzung',
    available: 'Verfügbar',
    quota: 'Kontingent',
    cleanup: 'Bereinigung',
    cache: 'Cache',
  },
  shortcuts: {
    dictate: 'Diktieren',
    cancel: 'Diktat verwerfen',
  },
  errors: {
    networkError: 'Ein Netzwerkfehler ist aufgetreten',
    serverError: 'Ein Serverfehler ist aufgetreten',
    timeoutError: 'Zeitüberschreitung der Anfrage',
    authError: 'Authentifizierungsfehler',
    permissionError: 'Zugriff verweigert',
    dataError: 'Beschädigte Daten erkannt',
    syncError: 'Die Synchronisierung ist fehlgeschlagen',
    textNotTyped: 'Der Text konnte nicht getippt werden. Er liegt in der Zwischenablage.',
    liveSessionLost:
      'Das Fenster ist abgestürzt, und damit ist die Live-Transkription beendet. Was bis dahin zu hören war, bleibt als Notiz erhalten.',
    liveSoundLost:
      'Der Datenträger nahm keinen Ton mehr auf. Die Aufnahme ist kürzer als der Text, in dem alles Gesagte steht.',
    liveTextUnwritten:
      'Der Datenträger ist voll, und dieser Text ist noch nicht gespeichert. Geben Sie Speicherplatz frei, bevor Sie beenden.',
  },
  logs: {
    title: 'Systemprotokolle',
    level: 'Protokollstufe',
    debug: 'Debug',
    info: 'Info',
    warning: 'Warnung',
    error: 'Fehler',
    timestamp: 'Zeitstempel',
    message: 'Meldung',
    clear: 'Protokolle leeren',
    export: 'Protokolle exportieren',
  },
  quitConfirm: {
    title: 'Möchten Sie die App wirklich beenden?',
    message:
      'Die laufende Aufgabe wird gestoppt und die App geschlossen. Dateien, Links, überwachte Ordner und Modell-Downloads gehen beim nächsten Start weiter.',
    unsavedEdits:
      'Ihre letzten Änderungen oder eine KI-Antwort konnten nicht gespeichert werden und gehen verloren, wenn Sie jetzt beenden.',
    unsavedWords:
      'Ein Teil des Gesagten konnte noch nicht gespeichert werden und geht verloren, wenn Sie jetzt beenden.',
    dictationKey:
      'Das Diktat ist eingeschaltet, aber seine Taste wirkt nur, solange Quillmere läuft. Damit sie weiter wirkt, minimieren Sie stattdessen das Fenster.',
  },
  capture: {
    entireScreen: 'Ganzer Bildschirm',
  },
  tray: {
    title: 'Quillmere',
    open: 'Öffnen',
    quit: 'Beenden',
  },
}
