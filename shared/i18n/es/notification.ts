/*
 * Supplies the Spanish texts of notifications that follow a longer operation from start to result.
 * Login, starting a model and preparing dictation each have a title and one text for the start,
 * success and failure.
 */
import type { Translated } from '../locale-module'

/**
 * The groups are not uniform. downloadCUDA has only title and failed, so code that reads start or
 * success from a group cannot count on finding them there. saveRecording adds three processing
 * texts, which tell apart preparing audio, compressing audio, and preparing audio together with
 * video.
 */
export const notification: Translated<'notification'> = {
  login: {
    title: 'Verificación del inicio de sesión',
    start: 'Verificando los datos de acceso, espera un momento',
    success: 'Datos de acceso verificados',
    failed: 'No se pudo iniciar sesión, inténtalo más tarde',
  },
  runModel: {
    title: 'Ejecutar el modelo',
    start: 'El modelo de transcripción tarda un poco en iniciarse, espera un momento',
    success: 'El modelo se ha iniciado y funciona con normalidad',
    failed: 'Hubo un problema al ejecutar el modelo, inténtalo de nuevo',
  },
  dictation: {
    title: 'Motor de dictado',
    start: 'Preparando el motor de dictado, espera un momento',
    success: 'El motor de dictado está listo',
    failed: 'No se pudo iniciar el motor de dictado, inténtalo de nuevo',
  },
  saveRecording: {
    title: 'Guardar grabación',
    start: 'Guardar la grabación llevará un poco de tiempo, espera un momento',
    success: 'La grabación se ha guardado',
    failed: 'No se pudo guardar la grabación',
    processingAudio: 'Deteniendo y guardando la grabación, preparando el archivo de audio',
    processingCompressedAudio: 'Deteniendo y guardando la grabación, comprimiendo el audio',
    processingAudioVideo: 'Deteniendo y guardando la grabación, preparando los archivos de audio y vídeo',
  },
  downloadCUDA: {
    title: 'Descargar las bibliotecas CUDA',
    failed: 'La descarga ha fallado',
  },
}
