/*
 * Holds German wording for introduction lines, common actions and a status.
 */
import type { Translated } from '../locale-module'

/**
 * Importing this under its own name hides Node's global object in that module; globalThis still
 * reaches it.
 */
export const global: Translated<'global'> = {
  introduceTexts: {
    text1: 'Einem Meeting ohne Ton folgen',
    text2: 'Bei jedem Video mitlesen',
    text3: 'Festhalten, was ein Podcast sagte',
    text4: 'Eine andere Sprache verstehen',
    text5: 'Der Ton bleibt auf diesem Computer',
  },
  actions: {
    close: 'Schließen',
    copy: 'Kopieren',
    delete: 'Löschen',
    edit: 'Bearbeiten',
    pause: 'Pause',
    play: 'Abspielen',
    refresh: 'Aktualisieren',
    selectAll: 'Alles auswählen',
  },
  status: {
    completed: 'Fertig',
  },
}
