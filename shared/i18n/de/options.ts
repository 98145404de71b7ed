/*
 * Provides short German labels for filters, file actions, select fields, the microphone choice and
 * the theme.
 */
import type { Translated } from '../locale-module'

/**
 * Most entries sit in a group, but language is a plain string at the top level, so it is read
 * directly and has no subkeys.
 */
export const options: Translated<'options'> = {
  audioType: {
    all: 'Alle',
    file: 'Dateien',
    recording: 'Aufnahmen',
    realtime: 'Echtzeit',
    link: 'Links',
  },
  file: {
    open: 'Öffnen',
    copy: 'Pfad kopieren',
    modify: 'Ändern',
  },
  form: {
    noOption: 'Keine Optionen',
    searchOption: 'Optionen durchsuchen',
    pleaseSelectOption: 'Option auswählen',
    disabledTag: 'Nicht verfügbar',
  },
  microphone: {
    enable: 'Mikrofon einschalten',
    disable: 'Mikrofon ausschalten',
    followSystem: 'Wie im System',
    label: 'Mikrofon',
  },
  theme: {
    auto: 'System',
    dark: 'Dunkel',
    light: 'Hell',
  },
  language: 'Sprache',
}
