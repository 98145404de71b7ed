/*
 * Supplies the French texts for spaces, which keep the notes of one project or subject together:
 * creating, editing, searching, switching and deleting them, and moving notes between them.
 * Several texts promise what happens to notes and watched folders, so they have to change together
 * with that behaviour.
 */
import type { Translated } from '../locale-module'

/**
 * The two blocked switches differ. Running links must be finished or cancelled first, whereas
 * files of watched folders may be stopped, and then start over from the beginning. The limits are
 * written out as 20 and 50 characters "au plus", so a name of 20 is still accepted and one of 21
 * is too long; they must agree with the check that shows them. `defaultWorkspaceDescription` and
 * `confirmDeleteMessage` make the same promise, that notes of a deleted space move to the default
 * one.
 */
export const space: Translated<'space'> = {
  messages: {
    switchFailed: 'L’espace n’a pas pu être changé. Veuillez réessayer.',
    moveToSpaceSuccess: 'Déplacé vers {{spaceName}}',
    saveFailed: 'L’espace n’a pas pu être enregistré. Veuillez réessayer.',
    removeFailed: 'L’espace n’a pas pu être supprimé. Veuillez réessayer.',
  },
  switchConfirm: {
    linkBlockedTitle: 'Des liens sont encore en cours de transcription',
    linkBlockedBody:
      'Liens de cet espace encore en cours : {{count}}. Terminez-les ou annulez-les avant de changer d’espace.',
    goHandleLinkTasks: 'Voir les liens',
    watchBlockedTitle: 'Des fichiers sont encore en cours de transcription',
    watchBlockedBody:
      'Fichiers des dossiers surveillés de cet espace en cours de transcription : {{count}}. Changer d’espace les arrête. À votre retour, leur transcription reprendra du début.',
    stopAndSwitch: 'Arrêter et changer',
    stayInCurrentSpace: 'Rester ici',
  },
  workspace: 'Espace',
  defaultWorkspace: 'Espace par défaut',
  actions: {
    moveToSpace: 'Déplacer vers un espace',
  },
  selectWorkspace: 'Choisir un espace',
  dialogSubtitle:
    'Un espace réunit les notes d’un même projet ou sujet. Ses dossiers surveillés sont en pause tant que vous êtes dans un autre.',
  createNewSpace: 'Nouvel espace',
  editSpace: 'Modifier l’espace',
  addSpace: 'Créer l’espace',
  searchSpaces: 'Rechercher un espace',
  noSpacesFound: 'Aucun espace ne correspond',
  noSpacesFoundDescription: 'Essayez un autre mot, ou créez un espace.',
  footerText: 'Pour déplacer une note vers un autre espace, faites un clic droit dessus dans la liste des notes.',
  defaultBadge: 'Par défaut',
  selectedSpace: 'Actuel',
  fileCount: 'Notes : {{count}}',
  defaultWorkspaceDescription: 'Toujours présent. Il recueille aussi les notes des espaces que vous supprimez.',
  noDescription: 'Aucune description',
  spaceName: 'Nom',
  spaceDescription: 'Description',
  workspaceNameLabel: 'Changez le nom de cet espace, ou ce à quoi il sert.',
  workspaceNamePlaceholder: 'Entretiens',
  descriptionPlaceholder: 'Qu’est-ce qui va dans cet espace ?',
  spaceNameRequired: 'Donnez un nom à l’espace.',
  spaceNameTooLong: 'Le nom peut avoir 20 caractères au plus.',
  spaceNameExists: 'Un autre espace porte déjà ce nom.',
  spaceDescriptionTooLong: 'La description peut avoir 50 caractères au plus.',
  confirmDelete: 'Supprimer cet espace ?',
  confirmDeleteMessage:
    'Ses notes sont gardées : elles passent dans l’espace par défaut. Ses dossiers surveillés sont mis en pause.',
}
