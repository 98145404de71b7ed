/*
 * Holds the French texts for downloading speech models and for importing a model already on disk.
 * Failures are split by what the user can do next, such as checking the connection, freeing space
 * or choosing another folder, with unknownError covering the rest, including a damaged file.
 * Import has its own refusals, since no network is involved there.
 */
import type { Translated } from '../locale-module'

/**
 * Tokens in double braces must keep their exact names, because values are matched to them by name:
 * with size "120 Mo", unfinished reads « 120 Mo d’un téléchargement inachevé sont sur le disque. »
 * The import texts separate a bad file (notAModel) from an unrecognised name (unknownFile), and
 * moveNote warns that the original file is moved, not copied. As import is a reserved word,
 * download.import works but destructuring it needs a new name.
 */
export const download: Translated<'download'> = {
  errors: {
    networkError: 'La source du téléchargement est injoignable. Vérifiez votre connexion et réessayez.',
    requestTimeout: 'La source du téléchargement a mis trop de temps à répondre. Veuillez réessayer.',
    proxyError: 'Le proxy est injoignable ou a refusé la demande. Vérifiez ses paramètres.',
    permissionDenied:
      'Quillmere n’a pas le droit d’écrire dans ce dossier. Choisissez-en un autre ou modifiez ses droits.',
    insufficientSpace: 'Il n’y a pas assez de place sur le disque. Libérez de l’espace et réessayez.',
    fileNotFound: 'La source du téléchargement n’a pas ce fichier.',
    refused: 'La source du téléchargement a refusé la demande. Veuillez réessayer plus tard.',
    unknownError: 'Le téléchargement a échoué ou est arrivé endommagé. Veuillez réessayer.',
  },
  title: 'Téléchargements',
  description: 'Suivez, annulez et relancez les téléchargements de modèles.',
  downloadStatus: 'État du téléchargement',
  sections: {
    active: 'En cours et inachevés',
  },
  status: {
    downloading: 'En cours',
    completed: 'Terminé',
    failed: 'Échec',
    cancelled: 'Annulé',
    pending: 'En attente',
  },
  actions: {
    cancel: 'Annuler',
    retry: 'Réessayer',
  },
  emptyState: {
    title: 'Aucun téléchargement',
    description: 'La progression des modèles que vous téléchargez s’affiche ici.',
    action: 'Parcourir les modèles',
  },
  import: {
    notAModel: 'Ce fichier n’est pas un modèle Whisper, ou il en manque une partie.',
    importing: 'Importation du modèle...',
    button: 'Importer',
    hint: 'Un modèle Whisper que vous avez déjà en fichier .bin n’a pas besoin d’être téléchargé.',
    fromFile: 'Importer un fichier de modèle',
    onlyByImport: 'Pas de téléchargement public. Si vous avez {{fileName}}, importez-le.',
    moveNote: 'Un fichier importé est déplacé dans le dossier des modèles.',
    done: '{{model}} a été importé',
    unknownFile:
      'Le nom de ce fichier ne correspond à aucun modèle connu. Rendez-lui son nom de publication, par exemple ggml-base.bin.',
    alreadyThere: 'Ce modèle est déjà dans le dossier des modèles.',
    failed: 'Le modèle n’a pas pu être importé',
  },
  unfinished: '{{size}} d’un téléchargement inachevé sont sur le disque.',
  settingNotApplied: 'Le réglage n’a pas pu être appliqué',
  completedHint: 'Le téléchargement est terminé',
  moveModels: {
    move: 'Les déplacer',
    moving: 'Déplacement des modèles...',
  },
}
