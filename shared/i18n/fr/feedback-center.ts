/*
 * Provides the French texts for feedback conversations: writing, reading replies, attaching images
 * and closing a thread. Older comments answered by e-mail and users who are not signed in get
 * explanations of their own.
 */
import type { Translated } from '../locale-module'

/**
 * The count stands after a colon so that one sentence fits any number: « réponses non lues : 1 »
 * and « réponses non lues : 5 » both read correctly. The keys under types are capitalised, and
 * lookups must match that case.
 */
export const feedbackCenter: Translated<'feedbackCenter'> = {
  title: 'Commentaires',
  unreadSummary: 'Commentaires, réponses non lues : {{count}}',
  types: {
    Advice: 'Suggestion',
    Issue: 'Problème',
    Demand: 'Souhait',
  },
  threads: 'Conversations',
  submit: 'Envoyer',
  newFeedback: 'Nouveau commentaire',
  emptyTitle: 'Aucun commentaire',
  emptyDescription: 'Dites-nous ce qui vous manque ou ce qui n’a pas marché. Nos réponses apparaîtront ici.',
  selectThread: 'Choisissez une conversation',
  selectThreadHint: 'Ses messages s’afficheront ici.',
  markCompleted: 'Marquer comme terminée',
  markCompletedConfirmDescription: 'La conversation prend fin, et plus personne ne peut y écrire.',
  selectedAttachments: 'Images',
  selectedAttachmentsHint: 'Les images sont envoyées avec votre texte.',
  attachImage: 'Joindre des images',
  attachedLog: 'Journal joint',
  placeholder: 'Écrire une réponse…',
  loadFailedTitle: 'Impossible de charger les conversations',
  loadFailedDescription: 'Vérifiez votre connexion, puis actualisez.',
  legacyEmailTitle: 'Réponse par e-mail',
  legacyEmailDescription:
    'Ce commentaire n’a pas de messages ici. Si nous y avons répondu, la réponse a été envoyée à votre adresse e-mail.',
  originalFeedback: 'Votre commentaire',
  emailFollowUpTitle: 'Vous n’êtes pas connecté',
  emailFollowUpDescription: 'Connectez-vous d’abord, pour que nous puissions vous répondre ici.',
}
