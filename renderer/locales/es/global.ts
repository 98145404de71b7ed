/*
 * Spanish labels for general actions such as closing, copying and deleting, typed by
 * `Translated<'global'>`.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
  actions: {
    close: 'Cerrar',
    copy: 'Copiar',
    delete: 'Eliminar',
    edit: 'Editar',
    pause: 'Pausar',
    play: 'Reproducir',
    refresh: 'Actualizar',
    selectAll: 'Seleccionar todo',
  },
}
