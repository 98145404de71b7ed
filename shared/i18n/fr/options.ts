/*
 * Gives the French labels for choice controls: the audio type filter, file actions, pick lists,
 * the microphone switch, the theme and the language.
 */
import type { Translated } from '../locale-module'

/**
 * `theme.auto` reads "Système", as it stands for the system's own setting, in line with
 * `microphone.followSystem`.
 */
export const options: Translated<'options'> = {
  audioType: {
    all: 'Tout',
    file: 'Fichiers',
    recording: 'Enregistrements',
    realtime: 'Temps réel',
    link: 'Liens',
  },
  file: {
    open: 'Ouvrir',
    copy: 'Copier le chemin',
    modify: 'Modifier',
  },
  form: {
    noOption: 'Aucune option',
    searchOption: 'Rechercher une option',
    pleaseSelectOption: 'Choisir une option',
    disabledTag: 'Indisponible',
  },
  microphone: {
    enable: 'Activer le microphone',
    disable: 'Couper le microphone',
    followSystem: 'Suivre le système',
    label: 'Microphone',
  },
  theme: {
    auto: 'Système',
    dark: 'Sombre',
    light: 'Clair',
  },
  language: 'Langue',
}
