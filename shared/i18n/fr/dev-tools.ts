/*
 * French texts for the developer tools: self-tests, system permissions, switches for the current
 * run and controls for the capture engine. Under tests, entries and suites are keyed by test
 * identifiers whose prefixes cli, dictation, realtime and watch also name the groups. Placeholders
 * here have single braces, as in {seconds}, unlike the double braces of the other namespaces, so
 * they need a matching way of filling in. With 3 for {seconds}, secondsLeft reads "3 s...".
 * Technical names such as FixedWindow and the warm-up states stay untranslated.
 */
import type { Translated } from '../locale-module'

/**
 * Some neighbouring tests differ in small but important ways: dictation_start prepares dictation
 * without beginning one, while dictation_exec_start reads what a dictation asks for as it begins.
 * The window must be shown before its console is opened. Under captureEngine.commands, five
 * entries are plain strings, but capability and fallback are objects with a label and a
 * description, so code that walks the group must handle both. capability and capabilities are
 * separate keys. For capturePath, auto uses the engine where the system can run it and the window
 * otherwise; the other two options force one side.
 */
export const devTools: Translated<'devTools'> = {
  open: 'Outils de développement (mode développeur)',
  title: 'Outils de développement',
  description: 'Autotests, autorisations et interrupteurs pour les développeurs.',
  hint: 'Les tests à compte à rebours attendent ce nombre de secondes avant de commencer. Les journaux détaillés sont dans la console de développement.',
  run: 'Exécuter',
  copy: 'Copier',
  copied: 'Copié',
  tabs: {
    tests: 'Tests',
    permissions: 'Autorisations',
    runtime: 'Exécution',
    captureEngine: 'Moteur de capture',
  },
  tests: {
    results: 'Résultats',
    secondsLeft: '{seconds} s...',
    passed: 'Réussi',
    failed: 'Échoué',
    mustPassFirst: 'Doit d’abord réussir : {tests}',
    prerequisites: 'Demande : {prerequisites}',
    helperRunning: 'le programme auxiliaire',
    runSuite: 'Tout exécuter',
    suiteRunning: 'En cours...',
    suiteDone: 'Série terminée',
    groups: {
      cli: 'Auxiliaire',
      dictation: 'Dictée',
      realtime: 'Fenêtre',
      watch: 'Dossiers',
      suites: 'Séries',
    },
    suites: {
      cli_basic: {
        name: 'Bases du programme auxiliaire',
        description: 'Vérifie les fonctions de base du programme auxiliaire',
      },
      dictation_basic: { name: 'Bases de la dictée', description: 'Vérifie les fonctions de base de la dictée' },
    },
    entries: {
      cli_http_client: { label: 'Client HTTP', description: 'Vérifie que le programme auxiliaire est joignable' },
      cli_cursor_is_present: {
        label: 'Curseur de texte',
        description: 'Vérifie que le curseur est dans un champ de saisie',
      },
      cli_cursor_position: { label: 'Position du curseur', description: 'Lit où se trouve le curseur' },
      cli_focused_window: { label: 'Fenêtre active', description: 'Lit quelle fenêtre est active' },
      cli_keyboard_input: { label: 'Saisie au clavier', description: 'Colle un texte d’essai dans la fenêtre active' },
      cli_dictation_start: {
        label: 'Commandes d’un début de dictée',
        description: 'Demande d’un coup le champ de saisie, la fenêtre active et la position du curseur',
      },
      dictation_permission_check: {
        label: 'Autorisations',
        description: 'Vérifie les autorisations du programme auxiliaire et de la dictée',
      },
      dictation_warmup_state: {
        label: 'Préchargement',
        description: 'Montre si un moteur est préchargé (idle, warming, ready, in_use ou error)',
      },
      dictation_system_state: { label: 'État de la dictée', description: 'Lit l’état du système de dictée' },
      dictation_start: { label: 'Activer la dictée', description: 'Prépare la dictée, sans en commencer' },
      dictation_show_window: {
        label: 'Montrer la fenêtre de dictée',
        description: 'Montre la fenêtre près du curseur, sans moteur',
      },
      dictation_open_devtools: {
        label: 'Ouvrir la console de la fenêtre de dictée',
        description: 'Ouvre ses outils de développement ; montrez d’abord la fenêtre',
      },
      dictation_close_window: {
        label: 'Fermer la fenêtre de dictée',
        description: 'La masque, comme après une dictée',
      },
      dictation_stop: { label: 'Désactiver la dictée', description: 'Fait le ménage et désactive la dictée' },
      dictation_exec_start: {
        label: 'Début d’une dictée',
        description: 'Lit tout ce qu’une dictée demande en commençant',
      },
      dictation_send_text: {
        label: 'Écrire un texte d’essai',
        description: 'Écrit dans la fenêtre active, touche par touche, comme une dictée',
      },
      realtime_open_global_window: {
        label: 'Ouvrir la fenêtre temps réel globale',
        description: 'Ouvre la fenêtre flottante sans session',
      },
      watch_service_state: {
        label: 'État de la surveillance',
        description: 'Compte les dossiers surveillés et les transcriptions en cours',
      },
    },
  },
  reset: {
    welcome: 'Montre de nouveau l’accueil et les nouveautés au prochain démarrage.',
    all: 'Tout réinitialiser',
  },
  permissions: {
    title: 'Autorisations',
    description: 'Les autorisations du système pour les liens, l’enregistrement et la dictée.',
    browser: 'Navigateur',
    checkAgain: 'Vérifier de nouveau',
    openSettings: 'Ouvrir les réglages du système',
    status: {
      granted: 'Accordée',
      denied: 'Non accordée',
      unknown: 'Inconnue',
      notApplicable: 'Sans objet',
    },
    cards: {
      browserSession: {
        title: 'Session du navigateur',
        description: 'Si le système laisse Quillmere lire les données de session d’un navigateur.',
      },
      microphone: { title: 'Microphone', description: 'Pour les enregistrements et la transcription en temps réel.' },
      screenRecording: {
        title: 'Enregistrement de l’écran',
        description: 'Pour filmer l’écran et capter le son du système.',
      },
      accessibility: { title: 'Accessibilité', description: 'Pour la dictée et la commande d’autres fenêtres.' },
    },
  },
  runtime: {
    title: 'Interrupteurs d’exécution',
    description: 'Ils prennent fin avec cette exécution de l’application.',
    sessionOnly: 'Cette session seulement',
    sqlLogs: {
      title: 'Journal des requêtes SQL',
      description: 'Écrit chaque requête de base de données dans la console.',
    },
    mainWindowDevTools: {
      title: 'Outils de développement de la fenêtre principale',
      description: 'Ouvre ou ferme les outils de développement de la fenêtre principale.',
    },
    asrMode: {
      title: 'Méthode de reconnaissance en temps réel',
      description:
        'Remplace la méthode des sessions qui commencent à partir de maintenant. Préférez les réglages de fin de phrase : cet interrupteur disparaîtra peut-être.',
      options: {
        standard: {
          label: 'Selon les réglages (SileroVadTwoLine)',
          description: 'Détection de la voix par Silero, avec un aperçu et une ligne définitive',
        },
        fixedWindow: { label: 'FixedWindow', description: 'Durées fixes, stable dans le bruit' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: 'Détection de la voix par le volume, avec un aperçu et une ligne définitive',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Détection de la voix par Silero, avec un aperçu et une ligne définitive',
        },
      },
    },
    vadPerSegment: {
      title: 'Détection de la voix par segment',
      description:
        'Pour la transcription de fichiers seulement. Préférez les réglages de fin de phrase : cet interrupteur disparaîtra peut-être.',
    },
    capturePath: {
      title: 'Voie de capture du son',
      description:
        'Qui capte le son. Compte dès la prochaine transcription en temps réel ou le prochain enregistrement.',
      options: {
        auto: {
          label: 'Automatique',
          description:
            'Le moteur de capture là où le système peut l’exécuter, sinon la fenêtre. C’est le choix par défaut.',
        },
        webview: { label: 'Imposer la fenêtre', description: 'La fenêtre capte toujours' },
        captureEngine: {
          label: 'Imposer le moteur de capture',
          description: 'Le moteur de capture capte toujours ; seulement pour le dépannage',
        },
      },
    },
  },
  captureEngine: {
    serve: 'Processus de service',
    serveDescription: 'Le processus durable du moteur de capture (JSON-RPC par stdin et stdout).',
    runningWithPid: 'En marche (PID : {pid})',
    stopped: 'Arrêté',
    start: 'Démarrer',
    stop: 'Arrêter',
    refresh: 'Actualiser',
    localChecks: 'Vérifications locales',
    serveCommands: 'Commandes du service',
    startFirst: 'Démarrez d’abord le processus de service',
    commands: {
      ping: 'Signe de vie',
      capabilities: 'Ce que la plateforme peut capter',
      permissions: 'État des autorisations d’écran et de microphone',
      sources: 'Écrans et applications qui peuvent être captés',
      microphones: 'Microphones',
      capability: {
        label: 'Vérifier les capacités',
        description: 'Vérifie la version du système, le programme et l’autorisation d’enregistrer l’écran',
      },
      fallback: {
        label: 'Voie de capture',
        description: 'Qui capterait le son maintenant, réglage imposé compris',
      },
    },
    totals: 'Sources par type',
    appPicture: 'Image d’une application',
    screenPicture: 'Image d’un écran',
    preview: 'Aperçu',
    logoOf: 'Logo de {name}',
    previewOf: 'Aperçu de {name}',
    thumbnailOf: 'Vignette de {name}',
    previewFailed: 'L’aperçu a échoué',
    previewMalformed: 'L’aperçu n’a pas la bonne forme',
  },
}
