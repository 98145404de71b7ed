/*
 * Holds the German texts for notifications that follow a longer operation from its start to its
 * outcome. Four of the groups share the keys title, start, success and failed, so one operation
 * can be reported by moving from one text to the next under a fixed title.
 */
import type { Translated } from '../locale-module'

/**
 * The groups are not uniform. saveRecording adds three processing texts for audio, compressed
 * audio and audio with video, while downloadCUDA has just title and failed, so code that handles
 * groups alike can't count on start or success there.
 */
export const notification: Translated<'notification'> = {
  login: {
    title: 'Anmeldung prüfen',
    start: 'Die Anmeldedaten werden geprüft, bitte warten',
    success: 'Die Anmeldedaten wurden bestätigt',
    failed: 'Die Anmeldung ist fehlgeschlagen, bitte versuchen Sie es später erneut',
  },
  runModel: {
    title: 'Modell starten',
    start: 'Das Transkriptionsmodell braucht etwas Zeit zum Starten, bitte warten',
    success: 'Das Modell wurde gestartet und läuft',
    failed: 'Beim Ausführen des Modells gab es ein Problem, bitte versuchen Sie es erneut',
  },
  dictation: {
    title: 'Diktiermodul',
    start: 'Das Diktiermodul wird vorbereitet, bitte warten',
    success: 'Das Diktiermodul ist bereit',
    failed: 'Das Diktiermodul konnte nicht gestartet werden, bitte versuchen Sie es erneut',
  },
  saveRecording: {
    title: 'Aufnahme speichern',
    start: 'Das Speichern der Aufnahme dauert einen Moment, bitte warten',
    success: 'Die Aufnahme wurde gespeichert',
    failed: 'Die Aufnahme konnte nicht gespeichert werden',
    processingAudio: 'Die Aufnahme wird beendet und gespeichert, die Audiodatei wird vorbereitet',
    processingCompressedAudio: 'Die Aufnahme wird beendet und gespeichert, der Ton wird komprimiert',
    processingAudioVideo: 'Die Aufnahme wird beendet und gespeichert, Audio- und Videodatei werden vorbereitet',
  },
  downloadCUDA: {
    title: 'CUDA-Bibliotheken herunterladen',
    failed: 'Der Download ist fehlgeschlagen',
  },
}
