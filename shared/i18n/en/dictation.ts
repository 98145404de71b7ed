/**
 * Holds the English texts of dictation, from its introduction and settings to its history and the
 * small window shown while it runs. In `status`, a key ending in `Hint` adds the remedy to the
 * state named before it, as `noModelHint` does for `noModel`. Trigger keys with a different name
 * on Windows have a second entry ending in `Windows`: `rightOption` is "Option (Right)",
 * `rightOptionWindows` "Alt (Right)". `conflict` separates a shortcut of modifier keys alone
 * (`invalidConfig`) from a key that would be lost for typing (`typingKey`). The button labels
 * quoted in `desktop` and `errors.typingRefused` have to match what the desktop's own dialog
 * shows.
 */
export const dictation = {
  introduceTexts: {
    main: 'Simple setup to start using dictation',
    text1: 'Voice input anytime and anywhere, free your hands and improve your efficiency.',
    text2: 'Use AI assistant to realize your own exclusive workflow.',
    text3: 'Support custom shortcut keys for quick activation',
  },
  actions: {
    enableDictationTitle: 'Enable Dictation',
    shortcutKeyTitle: 'Shortcut Key',
    modifyShortcutKey: 'Modify Shortcut Key',
    dictationInputPlaceholder: 'After enabling dictation, click this input box to start trying dictation input',
    defaultMicrophone: 'Default Microphone',
    openSettings: 'Open Settings',
  },
  quickStart: {
    testHint: 'You can test dictation functionality by clicking in this input box',
  },
  status: {
    disabled: 'Dictation Off',
    starting: 'Starting...',
    recording: 'Recording',
    readyWithPending: 'Ready (Config Changed)',
    ready: 'Ready',
    error: 'Error',
    idle: 'Idle',
    noModel: 'No dictation model available',
    noModelHint: 'Please download a model first to use dictation functionality',
    shortcutDisabled: 'Dictation shortcut is disabled',
    shortcutDisabledHint: 'Enable shortcut to use dictation functionality',
    accessibilityRequired: 'Accessibility permission is required for dictation',
    accessibilityRequiredHint:
      'Please grant Accessibility permission in System Settings to allow dictation to type text into other apps',
  },
  desktop: {
    questions:
      'When you switch it on, your desktop asks twice: about the keys, and whether Quillmere may type. There, turn on “Allow Remote Interaction” and press “Share”.',
    keys: 'Your desktop lends these keys. Change them in its settings, under Apps, Quillmere.',
    settingsQuestion:
      'When you switch it on, Quillmere adds a shortcut to your desktop’s settings, until you switch it off. Then your desktop asks whether Quillmere may type: turn on “Allow Remote Interaction” there, and press “Share”.',
    settingsKeys: 'This shortcut stands in your desktop’s settings, under Keyboard. Change it there.',
    xwaylandOnly: 'This desktop lets Quillmere type only into programs that run through XWayland.',
  },
  aiProcessing: {
    processTextPrompt: 'Please process the following text:',
  },
  errors: {
    keysRefused: 'Your desktop has lent dictation no keys. Switch dictation on again, and confirm them.',
    typingRefused:
      'Quillmere may not type yet. Switch dictation on again, turn on “Allow Remote Interaction” in the question, and press “Share”.',
    platformNotSupported: 'Dictation works only on Linux so far.',
    displayMissing: 'Dictation needs a desktop that runs on X11.',
    microphoneLost: 'The microphone could not be reached. Check that it is connected, then dictate again.',
    keyRefused: 'The shortcut key could not be set. Another program may use it: choose a different one.',
    engineStopped: 'The speech engine stopped working. Please dictate again.',
    helperUnavailable: 'The program that types for you could not be reached. Please try again.',
  },
  history: {
    title: 'Dictation History',
    description: 'Review dictation results for the current space, with search, copy, and delete support.',
    number: 'No.',
    time: 'Time',
    content: 'Content',
    model: 'Model',
    actions: 'Actions',
    copy: 'Copy',
    pages: 'Pages',
    previousPage: 'Previous page',
    nextPage: 'Next page',
    emptyState: {
      title: 'No dictation history yet',
      description: 'Your completed dictation results will appear here for quick review and reuse.',
      action: 'Open dictation settings',
      searchTitle: 'No matching dictation history',
      searchDescription: 'Try a different keyword or clear the search to view more history.',
    },
  },
  keyboardShortcut: {
    title: 'Keyboard Shortcut Settings',
    description: 'Select trigger type or customize shortcut key combination',
    triggerTypes: {
      title: 'Shortcut Key Type',
      fnKey: 'Fn Key',
      fnKeyWindows: 'Ctrl (Right)',
      rightCommand: 'Command (Right)',
      rightCommandWindows: 'Win (Right)',
      rightOption: 'Option (Right)',
      rightOptionWindows: 'Alt (Right)',
      esc: 'Escape',
      custom: 'Custom',
      unknown: 'Unknown',
      notSet: 'Not set',
      noKeys: 'Press keys',
    },
    customShortcut: {
      title: 'Custom Shortcut',
      placeholder: 'Click to start recording',
      recording: 'Press shortcut key...',
      clear: 'Clear',
      recordingTipActive:
        '💡 Tip: Press the shortcut key combination you want to set, release keys to finish recording automatically',
      recordingTipInactive: '💡 Tip: Click the field, then press the shortcut key combination you want',
    },
    recording: {
      indicator: 'Recording',
    },
    conflict: {
      systemConflict: 'Conflicts with system shortcut',
      appConflict: 'Conflicts with other application shortcut',
      invalidConfig: 'Invalid shortcut configuration - cannot use modifier keys alone',
      typingKey: 'You could no longer type with this key. Add Ctrl, Alt or a similar key.',
      pleaseSetCustom: 'Please set custom shortcut',
    },
    validation: {
      validating: 'Validating shortcut...',
      success: 'Shortcut is valid',
      failed: 'Shortcut is invalid',
      checkError: 'Failed to check shortcut conflict',
      saveError: 'The shortcut could not be set. Please choose another one, or try again.',
    },
    actions: {
      cancel: 'Cancel',
      save: 'Save Settings',
      saving: 'Recording...',
    },
    platform: {
      macosKeyboard: '🍎 macOS Keyboard',
      windowsKeyboard: '🪟 Windows Keyboard',
    },
    theme: {
      lightTheme: '🔅 Light Theme',
      darkTheme: '🔆 Dark Theme',
    },
  },
  window: {
    unexpectedError: 'Something unexpected has happened',
    transcribing: 'Transcribing...',
    rewriting: 'The AI is rewriting the text...',
    copied: 'Not typed. The text is on the clipboard.',
  },
}

/**
 * A separate export beside `dictation`, with its inner keys in upper case; lookups are
 * case-sensitive, so `LABEL` cannot be read as `label`. `CLICK_TO_RETRY` invites an action, while
 * `WAIT_FOR_PROCESSING` asks the user to hold off until the running work is done.
 */
export const dictationStatus = {
  realtimeDictation: {
    LABEL: 'Real-time Dictation',
    DESCRIPTION: 'Real-time transcription of microphone during dictation',
    BETA_TAG: '(In Progress)',
  },
  actions: {
    CLICK_TO_RETRY: 'Click to retry',
    WAIT_FOR_PROCESSING: 'Please wait for processing to complete',
  },
}
