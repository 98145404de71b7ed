/*
 * French texts for the frame of the app: the loading screen, the navigation and the steps of the
 * start. Under initialization, the single steps stand beside phases, which names the broader
 * stages.
 */
import type { Translated } from '../locale-module'

/**
 * Some labels differ from their keys: mediaNav reads "Notes" and watchNav "Dossiers". completed
 * exists both for the steps and for the phases, and both say "Prêt", so change them together.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: 'Initialisation de l’intelligence vocale...',
  },
  menu: 'Menu de l’application',
  navigation: 'Pages',
  homeNav: 'Accueil',
  mediaNav: 'Notes',
  aiChatNav: 'Assistant',
  watchNav: 'Dossiers',
  linkNav: 'Lien',
  settingNav: 'Paramètres',
  colorScheme: 'Basculer entre clair et sombre',
  initialization: {
    loadingConfig: 'Chargement des paramètres...',
    settingUpI18n: 'Configuration de la langue...',
    initializingDownloads: 'Préparation des téléchargements...',
    loadingSpaces: 'Chargement des espaces...',
    loadingPrompts: 'Chargement des prompts...',
    loadingAIServices: 'Chargement des services d’IA...',
    completed: 'Prêt',
    phases: {
      critical: 'Démarrage',
      secondary: 'Chargement de votre travail',
      background: 'Finalisation',
      completed: 'Prêt',
    },
  },
  side: {
    doc: 'Documentation',
    feedback: 'Commentaires',
  },
}
