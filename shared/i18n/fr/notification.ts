/*
 * Describes in French how longer operations progress: signing in, starting a model, preparing
 * dictation, saving a recording and fetching CUDA libraries. Most groups follow the same course, a
 * title, then start, then success or failed.
 */
import type { Translated } from '../locale-module'

/**
 * Code that handles the groups alike must allow for downloadCUDA, which has just title and failed.
 * The saveRecording group adds three processing texts, chosen by what is being prepared: plain
 * audio, compressed audio, or audio with video.
 */
export const notification: Translated<'notification'> = {
  login: {
    title: 'Vérification de la connexion',
    start: 'Vérification des identifiants, veuillez patienter',
    success: 'Identifiants vérifiés',
    failed: 'Échec de la connexion, veuillez réessayer plus tard',
  },
  runModel: {
    title: 'Lancer le modèle',
    start: 'Le modèle de transcription met un peu de temps à démarrer, veuillez patienter',
    success: 'Le modèle a démarré et fonctionne normalement',
    failed: 'Un problème est survenu pendant l’exécution du modèle, veuillez réessayer',
  },
  dictation: {
    title: 'Moteur de dictée',
    start: 'Préparation du moteur de dictée, veuillez patienter',
    success: 'Le moteur de dictée est prêt',
    failed: 'Impossible de démarrer le moteur de dictée, veuillez réessayer',
  },
  saveRecording: {
    title: 'Sauvegarder l’enregistrement',
    start: 'La sauvegarde de l’enregistrement prend un peu de temps, veuillez patienter',
    success: 'L’enregistrement a été sauvegardé',
    failed: 'L’enregistrement n’a pas pu être sauvegardé',
    processingAudio: 'Arrêt et sauvegarde de l’enregistrement, préparation du fichier audio',
    processingCompressedAudio: 'Arrêt et sauvegarde de l’enregistrement, compression du son',
    processingAudioVideo: 'Arrêt et sauvegarde de l’enregistrement, préparation des fichiers audio et vidéo',
  },
  downloadCUDA: {
    title: 'Télécharger les bibliothèques CUDA',
    failed: 'Le téléchargement a échoué',
  },
}
