/*
 * Spanish warnings for actions that are refused, delayed or carried out in another way than asked.
 * They form one flat object, and most say what to do next. Two take values: {{model}} names a
 * model and {{backlog}} is a number of seconds.
 */
import type { Translated } from '../locale-module'

/**
 * Several pairs look alike but call for different steps. A waiting item cannot be deleted for now,
 * while a running one must be stopped first. One microphone text reports a switch to the default
 * device, the other asks for a choice. modelInUse needs only patience, but modelHeldByDictation
 * needs dictation turned off or given another model. modelPathInvalid spells out the permitted
 * characters, so it must follow the path check. A backlog of 12 reads "12 s de retraso".
 */
export const warning: Translated<'warning'> = {
  deleteWaitingTask: 'Este elemento está en la cola y no se puede eliminar por ahora',
  deleteRunningTask: 'Este elemento se está transcribiendo. Detén la transcripción antes de eliminarlo.',
  fileOrFolderNotExist: 'El archivo o la carpeta no existe',
  noTranscriptionHistory: 'No hay ninguna transcripción. Transcribe primero el archivo.',
  manualCloseBeforeExit: 'Detén la tarea actual antes de realizar esta operación',
  downloadModelFirst: 'Descarga primero un modelo en los ajustes',
  languageDetectFallbackModel: 'La detección de idioma cambió automáticamente a {{model}}',
  featureInProgress: 'Esta función está en desarrollo, llegará pronto',
  inLoading: 'Espera un momento, cargando datos...',
  loginAndTry: 'No has iniciado sesión. Inicia sesión e inténtalo de nuevo',
  reachedUsageLimit: 'Esta función ha alcanzado su límite de uso',
  taskInRunning: 'La tarea está en curso. Espera a que termine para intentarlo de nuevo',
  realtimeOverloaded:
    'El dispositivo está sobrecargado ({{backlog}} s de retraso). La transcripción en tiempo real puede demorarse y perderse parte del audio.',
  adviceToSwitchGPU: 'Para este modelo se recomienda usar una GPU o cambiar a uno más pequeño',
  adviceNoGPU: 'No se detectó ninguna GPU; la transcripción puede usar la CPU (el rendimiento puede bajar)',
  appNotFound: 'No se encontró la aplicación. Comprueba que esté abierta y no esté en pantalla completa',
  microphoneDeviceDisconnectedFallback:
    'El micrófono actual no está disponible. Se ha vuelto al micrófono predeterminado.',
  microphoneDeviceDisconnectedDisabled: 'El micrófono actual no está disponible. Elige otro micrófono.',
  modelPathInUse:
    'No se puede cambiar la ruta de los modelos mientras están en uso. Espera a que terminen el dictado y las transcripciones de archivos y aplicaciones.',
  modelPathInvalid:
    'La ruta de los modelos solo puede contener letras del alfabeto inglés, números, dos puntos, barras o «-», sin espacios ni otros caracteres especiales.',
  modelPathNested: 'Elige una carpeta fuera de la carpeta de modelos actual.',
  modelFolderMissing: 'La carpeta de modelos no está. Conecta su disco o elige otra carpeta en los ajustes.',
  modelHeldByDictation:
    'El dictado mantiene listo este modelo. Desactiva el dictado o elige otro modelo para él, e inténtalo de nuevo.',
  modelInUse: 'Este modelo está en uso. Inténtalo de nuevo cuando termine su transcripción o descarga.',
}
