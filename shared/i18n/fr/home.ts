/*
 * Carries the French start-page texts: a heading, a set of cards that each start one way of
 * working, and the messages of the file drop area. Each card has the same three fields, title,
 * desc and buttonText, so one piece of layout can serve them all.
 */
import type { Translated } from '../locale-module'

/**
 * Three cards share the button « Démarrer la transcription », so their titles must tell
 * microphone, application and system sound apart. The drop texts follow the drag: idle before it,
 * accept or reject while a file hovers. With formats "MP3, WAV", supportedFormats reads « Prend en
 * charge MP3, WAV et d’autres formats ». The subtitle promises that files stay on this computer,
 * so it depends on how transcription works.
 */
export const home: Translated<'home'> = {
  title: 'Transformez la parole en texte',
  subtitle: 'Les fichiers sont transcrits sur cet ordinateur et ne le quittent jamais.',
  header: {
    toolbar: 'Barre d’outils de l’accueil',
  },
  mainCards: {
    files: {
      title: 'Transcrire des fichiers',
      desc: 'Transcrire les fichiers audio et vidéo courants',
      buttonText: 'Choisir des fichiers',
    },
    realTime: {
      title: 'Transcription du micro en temps réel',
      desc: 'Transcrire le son du microphone en temps réel',
      buttonText: 'Démarrer la transcription',
    },
    recording: {
      title: 'Enregistrement',
      desc: 'Enregistrer le son du microphone',
      buttonText: 'Démarrer l’enregistrement',
    },
    recordApp: {
      title: 'Enregistrer des applications',
      desc: 'Enregistrer le son et l’image d’une application',
      buttonText: 'Enregistrer l’application',
    },
    batch: {
      title: 'Transcription par lot',
      desc: 'Transcrire plusieurs fichiers à la fois',
      buttonText: 'Préparer la transcription',
    },
    realTimeApp: {
      title: 'Transcription d’application en temps réel',
      desc: 'Transcrire le son d’une application en temps réel',
      buttonText: 'Démarrer la transcription',
    },
    global: {
      title: 'Transcription globale en temps réel',
      desc: 'Transcrire le son du système en temps réel',
      buttonText: 'Démarrer la transcription',
    },
    dictation: {
      title: 'Dictée',
      desc: 'Convertir la parole en texte et la saisir pour vous en temps réel',
      buttonText: 'Dictée',
    },
  },
  idleDragTitle: 'Glissez-déposez des fichiers multimédias pour les transcrire.',
  browseHint: 'Ou cliquez ici pour les choisir.',
  acceptDragTitle: 'Relâchez le fichier pour lancer la transcription.',
  rejectDragTitle: 'Format non pris en charge. Déposez un fichier multimédia compatible.',
  notMediaFiles: 'Ignoré : ni audio ni vidéo',
  supportedFormats: 'Prend en charge {{formats}} et d’autres formats',
  moreFormats: 'etc.',
}
