/*
 * Names the French entries of the application menu and the tray menu, and explains why an action
 * is refused while a task runs. Each top-level menu group has a label for its heading next to the
 * texts of its items. The tray keeps separate sets for the current status and for the reasons an
 * entry is disabled, so the same activity can be worded differently in each place.
 */
import type { Translated } from '../locale-module'

/**
 * In edit, « Annuler » means undo and pairs with « Rétablir »; elsewhere in these translations the
 * same word labels cancel, so the two must not be merged. The developer entries say « Afficher ou
 * masquer » because one fixed label has to fit both states. The conflict texts set different
 * conditions: pausing is enough before changing views, while quitting asks for tasks to be stopped
 * so that no data is lost.
 */
export const menu: Translated<'menu'> = {
  file: {
    label: 'Fichier',
    openFile: 'Ouvrir un fichier',
    importMedia: 'Importer un média',
    recentFiles: 'Fichiers récents',
    noRecentFiles: 'Aucun fichier récent',
    exportTranscription: 'Exporter la transcription',
    exit: 'Quitter',
  },
  edit: {
    label: 'Édition',
    undo: 'Annuler',
    redo: 'Rétablir',
    cut: 'Couper',
    copy: 'Copier',
    paste: 'Coller',
    selectAll: 'Tout sélectionner',
  },
  view: {
    label: 'Affichage',
    home: 'Accueil',
    mediaLibrary: 'Médiathèque',
    aiChat: 'Assistant IA',
    settings: 'Paramètres',
    toggleTheme: 'Changer de thème',
  },
  transcription: {
    label: 'Transcription',
    recordAudio: 'Enregistrer l’audio',
    recordApp: 'Enregistrer une application',
    realtimeTranscription: 'Transcription du micro en temps réel',
    realtimeAppTranscription: 'Transcription d’une application en temps réel',
    voiceDictation: 'Dictée vocale',
    globalTranscription: 'Transcription globale',
  },
  ai: {
    label: 'IA',
    newChat: 'Nouvelle discussion',
    serviceSettings: 'Paramètres des services d’IA',
    modelManagement: 'Gestion des modèles',
    chatHistory: 'Historique des discussions',
  },
  window: {
    label: 'Fenêtre',
    minimize: 'Réduire',
    zoom: 'Zoom',
    fullScreen: 'Passer en plein écran',
  },
  help: {
    label: 'Aide',
    about: 'À propos de Quillmere',
    documentation: 'Documentation',
    feedback: 'Envoyer un commentaire',
  },
  app: {
    label: 'Quillmere',
    preferences: 'Préférences',
  },
  developer: {
    label: 'Développeur',
    toggleDevtools: 'Afficher ou masquer les outils de développement',
    toggleCaptionWindowDevtools: 'Afficher ou masquer la console des sous-titres',
    toggleGlobalRealtimeWindowDevtools: 'Afficher ou masquer la console du temps réel global',
    toggleDictationWindowDevtools: 'Afficher ou masquer la console de dictée',
  },
  tray: {
    fileTranscription: 'Transcription de fichiers',
    status: 'État',
    stopTask: 'Arrêter la tâche en cours',
    settings: 'Paramètres',
    disabledReasons: {
      permission: 'Autorisation requise',
      model: 'Télécharger un modèle',
      busy: 'Tâche en cours',
    },
    statusLabels: {
      idle: 'Inactif',
      recording: 'Enregistrement',
      realtime: 'Temps réel',
      global: 'Global',
      dictation: 'Dictée',
    },
  },
  conflict: {
    navigationBlocked:
      'Terminez ou mettez en pause l’enregistrement ou la transcription en cours avant de changer de vue.',
    transcriptionBlocked: 'Arrêtez l’enregistrement ou la transcription en cours avant d’en lancer un autre.',
    filesBlocked: 'Attendez la fin des tâches en cours avant de manipuler des fichiers.',
    exitBlocked: 'Arrêtez les tâches en cours avant de quitter pour ne perdre aucune donnée.',
  },
}
