/*
 * Spanish texts for model downloads: their progress, the reasons they fail, and importing a model
 * file that the user already has. Each error names a different cause, such as the network, the
 * proxy, the disk or the source, because the remedy differs. Import is worded as the way round a
 * missing public download, and its own errors concern the file and its name.
 */
import type { Translated } from '../locale-module'

/**
 * {{size}} has no unit beside it, so the value must bring one: "1,2 GB" gives "Hay 1,2 GB de una
 * descarga sin terminar en el disco." The text moveNote warns that an imported file is moved, not
 * copied, and has to change if that behaviour does. The key import is a reserved word: it works as
 * a property name, but destructuring it needs another variable name.
 */
export const download: Translated<'download'> = {
  errors: {
    networkError: 'No se puede acceder al origen de la descarga. Comprueba tu conexión e inténtalo de nuevo.',
    requestTimeout: 'El origen de la descarga tardó demasiado en responder. Inténtalo de nuevo.',
    proxyError: 'No se puede acceder al proxy, o rechazó la petición. Comprueba sus ajustes.',
    permissionDenied: 'Quillmere no puede escribir en esta carpeta. Elige otra o cambia sus permisos.',
    insufficientSpace: 'No hay suficiente espacio en el disco. Libera espacio e inténtalo de nuevo.',
    fileNotFound: 'El origen de la descarga no tiene este archivo.',
    refused: 'El origen de la descarga rechazó la petición. Inténtalo de nuevo más tarde.',
    unknownError: 'La descarga falló o llegó dañada. Inténtalo de nuevo.',
  },
  title: 'Descargas',
  description: 'Sigue, cancela y repite las descargas de modelos.',
  downloadStatus: 'Estado de la descarga',
  sections: {
    active: 'En curso y sin terminar',
  },
  status: {
    downloading: 'Descargando',
    completed: 'Completada',
    failed: 'Fallida',
    cancelled: 'Cancelada',
    pending: 'En espera',
  },
  actions: {
    cancel: 'Cancelar',
    retry: 'Reintentar',
  },
  emptyState: {
    title: 'No hay descargas',
    description: 'Aquí verás el progreso de los modelos que descargues.',
    action: 'Ver modelos',
  },
  import: {
    notAModel: 'Este archivo no es un modelo de Whisper, o le falta una parte.',
    importing: 'Importando el modelo...',
    button: 'Importar',
    hint: 'Un modelo de Whisper que ya tengas como archivo .bin no necesita descarga.',
    fromFile: 'Importar un archivo de modelo',
    onlyByImport: 'No hay descarga pública. Si tienes {{fileName}}, impórtalo.',
    moveNote: 'Un archivo importado se mueve a la carpeta de modelos.',
    done: '{{model}} se ha importado',
    unknownFile:
      'El nombre de este archivo no es el de ningún modelo conocido. Dale el nombre con que se publicó, como ggml-base.bin.',
    alreadyThere: 'Este modelo ya está en la carpeta de modelos.',
    failed: 'No se pudo importar el modelo',
  },
  unfinished: 'Hay {{size}} de una descarga sin terminar en el disco.',
  settingNotApplied: 'No se pudo aplicar el ajuste',
  completedHint: 'La descarga ha terminado',
  moveModels: {
    move: 'Moverlos',
    moving: 'Moviendo los modelos...',
  },
}
