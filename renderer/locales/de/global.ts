/*
 * German labels for general actions such as closing, copying and deleting, typed by
 * `Translated<'global'>`.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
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
}
