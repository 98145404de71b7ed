/*
 * Supplies the French wording for voice dictation: its settings, shortcut picker, history list,
 * error messages and small status window. Two constants leave here, one for the feature as a whole
 * and one for its real-time variant, and each is annotated with Translated for its own key, so the
 * compiler checks the literal against that type. There is no logic or mutable state, so callers
 * choose a sentence by its property path, and a renamed key breaks the callers that use it. The
 * sentences make statements about shortcuts, permissions and the clipboard, so a change in that
 * behaviour needs a matching change here.
 */
import type { Translated } from '../locale-module'

/**
 * Similar strings serve different cases. The questions and keys pair describes a desktop that
 * lends keys, editable under Applications, while settingsQuestion and settingsKeys describe a
 * shortcut added to the desktop's Keyboard settings. The quoted labels « Autoriser l’interaction à
 * distance » and « Partager » recur in questions, settingsQuestion and typingRefused, so change
 * them together. In triggerTypes the Windows variants name other physical keys: fnKey reads Fn,
 * but fnKeyWindows reads right Ctrl. Conflicts cut both ways: invalidConfig rejects modifiers
 * alone, typingKey rejects a key needed for writing. « Enregistrer » means record in
 * customShortcut.placeholder but save in actions.save, so don't merge them.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: 'Quelques réglages suffisent pour dicter',
    text1: 'Parlez au lieu de taper, partout et à tout moment, les mains libres.',
    text2: 'Avec un assistant IA, créez votre propre façon de travailler.',
    text3: 'Vos propres raccourcis pour démarrer aussitôt',
  },
  actions: {
    enableDictationTitle: 'Activer la dictée',
    shortcutKeyTitle: 'Raccourci',
    modifyShortcutKey: 'Modifier le raccourci',
    dictationInputPlaceholder: 'Cliquez ici et dictez pour essayer',
    defaultMicrophone: 'Microphone par défaut',
    openSettings: 'Ouvrir les paramètres',
  },
  quickStart: {
    testHint: 'Cliquez dans ce champ pour essayer la dictée',
  },
  status: {
    disabled: 'Dictée désactivée',
    starting: 'Démarrage...',
    recording: 'Enregistrement',
    readyWithPending: 'Prête (réglages modifiés)',
    ready: 'Prête',
    error: 'Erreur',
    idle: 'Inactive',
    noModel: 'Aucun modèle pour la dictée',
    noModelHint: 'Téléchargez d’abord un modèle pour pouvoir dicter',
    shortcutDisabled: 'Le raccourci de dictée est désactivé',
    shortcutDisabledHint: 'Activez le raccourci pour pouvoir dicter',
    accessibilityRequired: 'La dictée a besoin de l’autorisation « Accessibilité »',
    accessibilityRequiredHint:
      'Accordez l’accessibilité dans les réglages du système, pour que la dictée puisse écrire dans d’autres applications',
  },
  desktop: {
    questions:
      'À l’activation, votre bureau pose deux questions : sur les touches, et si Quillmere peut écrire. Activez-y « Autoriser l’interaction à distance » et appuyez sur « Partager ».',
    keys: 'Votre bureau prête ces touches. Modifiez-les dans ses paramètres, sous Applications, Quillmere.',
    settingsQuestion:
      'À l’activation, Quillmere ajoute un raccourci aux paramètres de votre bureau, jusqu’à la désactivation. Votre bureau demande ensuite si Quillmere peut écrire : activez-y « Autoriser l’interaction à distance » et appuyez sur « Partager ».',
    settingsKeys: 'Ce raccourci se trouve dans les paramètres de votre bureau, sous Clavier. Modifiez-le là.',
    xwaylandOnly: 'Sur ce bureau, Quillmere ne peut écrire que dans les programmes qui passent par XWayland.',
  },
  aiProcessing: {
    processTextPrompt: 'Traite le texte suivant :',
  },
  errors: {
    keysRefused: 'Votre bureau n’a prêté aucune touche à la dictée. Réactivez-la et confirmez-les.',
    typingRefused:
      'Quillmere ne peut pas encore écrire. Réactivez la dictée, activez « Autoriser l’interaction à distance » dans la question et appuyez sur « Partager ».',
    platformNotSupported: 'La dictée ne fonctionne pour l’instant que sous Linux.',
    displayMissing: 'La dictée a besoin d’un bureau sous X11.',
    microphoneLost: 'Le microphone est injoignable. Vérifiez qu’il est branché, puis dictez de nouveau.',
    keyRefused: 'Le raccourci n’a pas pu être défini. Un autre programme l’utilise peut-être : choisissez-en un autre.',
    engineStopped: 'Le moteur vocal a cessé de fonctionner. Dictez de nouveau.',
    helperUnavailable: 'Le programme qui écrit pour vous est injoignable. Veuillez réessayer.',
  },
  history: {
    title: 'Historique des dictées',
    description: 'Les dictées de l’espace actuel, à rechercher, copier et supprimer.',
    number: 'N°',
    time: 'Heure',
    content: 'Contenu',
    model: 'Modèle',
    actions: 'Actions',
    copy: 'Copier',
    pages: 'Pages',
    previousPage: 'Page précédente',
    nextPage: 'Page suivante',
    emptyState: {
      title: 'Aucune dictée pour l’instant',
      description: 'Vos dictées terminées apparaîtront ici, à relire et à réutiliser.',
      action: 'Ouvrir les réglages de la dictée',
      searchTitle: 'Aucune dictée ne correspond',
      searchDescription: 'Essayez un autre mot, ou videz la recherche.',
    },
  },
  keyboardShortcut: {
    title: 'Raccourci clavier',
    description: 'Choisissez une touche ou votre propre combinaison',
    triggerTypes: {
      title: 'Type de raccourci',
      fnKey: 'Touche Fn',
      fnKeyWindows: 'Ctrl (droite)',
      rightCommand: 'Command (droite)',
      rightCommandWindows: 'Win (droite)',
      rightOption: 'Option (droite)',
      rightOptionWindows: 'Alt (droite)',
      esc: 'Échap',
      custom: 'Personnalisé',
      unknown: 'Inconnu',
      notSet: 'Non défini',
      noKeys: 'Appuyez sur des touches',
    },
    customShortcut: {
      title: 'Raccourci personnalisé',
      placeholder: 'Cliquez pour enregistrer',
      recording: 'Appuyez sur les touches...',
      clear: 'Effacer',
      recordingTipActive:
        '💡 Astuce : appuyez sur la combinaison voulue ; relâchez les touches pour terminer l’enregistrement',
      recordingTipInactive: '💡 Astuce : cliquez dans le champ, puis appuyez sur la combinaison voulue',
    },
    recording: {
      indicator: 'Enregistrement',
    },
    conflict: {
      systemConflict: 'Déjà utilisé par le système',
      appConflict: 'Déjà utilisé par une autre application',
      invalidConfig: 'Raccourci non valide : les touches de modification seules ne suffisent pas',
      typingKey: 'Cette touche ne servirait plus à écrire. Ajoutez Ctrl, Alt ou une touche semblable.',
      pleaseSetCustom: 'Définissez un raccourci personnalisé',
    },
    validation: {
      validating: 'Vérification du raccourci...',
      success: 'Le raccourci est libre',
      failed: 'Le raccourci n’est pas valide',
      checkError: 'La disponibilité du raccourci n’a pas pu être vérifiée',
      saveError: 'Le raccourci n’a pas pu être défini. Choisissez-en un autre, ou réessayez.',
    },
    actions: {
      cancel: 'Annuler',
      save: 'Enregistrer',
      saving: 'Saisie...',
    },
    platform: {
      macosKeyboard: '🍎 Clavier macOS',
      windowsKeyboard: '🪟 Clavier Windows',
    },
    theme: {
      lightTheme: '🔅 Thème clair',
      darkTheme: '🔆 Thème sombre',
    },
  },
  window: {
    unexpectedError: 'Une erreur inattendue est survenue',
    transcribing: 'Transcription...',
    rewriting: 'L’IA réécrit le texte...',
    copied: 'Non saisi. Le texte est dans le presse-papiers.',
  },
}

/**
 * Kept as a constant of its own, with its own Translated key, so these texts are not reachable
 * through dictation. The leaf keys are upper case here, unlike the camel case used above, and
 * property lookup is case-sensitive: realtimeDictation.LABEL finds « Dictée en temps réel »,
 * realtimeDictation.label gives undefined. The two actions describe opposite situations, one
 * inviting a click to try again and the other asking the user to wait until processing ends, so
 * swapping them would mislead. BETA_TAG carries its own parentheses, so a caller adding a pair
 * would double them.
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: 'Dictée en temps réel',
    DESCRIPTION: 'Montre le texte pendant que vous dictez',
    BETA_TAG: '(en cours)',
  },
  actions: {
    CLICK_TO_RETRY: 'Cliquez pour réessayer',
    WAIT_FOR_PROCESSING: 'Attendez la fin du traitement',
  },
}
