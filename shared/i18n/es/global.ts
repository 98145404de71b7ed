/*
 * Supplies Spanish texts of general use: five introductory phrases, common action labels and a
 * completion status.
 */
import type { Translated } from '../locale-module'

/**
 * The introductory phrases are separate numbered keys, not an array, so adding or dropping one
 * changes the shape that the annotation checks.
 */
export const global: Translated<'global'> = {
  introduceTexts: {
    text1: 'Sigue una reunión sin sonido',
    text2: 'Lee cualquier vídeo mientras suena',
    text3: 'Conserva lo que dijo un podcast',
    text4: 'Entiende otro idioma',
    text5: 'El sonido no sale de este equipo',
  },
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
  status: {
    completed: 'Completado',
  },
}
