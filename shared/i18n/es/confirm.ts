/*
 * Spanish texts for the questions asked before an action that deletes, replaces, stops or
 * downloads something. Each entry is a title and a body, and the body carries the consequence the
 * user agrees to. The wording therefore has to follow what the action really does: if a deletion
 * starts to keep or remove more, its body must change with it. None of these texts holds a
 * placeholder, so they name no particular file or model.
 */
import type { Translated } from '../locale-module'

/**
 * Near-identical entries differ in what is lost, and swapping them would mislead the user.
 * removeMedia keeps the original media file, while removeMediaWithFile deletes it too. removeModel
 * promises that the model can be downloaded again, which removeUnpublishedModel denies.
 * removeChatQuestion takes its answer along, removeChatMessage takes every later message, and
 * clearChat empties the conversation but keeps it. The size in downloadCUDA is plain text, so it
 * must be edited by hand if the download changes. Imported by name, this constant hides the
 * browser's global confirm function.
 */
export const confirm: Translated<'confirm'> = {
  removeCommon: {
    title: '¿Seguro que quieres eliminarlo?',
    body: 'Esta operación no se puede deshacer, confírmala de nuevo',
  },
  removeChatMessage: {
    title: '¿Eliminar el mensaje?',
    body: 'También se eliminarán todos los mensajes posteriores',
  },
  removeChatQuestion: {
    title: '¿Eliminar la pregunta?',
    body: 'Su respuesta se eliminará con ella.',
  },
  clearChat: {
    title: '¿Eliminar todos los mensajes?',
    body: 'Se eliminarán todos los mensajes de esta conversación. La conversación se conserva.',
  },
  editChatMessage: {
    title: '¿Editar el mensaje?',
    body: 'Al editarlo se eliminarán los mensajes posteriores y se generará otra respuesta',
  },
  refreshChatMessage: {
    title: '¿Responder de nuevo?',
    body: 'La nueva respuesta sustituye a la anterior y a todos los mensajes posteriores.',
  },
  removeMedia: {
    title: '¿Seguro que quieres eliminarlo?',
    body: 'Se elimina la transcripción, con lo que hayas escrito junto a ella y las conversaciones sobre ella. El archivo multimedia original se conserva.',
  },
  removeMediaWithFile: {
    title: '¿Seguro que quieres eliminarlo?',
    body: 'Se elimina la transcripción, con lo que hayas escrito junto a ella, las conversaciones sobre ella y el archivo multimedia original. No se puede deshacer.',
  },
  watchCopyToNotesSourceDeleted: {
    title: 'Archivo de origen eliminado',
    body: 'El archivo de origen ya no existe. Solo se exportarán las transcripciones guardadas. ¿Continuar?',
  },
  removeModel: {
    title: '¿Seguro que quieres eliminarlo?',
    body: 'Se eliminará este modelo; podrás volver a descargarlo',
  },
  removeUnpublishedModel: {
    title: '¿Seguro que quieres eliminarlo?',
    body: 'Este modelo no se puede volver a descargar, porque no se ofrece públicamente. Sin otra copia de su archivo, se perderá.',
  },
  downloadModel: {
    title: 'Descarga primero el modelo',
    body: 'Para descargar un modelo hace falta conexión a internet. ¿Quieres descargarlo ahora?',
  },
  stop: {
    title: '¿Seguro que quieres detenerlo?',
    body: 'Se detendrá la tarea actual. ¿Quieres continuar?',
  },
  rebindFile: {
    title: 'No se encontró el archivo multimedia',
    body: 'El archivo multimedia ya no existe; puede que se haya eliminado o movido. ¿Quieres elegir otro archivo para vincularlo?',
  },
  rebindFileConfirm: {
    title: 'Confirmar la nueva vinculación',
    body: 'Se sustituirá el archivo multimedia vinculado a este proyecto. ¿Quieres continuar?',
  },
  login: {
    title: 'No has iniciado sesión',
    body: '¿Quieres iniciar sesión ahora?',
  },
  logout: {
    title: '¿Seguro que quieres cerrar sesión?',
    body: 'Se cerrará la sesión de esta cuenta. ¿Quieres continuar?',
  },
  downloadCUDA: {
    title: 'Descargar las bibliotecas CUDA',
    body: 'La biblioteca CUDA no se ha descargado. ¿Quieres descargarla ahora (435 MB)? Comprueba que tu tarjeta gráfica admite CUDA.',
  },
  moveModelToNewLocation: {
    title: 'Mover los modelos a la nueva ubicación',
    body: 'La ruta de los modelos ha cambiado. ¿Quieres mover los modelos existentes a la nueva ubicación?',
  },
  reset: {
    title: 'Restablecer los valores predeterminados',
    body: 'Todos los prompts se sustituyen por los predeterminados. Los que has escrito o cambiado se eliminan.',
  },
  cancelDownload: {
    title: 'Cancelar descarga',
    body: 'La descarga está en curso. ¿Seguro que quieres cancelarla?',
  },
}
