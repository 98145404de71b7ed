/*
 * Tells the user in French why an action is refused, delayed or done differently, and in most
 * cases what to do next. The texts concern tasks, devices, speed and the models folder. Similar
 * refusals stay apart because their remedies differ.
 */
import type { Translated } from '../locale-module'

/**
 * `modelHeldByDictation` needs dictation turned off or given another model, while `modelInUse`
 * only needs waiting. Of the microphone texts, the one ending in `Fallback` reports that the
 * default device has taken over; the one ending in `Disabled` asks the user to choose.
 * `{{backlog}}` is followed by "s", so it must be given in seconds: 12 reads "12 s de retard".
 * `modelPathInvalid` lists the permitted characters and must agree with the check behind it.
 */
export const warning: Translated<'warning'> = {
  deleteWaitingTask: 'Cet élément est dans la file d’attente et ne peut pas être supprimé pour le moment',
  deleteRunningTask: 'Cet élément est en cours de transcription. Arrêtez-la avant de le supprimer.',
  fileOrFolderNotExist: 'Le fichier ou le dossier n’existe pas',
  noTranscriptionHistory: 'Aucune transcription trouvée. Transcrivez d’abord le fichier.',
  manualCloseBeforeExit: 'Arrêtez la tâche en cours avant d’effectuer cette opération',
  downloadModelFirst: 'Téléchargez d’abord un modèle dans les paramètres',
  languageDetectFallbackModel: 'La détection de la langue est passée automatiquement à {{model}}',
  featureInProgress: 'Cette fonctionnalité est en cours de développement',
  inLoading: 'Veuillez patienter, chargement des données...',
  loginAndTry: 'Vous n’êtes pas connecté. Connectez-vous, puis réessayez',
  reachedUsageLimit: 'Cette fonctionnalité a atteint sa limite d’utilisation',
  taskInRunning: 'La tâche est en cours. Attendez qu’elle se termine pour réessayer',
  realtimeOverloaded:
    'L’appareil est surchargé ({{backlog}} s de retard). La transcription en temps réel peut être retardée et une partie du son peut être perdue.',
  adviceToSwitchGPU: 'Pour ce modèle, il est conseillé d’utiliser un GPU ou de choisir un modèle plus petit',
  adviceNoGPU: 'Aucun GPU détecté : la transcription peut se faire sur le processeur (performances réduites)',
  appNotFound: 'Aucune application trouvée. Vérifiez qu’elle est ouverte et qu’elle n’est pas en plein écran',
  microphoneDeviceDisconnectedFallback:
    'Le microphone actuel est indisponible. Le microphone par défaut est de nouveau utilisé.',
  microphoneDeviceDisconnectedDisabled: 'Le microphone actuel est indisponible. Choisissez-en un autre.',
  modelPathInUse:
    'Impossible de modifier le chemin des modèles pendant leur utilisation. Attendez la fin de la dictée et des transcriptions de fichiers et d’applications, puis réessayez.',
  modelPathInvalid:
    'Le chemin des modèles ne peut contenir que des lettres non accentuées, des chiffres, des deux-points, des barres obliques ou « - », sans espaces ni autres caractères spéciaux.',
  modelPathNested: 'Choisissez un dossier en dehors du dossier des modèles actuel.',
  modelFolderMissing:
    'Le dossier des modèles est introuvable. Branchez son disque, ou choisissez un autre dossier dans les paramètres.',
  modelHeldByDictation:
    'La dictée garde ce modèle prêt. Désactivez la dictée, ou choisissez-lui un autre modèle, puis réessayez.',
  modelInUse:
    'Ce modèle est en cours d’utilisation. Réessayez une fois sa transcription ou son téléchargement terminé.',
}
