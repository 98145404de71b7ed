/*
 * Shared French words for common buttons, plus short introductory lines.
 */
import type { Translated } from '../locale-module'

/**
 * The key delete is a reserved word: global.actions.delete works, but destructuring it needs
 * another name.
 */
export const global: Translated<'global'> = {
  introduceTexts: {
    text1: 'Suivre une réunion sans le son',
    text2: 'Lire n’importe quelle vidéo',
    text3: 'Garder ce que dit un podcast',
    text4: 'Comprendre une autre langue',
    text5: 'Le son reste sur cet ordinateur',
  },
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
  status: {
    completed: 'Terminé',
  },
}
