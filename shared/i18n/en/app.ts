/**
 * Holds the English texts of the application's frame: its title, navigation labels and start-up
 * messages. Under `initialization`, the flat keys name single steps, while `phases` names the
 * broader stages around them. `completed` exists on both levels with the same word, so a rewording
 * has to touch both to keep them alike.
 */
export const app = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: 'Initializing Voice Intelligence...',
  },
  homeNav: 'Home',
  mediaNav: 'Note',
  aiChatNav: 'Assistant',
  watchNav: 'Watch',
  linkNav: 'Link',
  settingNav: 'Settings',
  colorScheme: 'Toggle Dark/Light',
  initialization: {
    loadingConfig: 'Loading settings...',
    settingUpI18n: 'Setting the language...',
    initializingDownloads: 'Preparing downloads...',
    loadingSpaces: 'Loading spaces...',
    loadingPrompts: 'Loading prompts...',
    loadingAIServices: 'Loading AI services...',
    completed: 'Ready',
    phases: {
      critical: 'Starting',
      secondary: 'Loading your work',
      background: 'Finishing up',
      completed: 'Ready',
    },
  },
  side: {
    doc: 'Documentation',
    feedback: 'Feedback',
  },
}
