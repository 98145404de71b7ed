/*
 * Supplies the German wording of a developer panel as one constant object, with no logic and no
 * state. The branches tests, permissions, runtime and captureEngine carry the same keys as the
 * four tab labels, so a tab's texts are found under the tab's own name. Inside tests, the wording
 * is split again into groups, suites and single entries, the latter two keyed by snake_case ids
 * that are identifiers and must not be translated. Some strings hold a placeholder in single
 * braces, which has to be filled in before the text is shown. The type import vanishes at compile
 * time, leaving just the object.
 */
import type { Translated } from '../locale-module'

/**
 * Placeholder names such as {seconds}, {tests}, {pid} and {name} must stay exactly as spelled, in
 * single braces; other German texts, such as download, use double ones. With seconds at 3,
 * secondsLeft reads "3 s...". The value of helperRunning starts in lower case so that it can
 * follow a colon, as in "Braucht: das Hilfsprogramm". Entry ids begin with cli, dictation,
 * realtime or watch, matching keys in groups. State names like in_use and labels like
 * EnergyVadTwoLine stay untranslated because they are technical names. The capturePath texts
 * promise a fallback for auto (engine where it can run, otherwise the window), so they must change
 * along with that behaviour.
 */
export const devTools: Translated<'devTools'> = {
  open: 'Entwicklertools (Entwicklungsmodus)',
  title: 'Entwicklertools',
  description: 'Selbsttests, Berechtigungen und Schalter für Entwickler.',
  hint: 'Tests mit Countdown warten so viele Sekunden, bevor sie laufen. Ausführliche Protokolle stehen in der Entwicklerkonsole.',
  run: 'Ausführen',
  copy: 'Kopieren',
  copied: 'Kopiert',
  tabs: {
    tests: 'Tests',
    permissions: 'Berechtigungen',
    runtime: 'Laufzeit',
    captureEngine: 'Aufnahme-Engine',
  },
  tests: {
    results: 'Ergebnisse',
    secondsLeft: '{seconds} s...',
    passed: 'Bestanden',
    failed: 'Gescheitert',
    mustPassFirst: 'Muss vorher bestehen: {tests}',
    prerequisites: 'Braucht: {prerequisites}',
    helperRunning: 'das Hilfsprogramm',
    runSuite: 'Alle ausführen',
    suiteRunning: 'Läuft...',
    suiteDone: 'Alle ausgeführt',
    groups: {
      cli: 'Hilfsprogramm',
      dictation: 'Diktat',
      realtime: 'Fenster',
      watch: 'Ordner',
      suites: 'Reihen',
    },
    suites: {
      cli_basic: {
        name: 'Grundlagen des Hilfsprogramms',
        description: 'Prüft die Grundfunktionen des Hilfsprogramms',
      },
      dictation_basic: { name: 'Grundlagen des Diktats', description: 'Prüft die Grundfunktionen des Diktats' },
    },
    entries: {
      cli_http_client: { label: 'HTTP-Client', description: 'Prüft, ob das Hilfsprogramm erreichbar ist' },
      cli_cursor_is_present: { label: 'Textcursor', description: 'Prüft, ob der Cursor in einem Eingabefeld steht' },
      cli_cursor_position: { label: 'Cursorposition', description: 'Liest, wo der Cursor steht' },
      cli_focused_window: { label: 'Fenster mit Fokus', description: 'Liest, welches Fenster den Fokus hat' },
      cli_keyboard_input: {
        label: 'Tastatureingabe',
        description: 'Fügt einen Testtext in das Fenster mit dem Fokus ein',
      },
      cli_dictation_start: {
        label: 'Befehle beim Diktatbeginn',
        description: 'Fragt Eingabefeld, Fenster und Cursorposition in einem Zug ab',
      },
      dictation_permission_check: {
        label: 'Berechtigungen',
        description: 'Prüft die Berechtigungen, die Hilfsprogramm und Diktat brauchen',
      },
      dictation_warmup_state: {
        label: 'Vorladen',
        description: 'Zeigt, ob eine Engine vorgeladen ist (idle, warming, ready, in_use oder error)',
      },
      dictation_system_state: { label: 'Zustand des Diktats', description: 'Liest den Zustand des Diktatsystems' },
      dictation_start: { label: 'Diktat einschalten', description: 'Macht das Diktat bereit, ohne eines zu beginnen' },
      dictation_show_window: {
        label: 'Diktatfenster zeigen',
        description: 'Zeigt das Fenster am Textcursor, ohne Engine',
      },
      dictation_open_devtools: {
        label: 'Konsole des Diktatfensters öffnen',
        description: 'Öffnet seine Entwicklertools; zeigen Sie das Fenster zuerst',
      },
      dictation_close_window: {
        label: 'Diktatfenster schließen',
        description: 'Blendet es aus, wie nach einem Diktat',
      },
      dictation_stop: { label: 'Diktat ausschalten', description: 'Räumt auf und schaltet das Diktat aus' },
      dictation_exec_start: {
        label: 'Beginn eines Diktats',
        description: 'Liest alles, wonach ein Diktat zu Beginn fragt',
      },
      dictation_send_text: {
        label: 'Testtext tippen',
        description: 'Tippt in das Fenster mit dem Fokus, Taste für Taste wie ein Diktat',
      },
      realtime_open_global_window: {
        label: 'Globales Echtzeitfenster öffnen',
        description: 'Öffnet das schwebende Fenster ohne Sitzung',
      },
      watch_service_state: {
        label: 'Zustand der Überwachung',
        description: 'Zählt die überwachten Ordner und die laufenden Transkriptionen',
      },
    },
  },
  reset: {
    welcome: 'Zeigt Begrüßung und Neuigkeiten beim nächsten Start noch einmal.',
    all: 'Alles zurücksetzen',
  },
  permissions: {
    title: 'Berechtigungen',
    description: 'Die Systemberechtigungen für Links, Aufnahmen und Diktat.',
    browser: 'Browser',
    checkAgain: 'Erneut prüfen',
    openSettings: 'Systemeinstellungen öffnen',
    status: {
      granted: 'Erteilt',
      denied: 'Nicht erteilt',
      unknown: 'Unbekannt',
      notApplicable: 'Nicht nötig',
    },
    cards: {
      browserSession: {
        title: 'Browser-Sitzung',
        description: 'Ob das System Quillmere die Sitzungsdaten eines Browsers lesen lässt.',
      },
      microphone: { title: 'Mikrofon', description: 'Für Aufnahmen und Echtzeit-Transkription.' },
      screenRecording: {
        title: 'Bildschirmaufnahme',
        description: 'Für Bildschirmaufnahmen und den Ton des Systems.',
      },
      accessibility: { title: 'Bedienungshilfen', description: 'Für das Diktat und die Steuerung anderer Fenster.' },
    },
  },
  runtime: {
    title: 'Schalter zur Laufzeit',
    description: 'Sie gelten bis zum Ende dieses Programmlaufs.',
    sessionOnly: 'Nur diese Sitzung',
    sqlLogs: { title: 'Protokoll der SQL-Abfragen', description: 'Schreibt jede Datenbankabfrage in die Konsole.' },
    mainWindowDevTools: {
      title: 'Entwicklertools des Hauptfensters',
      description: 'Öffnet oder schließt die Entwicklertools des Hauptfensters.',
    },
    asrMode: {
      title: 'Erkennung in Echtzeit',
      description:
        'Ersetzt das Verfahren für Sitzungen, die von nun an beginnen. Nehmen Sie lieber die Einstellungen zum Satzende: Dieser Schalter entfällt vielleicht.',
      options: {
        standard: {
          label: 'Wie eingestellt (SileroVadTwoLine)',
          description: 'Spracherkennung mit Silero, mit Vorschau und endgültiger Zeile',
        },
        fixedWindow: { label: 'FixedWindow', description: 'Feste Zeitabschnitte, stabil bei Lärm' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: 'Spracherkennung nach Lautstärke, mit Vorschau und endgültiger Zeile',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Spracherkennung mit Silero, mit Vorschau und endgültiger Zeile',
        },
      },
    },
    vadPerSegment: {
      title: 'Sprachaktivität je Segment',
      description:
        'Nur für Dateien. Nehmen Sie lieber die Einstellungen zum Satzende: Dieser Schalter entfällt vielleicht.',
    },
    capturePath: {
      title: 'Weg der Tonaufnahme',
      description: 'Wer den Ton aufnimmt. Gilt ab der nächsten Echtzeit-Transkription oder Aufnahme.',
      options: {
        auto: {
          label: 'Automatisch',
          description:
            'Die Aufnahme-Engine, wo das System sie ausführen kann, sonst das Fenster. Das ist der Standard.',
        },
        webview: { label: 'Fenster erzwingen', description: 'Das Fenster nimmt immer auf' },
        captureEngine: {
          label: 'Aufnahme-Engine erzwingen',
          description: 'Die Aufnahme-Engine nimmt immer auf; nur zur Fehlersuche',
        },
      },
    },
  },
  captureEngine: {
    serve: 'Dienstprozess',
    serveDescription: 'Der dauerhafte Prozess der Aufnahme-Engine (JSON-RPC über stdin und stdout).',
    runningWithPid: 'Läuft (PID: {pid})',
    stopped: 'Gestoppt',
    start: 'Starten',
    stop: 'Stoppen',
    refresh: 'Aktualisieren',
    localChecks: 'Lokale Prüfungen',
    serveCommands: 'Befehle des Dienstes',
    startFirst: 'Starten Sie zuerst den Dienstprozess',
    commands: {
      ping: 'Lebenszeichen',
      capabilities: 'Was die Plattform aufnehmen kann',
      permissions: 'Stand der Berechtigungen für Bildschirmaufnahme und Mikrofon',
      sources: 'Bildschirme und Anwendungen, die sich aufnehmen lassen',
      microphones: 'Mikrofone',
      capability: {
        label: 'Fähigkeiten prüfen',
        description: 'Prüft Systemversion, Programmdatei und Berechtigung zur Bildschirmaufnahme',
      },
      fallback: {
        label: 'Aufnahmeweg',
        description: 'Wer jetzt den Ton aufnehmen würde, samt erzwungener Einstellung',
      },
    },
    totals: 'Quellen nach Art',
    appPicture: 'Bild einer Anwendung',
    screenPicture: 'Bild eines Bildschirms',
    preview: 'Vorschau',
    logoOf: 'Logo von {name}',
    previewOf: 'Vorschau von {name}',
    thumbnailOf: 'Miniatur von {name}',
    previewFailed: 'Die Vorschau ist gescheitert',
    previewMalformed: 'Die Vorschau hat die falsche Form',
  },
}
