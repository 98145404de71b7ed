/*
 * Provides the German wording for dictation in two constants: a large one for setup, status,
 * errors, history, shortcut choice and the dictation window, and a small one for the realtime
 * option and two status hints. Neither contains logic or placeholders, so a string can be shown
 * exactly as it stands. Several texts describe one situation from different sides: a status line
 * has a longer hint beside it, and a refused desktop permission is explained once before switching
 * on and again as an error. Such related texts need to be edited together, or the user gets two
 * differing instructions.
 */
import type { Translated } from '../locale-module'

/**
 * The quoted labels „Fernzugriff zulassen“ and „Freigeben“ stand for what the user sees in the
 * desktop's own dialog; they occur in desktop.questions, desktop.settingsQuestion and
 * errors.typingRefused, and must agree in all three. The prompt in aiProcessing uses the informal
 * "bearbeite" because it addresses the AI, whereas the other texts address the user as "Sie"; its
 * closing colon expects the dictated text to follow. In triggerTypes, a Windows variant names a
 * different physical key, not another translation: fnKey is "Fn-Taste", but fnKeyWindows is "Strg
 * (rechts)". The two conflict texts invalidConfig and typingKey cover opposite mistakes: modifiers
 * without a key, and a typing key without a modifier.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: 'Mit wenigen Schritten diktieren',
    text1: 'Sprechen statt tippen: überall, jederzeit und mit freien Händen.',
    text2: 'Mit einem KI-Assistenten wird daraus Ihr eigener Arbeitsablauf.',
    text3: 'Mit eigenen Tastenkürzeln sofort zur Stelle',
  },
  actions: {
    enableDictationTitle: 'Diktat einschalten',
    shortcutKeyTitle: 'Tastenkürzel',
    modifyShortcutKey: 'Tastenkürzel ändern',
    dictationInputPlaceholder: 'Zum Ausprobieren hierher klicken und diktieren',
    defaultMicrophone: 'Standardmikrofon',
    openSettings: 'Einstellungen öffnen',
  },
  quickStart: {
    testHint: 'Klicken Sie in dieses Feld, um das Diktat auszuprobieren',
  },
  status: {
    disabled: 'Diktat aus',
    starting: 'Wird gestartet...',
    recording: 'Nimmt auf',
    readyWithPending: 'Bereit (Einstellungen geändert)',
    ready: 'Bereit',
    error: 'Fehler',
    idle: 'Ruht',
    noModel: 'Kein Modell zum Diktieren',
    noModelHint: 'Bitte laden Sie zuerst ein Modell herunter, um zu diktieren',
    shortcutDisabled: 'Das Tastenkürzel zum Diktieren ist aus',
    shortcutDisabledHint: 'Schalten Sie das Tastenkürzel ein, um zu diktieren',
    accessibilityRequired: 'Zum Diktieren ist die Berechtigung „Bedienungshilfen“ nötig',
    accessibilityRequiredHint:
      'Bitte erlauben Sie in den Systemeinstellungen die Bedienungshilfen, damit das Diktat in andere Programme tippen kann',
  },
  desktop: {
    questions:
      'Beim Einschalten fragt Ihr Desktop zweimal: nach den Tasten, und ob Quillmere schreiben darf. Aktivieren Sie dort „Fernzugriff zulassen“ und drücken Sie „Freigeben“.',
    keys: 'Ihr Desktop überlässt dem Diktat diese Tasten. Ändern lassen sie sich in seinen Einstellungen, unter Anwendungen, Quillmere.',
    settingsQuestion:
      'Beim Einschalten fügt Quillmere den Einstellungen Ihres Desktops ein Tastenkürzel hinzu, bis Sie wieder ausschalten. Dann fragt der Desktop, ob Quillmere schreiben darf: Aktivieren Sie dort „Fernzugriff zulassen“ und drücken Sie „Freigeben“.',
    settingsKeys:
      'Dieses Tastenkürzel steht in den Einstellungen Ihres Desktops, unter Tastatur. Dort lässt es sich ändern.',
    xwaylandOnly: 'Auf diesem Desktop kann Quillmere nur in Programme schreiben, die über XWayland laufen.',
  },
  aiProcessing: {
    processTextPrompt: 'Bitte bearbeite den folgenden Text:',
  },
  errors: {
    keysRefused:
      'Ihr Desktop hat dem Diktat keine Tasten überlassen. Schalten Sie es noch einmal ein und bestätigen Sie sie.',
    typingRefused:
      'Quillmere darf noch nicht schreiben. Schalten Sie das Diktat noch einmal ein, aktivieren Sie in der Frage „Fernzugriff zulassen“ und drücken Sie „Freigeben“.',
    platformNotSupported: 'Diktieren geht bisher nur unter Linux.',
    displayMissing: 'Zum Diktieren ist ein Desktop mit X11 nötig.',
    microphoneLost:
      'Das Mikrofon war nicht erreichbar. Prüfen Sie, ob es angeschlossen ist, und diktieren Sie noch einmal.',
    keyRefused:
      'Das Tastenkürzel ließ sich nicht belegen. Vielleicht verwendet es ein anderes Programm: Wählen Sie ein anderes.',
    engineStopped: 'Die Spracherkennung hat aufgehört zu arbeiten. Bitte diktieren Sie noch einmal.',
    helperUnavailable: 'Das Programm, das für Sie tippt, war nicht erreichbar. Bitte versuchen Sie es erneut.',
  },
  history: {
    title: 'Diktatverlauf',
    description: 'Was im aktuellen Bereich diktiert wurde, zum Suchen, Kopieren und Löschen.',
    number: 'Nr.',
    time: 'Zeit',
    content: 'Inhalt',
    model: 'Modell',
    actions: 'Aktionen',
    copy: 'Kopieren',
    pages: 'Seiten',
    previousPage: 'Vorherige Seite',
    nextPage: 'Nächste Seite',
    emptyState: {
      title: 'Noch kein Diktat',
      description: 'Hier erscheint, was Sie diktiert haben, zum Nachlesen und Wiederverwenden.',
      action: 'Diktat-Einstellungen öffnen',
      searchTitle: 'Kein passendes Diktat',
      searchDescription: 'Versuchen Sie ein anderes Wort oder leeren Sie die Suche.',
    },
  },
  keyboardShortcut: {
    title: 'Tastenkürzel',
    description: 'Wählen Sie eine Taste oder eine eigene Tastenkombination',
    triggerTypes: {
      title: 'Art des Tastenkürzels',
      fnKey: 'Fn-Taste',
      fnKeyWindows: 'Strg (rechts)',
      rightCommand: 'Command (rechts)',
      rightCommandWindows: 'Win (rechts)',
      rightOption: 'Option (rechts)',
      rightOptionWindows: 'Alt (rechts)',
      esc: 'Escape',
      custom: 'Eigenes',
      unknown: 'Unbekannt',
      notSet: 'Nicht festgelegt',
      noKeys: 'Tasten drücken',
    },
    customShortcut: {
      title: 'Eigenes Tastenkürzel',
      placeholder: 'Zum Aufzeichnen klicken',
      recording: 'Tasten drücken...',
      clear: 'Leeren',
      recordingTipActive:
        '💡 Tipp: Drücken Sie die gewünschte Tastenkombination. Beim Loslassen endet die Aufzeichnung von selbst',
      recordingTipInactive: '💡 Tipp: Klicken Sie in das Feld und drücken Sie dann die gewünschte Tastenkombination',
    },
    recording: {
      indicator: 'Zeichnet auf',
    },
    conflict: {
      systemConflict: 'Ist schon im System belegt',
      appConflict: 'Ist schon in einem anderen Programm belegt',
      invalidConfig: 'Ungültiges Tastenkürzel: Umschalttasten allein reichen nicht',
      typingKey: 'Mit dieser Taste könnten Sie nicht mehr tippen. Nehmen Sie Strg, Alt oder Ähnliches hinzu.',
      pleaseSetCustom: 'Bitte legen Sie ein eigenes Tastenkürzel fest',
    },
    validation: {
      validating: 'Tastenkürzel wird geprüft...',
      success: 'Das Tastenkürzel ist frei',
      failed: 'Das Tastenkürzel ist ungültig',
      checkError: 'Ob das Tastenkürzel frei ist, ließ sich nicht prüfen',
      saveError: 'Das Tastenkürzel ließ sich nicht belegen. Wählen Sie ein anderes oder versuchen Sie es erneut.',
    },
    actions: {
      cancel: 'Abbrechen',
      save: 'Speichern',
      saving: 'Zeichnet auf...',
    },
    platform: {
      macosKeyboard: '🍎 macOS-Tastatur',
      windowsKeyboard: '🪟 Windows-Tastatur',
    },
    theme: {
      lightTheme: '🔅 Helles Design',
      darkTheme: '🔆 Dunkles Design',
    },
  },
  window: {
    unexpectedError: 'Etwas Unerwartetes ist passiert',
    transcribing: 'Wird transkribiert...',
    rewriting: 'Die KI überarbeitet den Text...',
    copied: 'Nicht getippt. Der Text liegt in der Zwischenablage.',
  },
}

/**
 * Kept as a separate constant with its own key in Translated, so its texts are not reachable
 * through dictation. The inner keys are in upper case, unlike those above, and property names are
 * case-sensitive: actions.CLICK_TO_RETRY finds its text, while a camel-case spelling would not.
 * BETA_TAG brings its own parentheses, so whoever joins it to LABEL adds just a space, giving
 * "Diktat in Echtzeit (in Arbeit)".
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: 'Diktat in Echtzeit',
    DESCRIPTION: 'Zeigt den Text schon beim Diktieren',
    BETA_TAG: '(in Arbeit)',
  },
  actions: {
    CLICK_TO_RETRY: 'Zum Wiederholen klicken',
    WAIT_FOR_PROCESSING: 'Bitte warten Sie, bis die Verarbeitung fertig ist',
  },
}
