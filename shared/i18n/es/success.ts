/*
 * Spanish messages for actions that succeeded, as a flat object typed by the success namespace.
 */
import type { Translated } from '../locale-module'

/**
 * Only the two language messages take a value. With "francés" for {{language}}, the first reads
 * "Idioma detectado: francés"; the second adds that the language was also updated.
 */
export const success: Translated<'success'> = {
  copySuccess: 'Copiado al portapapeles',
  deleteSuccess: 'Eliminado correctamente',
  modelDeleteSuccess: 'Modelo eliminado',
  exportSuccess: 'Archivo exportado',
  downloadSuccess: 'Descarga completada',
  feedbackSuccess: 'Enviado correctamente',
  saveSuccess: 'Guardado correctamente',
  modifySuccess: 'Modificado correctamente',
  logoutSuccess: 'Sesión cerrada',
  operationSuccess: 'Operación realizada',
  accessAiServiceSuccess: 'El servicio de IA funciona con normalidad',
  fileRebindSuccess: 'Archivo vinculado de nuevo',
  languageDetected: 'Idioma detectado: {{language}}',
  languageDetectedAndUpdated: 'Idioma detectado y actualizado: {{language}}',
}
