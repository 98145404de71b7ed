/*
 * Confirms in French that an action has succeeded.
 */
import type { Translated } from '../locale-module'

/**
 * General texts such as "Suppression effectuée" describe the action, so they fit an item of either
 * gender. `languageDetectedAndUpdated` claims more than `languageDetected`: the language was also
 * changed.
 */
export const success: Translated<'success'> = {
  copySuccess: 'Copié dans le presse-papiers',
  deleteSuccess: 'Suppression effectuée',
  modelDeleteSuccess: 'Modèle supprimé',
  exportSuccess: 'Fichier exporté',
  downloadSuccess: 'Téléchargement terminé',
  feedbackSuccess: 'Envoi effectué',
  saveSuccess: 'Enregistrement effectué',
  modifySuccess: 'Modification effectuée',
  logoutSuccess: 'Déconnexion effectuée',
  operationSuccess: 'Opération réussie',
  accessAiServiceSuccess: 'Le service d’IA fonctionne normalement',
  fileRebindSuccess: 'Le fichier a été relié',
  languageDetected: 'Langue détectée : {{language}}',
  languageDetectedAndUpdated: 'Langue détectée et mise à jour : {{language}}',
}
