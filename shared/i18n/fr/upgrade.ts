/*
 * Asks in French for consent to delete old real-time models that the new engine cannot run.
 */
import type { Translated } from '../locale-module'

/**
 * `warning` limits the deletion: Whisper models, recordings and notes stay as they are. `hint`
 * names the section "Téléchargements", so it must match the label shown in the settings.
 */
export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: 'Vos modèles temps réel sont à remplacer',
    subtitle: 'Quillmere a un nouveau moteur de transcription en temps réel',
    description:
      'Votre dossier contient des modèles d’une version précédente, que le nouveau moteur ne peut pas exécuter.',
    benefits: {
      title: 'Ce qu’apportent les nouveaux modèles',
      moreLanguages: 'Plus de langues',
      betterPerformance: 'Une reconnaissance plus rapide',
      improvedAccuracy: 'Moins d’erreurs',
    },
    warning: {
      title: 'Les anciens modèles seront supprimés',
      description: 'Vos modèles Whisper, vos enregistrements et vos notes ne changent pas.',
    },
    hint: 'Les paramètres s’ouvrent ensuite. Vous y trouverez les nouveaux modèles sous Téléchargements.',
    confirm: 'Supprimer les anciens modèles',
    processing: 'Suppression...',
  },
}
