/*
 * Supplies the Spanish labels of shared choices: recording types, file actions, select fields,
 * microphone, theme and language.
 */
import type { Translated } from '../locale-module'

/**
 * Both theme.auto ("Sistema") and microphone.followSystem ("Seguir al sistema") mean that the
 * system setting decides, so neither names a fixed theme or device.
 */
export const options: Translated<'options'> = {
  audioType: {
    all: 'Todo',
    file: 'Archivos',
    recording: 'Grabaciones',
    realtime: 'Tiempo real',
    link: 'Enlaces',
  },
  file: {
    open: 'Abrir',
    copy: 'Copiar ruta',
    modify: 'Cambiar',
  },
  form: {
    noOption: 'No hay opciones',
    searchOption: 'Buscar opciones',
    pleaseSelectOption: 'Elige una opción',
    disabledTag: 'No disponible',
  },
  microphone: {
    enable: 'Activar el micrófono',
    disable: 'Desactivar el micrófono',
    followSystem: 'Seguir al sistema',
    label: 'Micrófono',
  },
  theme: {
    auto: 'Sistema',
    dark: 'Oscuro',
    light: 'Claro',
  },
  language: 'Idioma',
}
