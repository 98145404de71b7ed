/*
 * Groups the Spanish message texts by kind, joining short headings written here with four whole
 * sections imported from their own modules.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * The nested notification object holds one heading per message kind and is separate from the
 * notification section that index.ts lists. The other four entries are references to the imported
 * objects, not copies, so their texts are edited in their own modules.
 */
export const messages: Translated<'messages'> = {
  notification: {
    success: 'Operación completada',
    warning: 'Advertencia',
    error: 'Acción necesaria',
    info: 'Información',
    loading: 'Procesando',
  },
  warning,
  success,
  error,
  confirm,
}
