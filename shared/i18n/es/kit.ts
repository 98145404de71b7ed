/*
 * Supplies the Spanish labels of small reusable controls, such as tag, number and date inputs and
 * window buttons.
 */
import type { Translated } from '../locale-module'

/**
 * removeTag names its target through {{tag}}: "viaje" gives "Quitar viaje".
 */
export const kit: Translated<'kit'> = {
  addTags: 'Añadir etiquetas...',
  removeTag: 'Quitar {{tag}}',
  clearTags: 'Quitar todas las etiquetas',
  increase: 'Aumentar',
  decrease: 'Disminuir',
  pickDate: 'Elegir una fecha',
  removeImage: 'Quitar la imagen',
  notifications: 'Notificaciones',
  confirmations: 'Confirmaciones',
  minimize: 'Minimizar',
  maximize: 'Maximizar',
  restore: 'Restaurar',
}
