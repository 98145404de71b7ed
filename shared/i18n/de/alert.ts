/*
 * Gives the German texts of short notices and warnings: loading and uploading, an unreachable
 * network, unsaved changes, a microphone that looks virtual, and a window to be closed while a
 * transcription still runs.
 */
import type { Translated } from '../locale-module'

export const alert: Translated<'alert'> = {
  confirm: {
    discard: 'Verwerfen',
  },
  error: {
    networkError: 'Das Netzwerk ist nicht erreichbar',
  },
  info: {
    loading: 'Wird geladen...',
    uploading: 'Wird hochgeladen...',
  },
  stop: {
    title: 'Transkription läuft noch',
    body: 'Stoppen Sie die Transkription, bevor Sie dieses Fenster schließen.',
  },
  virtualMicrophone: 'Das sieht nach einem virtuellen Mikrofon aus. Es nimmt Ihre Stimme vielleicht nicht auf.',
  warning: {
    title: 'Warnung',
    unsavedChanges: 'Es gibt ungespeicherte Änderungen. Möchten Sie sie verwerfen?',
  },
}
