/*
 * Supplies the Spanish texts for microphone recording, from its states and the question before
 * discarding to device and storage errors. A large part serves recovery: recordings interrupted
 * before they could be saved are listed with their details and can be recovered, deleted or left
 * for later.
 */
import type { Translated } from '../locale-module'

/**
 * Status and result words such as "Guardada", "Recuperada" and "Eliminada" are feminine because
 * they describe "la grabación"; reusing them for a masculine noun would break agreement. summary
 * and navSummary place {{count}} after a colon, so 1 and 4 both fit without a plural rule.
 * notInNotes reports a partial success: the file exists at {{filePath}} but did not reach the
 * notes, so the path has to be shown. The scenes keys tell where an interrupted recording came
 * from. Deferring keeps recordings, while discarding is final, which the confirmation text states.
 */
export const recording: Translated<'recording'> = {
  title: 'Grabar el micrófono',
  microphone: 'Micrófono',
  stopFirst: 'Detén la grabación antes de cerrar esta ventana.',
  discard: {
    title: '¿Eliminar esta grabación?',
    body: 'Se perderá todo lo grabado hasta ahora.',
    action: 'Eliminar',
    keep: 'Seguir grabando',
  },
  status: {
    idle: 'Listo',
    recording: 'Grabando',
    paused: 'En pausa',
    saving: 'Guardando',
    completed: 'Guardada',
  },
  messages: {
    recordingSaved: 'La grabación está en tus notas.',
  },
  errors: {
    noMicrophone: 'No se encontró ningún micrófono. Conecta uno e inténtalo de nuevo.',
    microphoneMuted:
      'El micrófono está silenciado y no se oye tu voz. Actívalo en los ajustes de sonido o en los auriculares.',
    microphoneGone: 'No hay ningún micrófono conectado y no se oye nada. Conecta uno para continuar.',
    noComputerSound:
      'No se puede acceder al sonido de este equipo. Comprueba sus ajustes de sonido e inténtalo de nuevo.',
    microphoneFailed:
      'No se pudo abrir el micrófono. Comprueba que esté conectado y que ningún otro programa lo bloquee.',
    notInNotes: 'La grabación se guardó como {{filePath}}, pero no se pudo añadir a tus notas.',
    saveDirectoryNotFolder: 'El lugar de tus grabaciones no es una carpeta',
    saveDirectoryNoPermission: 'Quillmere no puede escribir en la carpeta de tus grabaciones',
    recoveryDirectoryNotFolder: 'El lugar donde se protegen las grabaciones no es una carpeta',
    recoveryDirectoryNoPermission: 'Quillmere no puede escribir en la carpeta donde se protegen las grabaciones',
    storageFull: 'Queda muy poco espacio libre para una grabación',
  },
  startValidation: {
    changeSaveLocationBody: 'Elige otra carpeta, y tus grabaciones se guardarán allí a partir de ahora.',
    changeSaveLocationAction: 'Elegir una carpeta',
  },
  recovery: {
    title: 'Recuperar tus grabaciones',
    desc: 'Se interrumpieron antes de poder guardarse.',
    summary: 'En espera: {{count}}',
    note: 'Al recuperarlas se convierten en archivos que puedes reproducir. También puedes decidir más tarde: se conservan hasta entonces.',
    scenes: {
      microphoneRecord: 'Grabación del micrófono',
      appRecord: 'Grabación de una aplicación',
      realtimeMicrophone: 'Transcripción del micrófono en tiempo real',
      realtimeApp: 'Transcripción de una aplicación en tiempo real',
      globalRealtime: 'Transcripción del sistema en tiempo real',
    },
    lastError: 'Qué salió mal',
    targetFile: 'Nombre del archivo',
    saveLocation: 'Carpeta',
    tempFileSize: 'Tamaño',
    startTime: 'Inicio',
    defer: 'Decidir más tarde',
    recoverToOtherDirectory: 'Recuperar en…',
    recoverToOriginalDirectory: 'Guardar cada una en la carpeta prevista',
    discardSelected: 'Eliminar para siempre las grabaciones seleccionadas',
    buttonDelete: 'Eliminar',
    buttonRecover: 'Recuperar',
    discardConfirmTitle: '¿Eliminar las grabaciones seleccionadas?',
    discardConfirmBody: 'Después no se podrán recuperar.',
    recoverSuccess: 'Recuperada',
    discardSuccess: 'Eliminada',
    navLabel: 'Grabaciones interrumpidas',
    navSummary: 'Grabaciones interrumpidas: {{count}}',
  },
}
