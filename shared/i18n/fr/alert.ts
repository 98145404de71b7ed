/*
 * French texts for general alerts, such as a lost network, work in progress and unsaved changes.
 */
import type { Translated } from '../locale-module'

/**
 * confirm.discard repeats the verb of warning.unsavedChanges, so question and button should keep
 * the same word. virtualMicrophone only voices a suspicion.
 */
export const alert: Translated<'alert'> = {
  confirm: {
    discard: 'Abandonner',
  },
  error: {
    networkError: 'Le réseau est injoignable',
  },
  info: {
    loading: 'Chargement...',
    uploading: 'Envoi...',
  },
  stop: {
    title: 'Transcription en cours',
    body: 'Arrêtez la transcription avant de fermer cette fenêtre.',
  },
  virtualMicrophone: 'Ce microphone semble virtuel. Il ne captera peut-être pas votre voix.',
  warning: {
    title: 'Attention',
    unsavedChanges: 'Des modifications ne sont pas enregistrées. Les abandonner ?',
  },
}
