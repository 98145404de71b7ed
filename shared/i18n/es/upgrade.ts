/*
 * Spanish texts for one dialog that asks to delete live transcription models the new engine cannot
 * run.
 */
import type { Translated } from '../locale-module'

/**
 * The warning limits what is lost: Whisper models, recordings and notes stay. Keep it true if the
 * deletion changes. The hint names the settings section Descargas, so both wordings must agree.
 */
export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: 'Hay que sustituir tus modelos de tiempo real',
    subtitle: 'Quillmere tiene un nuevo motor para la transcripción en tiempo real',
    description: 'Tu carpeta de modelos tiene modelos de una versión anterior, que el nuevo motor no puede ejecutar.',
    benefits: {
      title: 'Lo que aportan los nuevos modelos',
      moreLanguages: 'Más idiomas',
      betterPerformance: 'Reconocimiento más rápido',
      improvedAccuracy: 'Menos errores',
    },
    warning: {
      title: 'Se eliminarán los modelos antiguos',
      description: 'Tus modelos de Whisper, grabaciones y notas quedan como están.',
    },
    hint: 'A continuación se abren los ajustes. Allí encontrarás los nuevos modelos, en Descargas.',
    confirm: 'Eliminar los modelos antiguos',
    processing: 'Eliminando...',
  },
}
