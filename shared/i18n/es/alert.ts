/*
 * Spanish texts for short notices. The stop text gives an instruction, to end the transcription
 * before closing the window, whereas warning.unsavedChanges asks a question that confirm.discard
 * can answer.
 */
import type { Translated } from '../locale-module'

/**
 * In a module that imports it by name, this constant hides the browser's global alert function.
 */
export const alert: Translated<'alert'> = {
  confirm: {
    discard: 'Descartar',
  },
  error: {
    networkError: 'No se puede acceder a la red',
  },
  info: {
    loading: 'Cargando...',
    uploading: 'Subiendo...',
  },
  stop: {
    title: 'Aún se está transcribiendo',
    body: 'Detén la transcripción antes de cerrar esta ventana.',
  },
  virtualMicrophone: 'Parece un micrófono virtual. Puede que no capte tu voz.',
  warning: {
    title: 'Advertencia',
    unsavedChanges: 'Hay cambios sin guardar. ¿Quieres descartarlos?',
  },
}
