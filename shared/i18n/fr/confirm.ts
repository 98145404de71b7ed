/*
 * French questions asked before an action that deletes, replaces, stops or downloads something.
 * Each entry is a title with a body, so one dialog can show any of them. The body carries the
 * consequences, and it must match what the action really does, because the user decides by it.
 * Several titles are identical, which leaves the body as the only way to tell those questions
 * apart.
 */
import type { Translated } from '../locale-module'

/**
 * removeMedia keeps the original media file, while removeMediaWithFile deletes it too. removeModel
 * promises that the model can be downloaded again; removeUnpublishedModel warns that it cannot.
 * Editing a message drops all later ones and creates a new answer, and refreshChatMessage replaces
 * the answer as well as what follows it. rebindFile offers to link another file, then
 * rebindFileConfirm asks before the link is replaced. The size in downloadCUDA is fixed text, so
 * it has to be updated by hand when the download changes.
 */
export const confirm: Translated<'confirm'> = {
  removeCommon: {
    title: 'Voulez-vous vraiment supprimer ?',
    body: 'Cette opération est irréversible, veuillez la confirmer',
  },
  removeChatMessage: {
    title: 'Supprimer le message ?',
    body: 'Tous les messages suivants seront aussi supprimés',
  },
  removeChatQuestion: {
    title: 'Supprimer la question ?',
    body: 'Sa réponse sera supprimée avec elle.',
  },
  clearChat: {
    title: 'Supprimer tous les messages ?',
    body: 'Tous les messages de cette discussion seront supprimés. La discussion elle-même reste.',
  },
  editChatMessage: {
    title: 'Modifier le message ?',
    body: 'La modification supprimera tous les messages suivants et générera une nouvelle réponse',
  },
  refreshChatMessage: {
    title: 'Répondre de nouveau ?',
    body: 'La nouvelle réponse remplace l’ancienne et tous les messages suivants.',
  },
  removeMedia: {
    title: 'Voulez-vous vraiment supprimer ?',
    body: 'La transcription est supprimée, avec ce que vous avez écrit à côté et les discussions à son sujet. Le fichier multimédia d’origine est conservé.',
  },
  removeMediaWithFile: {
    title: 'Voulez-vous vraiment supprimer ?',
    body: 'La transcription est supprimée définitivement, avec ce que vous avez écrit à côté, les discussions à son sujet et le fichier multimédia d’origine.',
  },
  watchCopyToNotesSourceDeleted: {
    title: 'Fichier source supprimé',
    body: 'Le fichier source n’existe plus. Seules les transcriptions enregistrées seront exportées. Continuer ?',
  },
  removeModel: {
    title: 'Voulez-vous vraiment supprimer ?',
    body: 'Ce modèle sera supprimé ; vous pourrez le télécharger de nouveau',
  },
  removeUnpublishedModel: {
    title: 'Voulez-vous vraiment supprimer ?',
    body: 'Ce modèle ne pourra pas être téléchargé de nouveau, car il n’est proposé nulle part publiquement. Sans autre copie de son fichier, il sera perdu.',
  },
  downloadModel: {
    title: 'Téléchargez d’abord le modèle',
    body: 'Le téléchargement nécessite une connexion à Internet. Voulez-vous télécharger le modèle maintenant ?',
  },
  stop: {
    title: 'Voulez-vous vraiment arrêter ?',
    body: 'La tâche en cours sera arrêtée. Voulez-vous continuer ?',
  },
  rebindFile: {
    title: 'Fichier multimédia introuvable',
    body: 'Le fichier multimédia n’existe plus ; il a peut-être été supprimé ou déplacé. Voulez-vous en relier un autre ?',
  },
  rebindFileConfirm: {
    title: 'Confirmer le nouveau fichier',
    body: 'Le fichier multimédia lié à ce projet sera remplacé. Voulez-vous continuer ?',
  },
  login: {
    title: 'Vous n’êtes pas connecté',
    body: 'Voulez-vous vous connecter maintenant ?',
  },
  logout: {
    title: 'Voulez-vous vraiment vous déconnecter ?',
    body: 'Vous serez déconnecté de ce compte. Voulez-vous continuer ?',
  },
  downloadCUDA: {
    title: 'Télécharger les bibliothèques CUDA',
    body: 'La bibliothèque CUDA n’est pas encore téléchargée. Voulez-vous la télécharger maintenant (435 Mo) ? Vérifiez que votre carte graphique prend en charge CUDA.',
  },
  moveModelToNewLocation: {
    title: 'Déplacer les modèles vers le nouvel emplacement',
    body: 'Le chemin des modèles a changé. Voulez-vous y déplacer les modèles existants ?',
  },
  reset: {
    title: 'Rétablir les valeurs par défaut',
    body: 'Tous les prompts sont remplacés par ceux par défaut. Ceux que vous avez écrits ou modifiés sont supprimés.',
  },
  cancelDownload: {
    title: 'Annuler le téléchargement',
    body: 'Le téléchargement est en cours. Voulez-vous vraiment l’annuler ?',
  },
}
