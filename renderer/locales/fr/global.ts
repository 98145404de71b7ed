/*
 * French labels for general actions such as closing, copying and deleting, typed by
 * `Translated<'global'>`.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
  actions: {
    close: 'Fermer',
    copy: 'Copier',
    delete: 'Supprimer',
    edit: 'Modifier',
    pause: 'Pause',
    play: 'Lire',
    refresh: 'Actualiser',
    selectAll: 'Tout sélectionner',
  },
}
