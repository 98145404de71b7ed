/*
 * Spanish texts for a window that could not start, with three ways to get help and a reload. Each
 * of copy, logs and report has a label, a working text and one text per outcome.
 */
import type { Translated } from '../locale-module'

/**
 * The names in windows begin with a capital article because they fit the start of headline: "La
 * ventana de dictado" as {{title}} gives "La ventana de dictado no se pudo iniciar".
 */
export const startupError: Translated<'startupError'> = {
  windows: {
    caption: 'La ventana de subtítulos',
    dictation: 'La ventana de dictado',
    global: 'La ventana de transcripción en directo',
  },
  headline: '{{title}} no se pudo iniciar',
  hint: 'Reinicia la aplicación e inténtalo de nuevo. Si sigue ocurriendo, consulta el registro.',
  copy: {
    label: 'Copiar diagnóstico',
    working: 'Copiando...',
    done: 'El diagnóstico se copió al portapapeles.',
    failed: 'No se pudo copiar. Copia el error a mano.',
  },
  logs: {
    label: 'Abrir carpeta de registros',
    working: 'Abriendo...',
    done: 'Se abrió la carpeta de registros.',
    failed: 'No se pudo abrir la carpeta de registros.',
  },
  report: {
    label: 'Comentarios y ayuda',
    working: 'Abriendo...',
    done: 'Se abrió la página de ayuda.',
    failed: 'No se pudo abrir la página de ayuda.',
  },
  reload: 'Recargar ventana',
}
