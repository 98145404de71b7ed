/*
 * Holds the Spanish failure texts, from short one-line notices to longer explanations of why a
 * capture stopped. Most entries are plain strings that pair what went wrong with a next step, such
 * as trying again or freeing space. The interruption texts are split into separate Title and Body
 * keys, with variants for application, microphone and whole-system capture. The object is exported
 * once but reaches the locale by two routes: index.ts lists it directly, and messages.ts nests it
 * under its own error key, so an edit here shows up in both places.
 */
import type { Translated } from '../locale-module'

/**
 * fileNotExist is an object with title and desc, unlike its neighbours, so it must be read one
 * level deeper. The {{name}} slot in noSoundInFile has to keep its spelling because it is filled
 * by name: with "clase.mp3" the text reads "No se pudo leer ningún sonido de clase.mp3". Not every
 * interruption Body has a Title of its own: filmInterruptedBody,
 * captureInterruptedLikelySystemKillBody and globalCaptureInterruptedBySystemBody stand without
 * one. The BySystem variants blame a locked screen or suspended computer, while the general ones
 * list several possible causes. The 25 GB figure is literal text, not a slot.
 */
export const error: Translated<'error'> = {
  pleaseTryAgain: 'Hubo un problema con esta operación, inténtalo de nuevo',
  somethingWentWrong: 'Algo salió mal, inténtalo más tarde.',
  somethingFailed: 'Algo salió mal. Puedes informar del problema o reiniciar la aplicación',
  startRecordingFailed: 'La grabación ha fallado. Actualiza la lista de aplicaciones e inténtalo de nuevo',
  displayAudioTrackMissing:
    'No se detectó audio del sistema en la ventana elegida. Comprueba que la ventana compartida reproduce sonido e inténtalo de nuevo.',
  failToChangeLanguage: 'No se pudo cambiar el idioma',
  translateFailed: 'La traducción ha fallado. Inténtalo de nuevo o cambia de servicio',
  noSoundInFile: 'No se pudo leer ningún sonido de {{name}}',
  convertFfmpegFailed: 'Hubo un problema al convertir el formato de audio',
  stopWhisperStreamFailed:
    'Hubo un problema desconocido al detener la transcripción en tiempo real, inténtalo de nuevo',
  pauseFailed: 'No se pudo pausar la transcripción en tiempo real',
  continueFailed: 'No se pudo reanudar la transcripción en tiempo real',
  transcribeFailed: 'La transcripción ha fallado, inténtalo más tarde',
  taskAlreadyRunning: 'La tarea ya está en curso, espera a que termine.',
  fileNotExist: {
    title: 'El archivo no existe',
    desc: 'Comprueba tu archivo multimedia',
  },
  alreadyInQueue: 'Esta tarea está en la lista de espera. Espera a que termine la tarea en curso antes de iniciar otra',
  downloadFailed: 'La descarga ha fallado, inténtalo más tarde',
  offline: 'Se ha perdido la conexión de red',
  recordSaveFailed: 'No se pudo guardar el archivo de la grabación',
  checkUpdateFailed:
    'No se pudieron buscar actualizaciones. Si el problema continúa, descarga la última versión desde el sitio web oficial',
  accessAIFailed: 'Hubo un problema al acceder a la IA, inténtalo más tarde',
  accessAiServiceFailed: 'No se pudo acceder al servicio de IA, comprueba su estado',
  accessAiServiceModelFailed: 'No se pudo cargar el modelo actual, comprueba que esté cargado',
  listModelFailed: 'No se pudo obtener la lista de modelos, comprueba la baseUrl',
  getListDataFailed: 'No se pudo obtener la lista, inténtalo más tarde',
  loadModelFailed: 'No se pudo cargar el modelo. Comprueba su archivo e inténtalo de nuevo',
  invalidModel: 'Este modelo de voz falta o está dañado. Descárgalo de nuevo en los ajustes.',
  languageDetectionFailed: 'No se pudo detectar el idioma, inténtalo de nuevo',
  captureInterruptedTitle: 'Captura de la aplicación interrumpida',
  captureInterruptedBody:
    'Se interrumpió la fuente de la transcripción de la aplicación en tiempo real. Suele deberse al bloqueo de pantalla, la suspensión, el salvapantallas, el cierre o cambio de la ventana compartida o un cambio en el permiso de grabación de pantalla. Vuelve a elegir la ventana y empieza de nuevo.',
  filmInterruptedBody:
    'La grabación se interrumpió. Suele deberse a que se cerró la ventana, se bloqueó la pantalla o el equipo entró en suspensión. Lo grabado hasta entonces se guarda.',
  captureInterruptedLikelySystemKillBody:
    'El sistema interrumpió la captura de audio. La sesión se ha detenido y se ha guardado el audio recibido hasta ahora. En macOS, la falta de espacio en disco puede cortar el flujo de audio de ScreenCaptureKit; comprueba si quedan menos de 25 GB, libera espacio y empieza de nuevo.',
  captureInterruptedBySystemTitle: 'Un cambio de estado del sistema interrumpió la captura',
  captureInterruptedBySystemBody:
    'Durante la sesión se bloqueó la pantalla o se suspendió el equipo, por lo que se interrumpió la captura de la aplicación. Desbloquea o reactiva el sistema, vuelve a elegir la ventana y empieza de nuevo.',
  globalCaptureInterruptedTitle: 'Transcripción global en tiempo real detenida',
  globalCaptureInterruptedBody:
    'Se interrumpió la captura del audio del sistema para la transcripción global. La sesión se ha detenido y se ha guardado el audio recibido hasta ahora. Antes de empezar de nuevo, comprueba el permiso de grabación de pantalla, la salida de audio y el estado de la pantalla compartida.',
  globalCaptureInterruptedBySystemBody:
    'Durante la sesión se bloqueó la pantalla o se suspendió el equipo, por lo que se interrumpió la captura del audio del sistema para la transcripción global. Desbloquea o reactiva el sistema y empieza de nuevo.',
  microphoneInterruptedTitle: 'Captura del micrófono interrumpida',
  microphoneInterruptedBody:
    'Se interrumpió la captura del micrófono. Suele deberse al bloqueo de pantalla, la suspensión, la desconexión del micrófono o un cambio en su permiso. Comprueba el dispositivo de entrada y empieza de nuevo.',
  microphoneInterruptedBySystemTitle: 'Un cambio de estado del sistema interrumpió la captura del micrófono',
  microphoneInterruptedBySystemBody:
    'Durante la sesión se bloqueó la pantalla o se suspendió el equipo, por lo que se interrumpió la captura del micrófono. Desbloquea o reactiva el sistema, comprueba el dispositivo de entrada y empieza de nuevo.',
  copyFailed: 'No se pudo copiar el texto',
  memoryFull: 'No hay memoria suficiente para este modelo. Elige uno más pequeño o cierra otros programas.',
  diskFull: 'El disco está lleno. Libera espacio e inténtalo de nuevo.',
  libraryHeld: 'Quillmere no puede escribir en su biblioteca en este momento y lo sigue intentando.',
  diskMissing: 'La unidad con la carpeta elegida no está conectada',
  pathNotAllowed: 'Quillmere no tiene acceso a este archivo o carpeta. Vuelve a elegirlo.',
}
