/*
 * French texts for the background services and for what they report to the user: connection,
 * database, sync and storage states, failures, the question before quitting and the tray menu.
 * Most groups pair a title with short state labels, while errors and quitConfirm hold full
 * sentences that tell what was kept and what is at risk. No string takes a placeholder.
 */
import type { Translated } from '../locale-module'

/**
 * Equal keys can need different French: connected is "Connecté" for the connection but "Connectée"
 * for the database, which is feminine. The three live errors describe different losses.
 * liveSessionLost says the words heard so far are in a note, liveSoundLost that the recording is
 * shorter but the text complete, and liveTextUnwritten that the text is still unsaved and space is
 * needed before quitting. In quitConfirm, message lists what resumes at the next start;
 * unsavedEdits and unsavedWords name what would be lost, and dictationKey suggests minimizing
 * instead.
 */
export const backend: Translated<'backend'> = {
  title: 'Services d’arrière-plan',
  connection: {
    status: 'État de la connexion',
    connected: 'Connecté',
    disconnected: 'Déconnecté',
    connecting: 'Connexion en cours',
    failed: 'Échec de la connexion',
    timeout: 'Délai de connexion dépassé',
    retry: 'Réessayer la connexion',
    autoReconnect: 'Reconnexion automatique',
  },
  api: {
    title: 'Services d’API',
    endpoint: 'Point de terminaison',
    status: 'État',
    online: 'En ligne',
    offline: 'Hors ligne',
    latency: 'Latence',
    requests: 'Requêtes',
    errors: 'Erreurs',
    rateLimit: 'Limite de débit',
  },
  database: {
    title: 'Base de données',
    status: 'État de la base de données',
    connected: 'Connectée',
    error: 'Erreur de base de données',
    migrations: 'Migrations',
    backup: 'Sauvegarde',
    restore: 'Restaurer',
    optimize: 'Optimiser',
    size: 'Taille de la base de données',
    tables: 'Tables',
  },
  sync: {
    title: 'Synchronisation des données',
    status: 'État de la synchronisation',
    syncing: 'Synchronisation en cours',
    completed: 'Synchronisation terminée',
    failed: 'Échec de la synchronisation',
    lastSync: 'Dernière synchronisation',
    autoSync: 'Synchronisation automatique',
    syncNow: 'Synchroniser maintenant',
    conflicts: 'Conflits',
  },
  storage: {
    title: 'Stockage',
    local: 'Stockage local',
    cloud: 'Stockage en ligne',
    usage: 'Espace utilisé',
    available: 'Disponible',
    quota: 'Quota',
    cleanup: 'Nettoyage',
    cache: 'Cache',
  },
  shortcuts: {
    dictate: 'Dicter',
    cancel: 'Abandonner la dictée',
  },
  errors: {
    networkError: 'Une erreur réseau s’est produite',
    serverError: 'Une erreur de serveur s’est produite',
    timeoutError: 'Délai de la requête dépassé',
    authError: 'Erreur d’authentification',
    permissionError: 'Autorisation refusée',
    dataError: 'Données endommagées détectées',
    syncError: 'La synchronisation a échoué',
    textNotTyped: 'Le texte n’a pas pu être saisi. Il est dans le presse-papiers.',
    liveSessionLost:
      'La fenêtre a planté et la transcription en direct s’est arrêtée. Ce qui a été entendu jusque-là est gardé dans une note.',
    liveSoundLost:
      'Le disque n’a plus accepté de son. L’enregistrement est plus court que le texte, qui contient tout ce qui est dit.',
    liveTextUnwritten:
      'Le disque est plein et ce texte n’est pas encore enregistré. Libérez de l’espace avant de quitter.',
  },
  logs: {
    title: 'Journaux système',
    level: 'Niveau de journalisation',
    debug: 'Debug',
    info: 'Info',
    warning: 'Avertissement',
    error: 'Erreur',
    timestamp: 'Horodatage',
    message: 'Message',
    clear: 'Effacer les journaux',
    export: 'Exporter les journaux',
  },
  quitConfirm: {
    title: 'Voulez-vous vraiment quitter ?',
    message:
      'La tâche en cours sera arrêtée et l’application sera fermée. Les fichiers, les liens, les dossiers surveillés et les téléchargements de modèles reprennent au prochain démarrage.',
    unsavedEdits:
      'Vos dernières modifications ou une réponse de l’IA n’ont pas pu être enregistrées et seront perdues si vous quittez maintenant.',
    unsavedWords:
      'Une partie de ce qui a été dit n’a pas encore pu être enregistrée et sera perdue si vous quittez maintenant.',
    dictationKey:
      'La dictée est activée, mais sa touche n’agit que tant que Quillmere est ouvert. Pour la garder, réduisez plutôt la fenêtre.',
  },
  capture: {
    entireScreen: 'Tout l’écran',
  },
  tray: {
    title: 'Quillmere',
    open: 'Ouvrir',
    quit: 'Quitter',
  },
}
