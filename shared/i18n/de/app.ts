/*
 * Gives the German texts of the application's frame: its start-up messages, menu and navigation
 * labels, and side links.
 */
import type { Translated } from '../locale-module'

/**
 * `initialization` names single steps, and `phases` inside it the broader stages. Both have a
 * `completed` with the same word, so a new wording has to be entered twice to stay alike.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: 'Spracherkennung wird gestartet...',
  },
  menu: 'Anwendungsmenü',
  navigation: 'Seiten',
  homeNav: 'Start',
  mediaNav: 'Notizen',
  aiChatNav: 'Assistent',
  watchNav: 'Ordner',
  linkNav: 'Link',
  settingNav: 'Einstellungen',
  colorScheme: 'Hell/Dunkel umschalten',
  initialization: {
    loadingConfig: 'Einstellungen werden geladen...',
    settingUpI18n: 'Sprache wird eingerichtet...',
    initializingDownloads: 'Downloads werden vorbereitet...',
    loadingSpaces: 'Bereiche werden geladen...',
    loadingPrompts: 'Prompts werden geladen...',
    loadingAIServices: 'KI-Dienste werden geladen...',
    completed: 'Bereit',
    phases: {
      critical: 'Start',
      secondary: 'Ihre Arbeit wird geladen',
      background: 'Gleich fertig',
      completed: 'Bereit',
    },
  },
  side: {
    doc: 'Dokumentation',
    feedback: 'Feedback',
  },
}
