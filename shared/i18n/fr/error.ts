/*
 * Collects the French sentences shown when an operation fails, from recording and transcription to
 * AI services, downloads and storage. The constant is also imported by messages.ts, which nests
 * it, so diskFull can be reached as messages.error.diskFull and a renamed key affects that path
 * too. Most entries are single sentences; the interruption texts come as Title and Body keys, and
 * fileNotExist is a small object with title and desc. The wording separates causes that need
 * different responses: diskFull asks for space to be freed, diskMissing reports an unconnected
 * disk, and libraryHeld says that the program itself keeps trying, so it asks nothing of the user.
 */
import type { Translated } from '../locale-module'

/**
 * Interruption texts are divided by source (application, system-wide sound, microphone) and by
 * cause, with BySystem variants for a locked screen or sleep. Not every Body has its own Title:
 * filmInterruptedBody, captureInterruptedLikelySystemKillBody and
 * globalCaptureInterruptedBySystemBody need one from elsewhere. Some bodies promise that data
 * survived: the LikelySystemKill and globalCaptureInterruptedBody texts say received sound was
 * saved, and filmInterruptedBody says the recording is kept. Show those only where that holds. The
 * 25 Go limit is fixed text, not a parameter. With name "entretien.mp3", noSoundInFile reads «
 * Aucun son n’a pu être lu dans entretien.mp3 ».
 */
export const error: Translated<'error'> = {
  pleaseTryAgain: 'Un problème est survenu pendant cette opération, veuillez réessayer',
  somethingWentWrong: 'Une erreur s’est produite, veuillez réessayer plus tard.',
  somethingFailed: 'Une erreur s’est produite. Vous pouvez signaler le problème ou redémarrer l’application',
  startRecordingFailed: 'Échec de l’enregistrement. Actualisez la liste des applications et réessayez',
  displayAudioTrackMissing:
    'Aucun son système n’a été détecté pour la fenêtre choisie. Vérifiez que la fenêtre partagée émet du son, puis réessayez.',
  failToChangeLanguage: 'Impossible de changer de langue',
  translateFailed: 'Échec de la traduction. Réessayez ou changez de service',
  noSoundInFile: 'Aucun son n’a pu être lu dans {{name}}',
  convertFfmpegFailed: 'Un problème est survenu lors de la conversion du format audio',
  stopWhisperStreamFailed:
    'Un problème inconnu est survenu à l’arrêt de la transcription en temps réel, veuillez réessayer',
  pauseFailed: 'Impossible de mettre en pause la transcription en temps réel',
  continueFailed: 'Impossible de reprendre la transcription en temps réel',
  transcribeFailed: 'Échec de la transcription, veuillez réessayer plus tard',
  taskAlreadyRunning: 'La tâche est déjà en cours, attendez qu’elle se termine.',
  fileNotExist: {
    title: 'Le fichier n’existe pas',
    desc: 'Vérifiez votre fichier multimédia',
  },
  alreadyInQueue:
    'Cette tâche est dans la file d’attente. Attendez la fin de la tâche en cours avant d’en lancer une autre',
  downloadFailed: 'Échec du téléchargement, veuillez réessayer plus tard',
  offline: 'La connexion réseau a été coupée',
  recordSaveFailed: 'Impossible de sauvegarder le fichier de l’enregistrement',
  checkUpdateFailed:
    'La recherche de mises à jour a échoué. Si le problème persiste, téléchargez la dernière version sur le site officiel',
  accessAIFailed: 'Un problème est survenu lors de l’accès à l’IA, veuillez réessayer plus tard',
  accessAiServiceFailed: 'Impossible d’accéder au service d’IA, vérifiez son état',
  accessAiServiceModelFailed: 'Impossible de charger le modèle actuel, vérifiez qu’il est bien chargé',
  listModelFailed: 'Impossible d’obtenir la liste des modèles, vérifiez la baseUrl',
  getListDataFailed: 'Impossible d’obtenir la liste, veuillez réessayer plus tard',
  loadModelFailed: 'Impossible de charger le modèle. Vérifiez son fichier et réessayez',
  invalidModel: 'Ce modèle vocal est absent ou endommagé. Téléchargez-le à nouveau dans les paramètres.',
  languageDetectionFailed: 'Échec de la détection de la langue, veuillez réessayer',
  captureInterruptedTitle: 'Capture de l’application interrompue',
  captureInterruptedBody:
    'La source de la transcription d’application en temps réel a été interrompue. Causes fréquentes : verrouillage de l’écran, veille, économiseur d’écran, fermeture ou changement de la fenêtre partagée, modification de l’autorisation d’enregistrement de l’écran. Choisissez de nouveau la fenêtre et recommencez.',
  filmInterruptedBody:
    'L’enregistrement a été interrompu. Causes fréquentes : fenêtre fermée, écran verrouillé ou mise en veille. Ce qui a été enregistré jusque-là est conservé.',
  captureInterruptedLikelySystemKillBody:
    'Le système a interrompu la capture du son. La session a été arrêtée et le son déjà reçu a été sauvegardé. Sous macOS, un espace disque insuffisant peut mettre fin au flux audio de ScreenCaptureKit : vérifiez s’il reste moins de 25 Go, libérez de l’espace, puis recommencez.',
  captureInterruptedBySystemTitle: 'Un changement d’état du système a interrompu la capture',
  captureInterruptedBySystemBody:
    'Un verrouillage de l’écran ou une mise en veille a interrompu la capture de l’application pendant cette session. Déverrouillez ou réveillez le système, choisissez de nouveau la fenêtre et recommencez.',
  globalCaptureInterruptedTitle: 'Transcription globale en temps réel arrêtée',
  globalCaptureInterruptedBody:
    'La capture du son du système pour la transcription globale a été interrompue. La session a été arrêtée et le son déjà reçu a été sauvegardé. Avant de recommencer, vérifiez l’autorisation d’enregistrement de l’écran, la sortie audio et l’état de l’écran partagé.',
  globalCaptureInterruptedBySystemBody:
    'Un verrouillage de l’écran ou une mise en veille a interrompu la capture du son du système pour la transcription globale. Déverrouillez ou réveillez le système, puis recommencez.',
  microphoneInterruptedTitle: 'Capture du microphone interrompue',
  microphoneInterruptedBody:
    'La capture du microphone a été interrompue. Causes fréquentes : verrouillage de l’écran, veille, microphone débranché ou modification de son autorisation. Vérifiez le périphérique d’entrée et recommencez.',
  microphoneInterruptedBySystemTitle: 'Un changement d’état du système a interrompu la capture du microphone',
  microphoneInterruptedBySystemBody:
    'Un verrouillage de l’écran ou une mise en veille a interrompu la capture du microphone pendant cette session. Déverrouillez ou réveillez le système, vérifiez le périphérique d’entrée et recommencez.',
  copyFailed: 'Le texte n’a pas pu être copié',
  memoryFull: 'La mémoire ne suffit pas pour ce modèle. Choisissez-en un plus petit ou fermez d’autres programmes.',
  diskFull: 'Le disque est plein. Libérez de l’espace, puis réessayez.',
  libraryHeld: 'Quillmere ne peut pas écrire dans sa bibliothèque pour le moment et continue d’essayer.',
  diskMissing: 'Le disque du dossier choisi n’est pas connecté',
  pathNotAllowed: 'Quillmere n’a pas accès à ce fichier ou à ce dossier. Veuillez le choisir de nouveau.',
}
