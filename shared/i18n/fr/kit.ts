/*
 * French labels for general-purpose interface controls such as tag fields, date pickers and window
 * buttons.
 */
import type { Translated } from '../locale-module'

/**
 * With tag "réunion", removeTag reads « Retirer réunion ».
 */
export const kit: Translated<'kit'> = {
  addTags: 'Ajouter des mots-clés...',
  removeTag: 'Retirer {{tag}}',
  clearTags: 'Retirer tous les mots-clés',
  increase: 'Augmenter',
  decrease: 'Diminuer',
  pickDate: 'Choisir une date',
  removeImage: 'Retirer l’image',
  notifications: 'Notifications',
  confirmations: 'Confirmations',
  minimize: 'Réduire',
  maximize: 'Agrandir',
  restore: 'Restaurer',
}
