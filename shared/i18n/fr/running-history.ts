/*
 * Labels in French a table of past and current transcriptions, with its states, headings, filter
 * and actions.
 */
import type { Translated } from '../locale-module'

/**
 * "Terminée" and "Inachevée" are feminine, unlike "Terminé" in `realtimeApp.status`, so the state
 * texts can't simply be swapped. `queued` and `waiting` are separate states and need separate
 * words.
 */
export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: 'Actions',
  },
  status: {
    queued: 'En file',
    failed: 'Échec',
    finished: 'Terminée',
    running: 'En cours',
    waiting: 'En attente',
    unfinished: 'Inachevée',
  },
  filter: {
    all: 'Tout',
  },
  header: {
    language: 'Langue',
    model: 'Modèle',
    duration: 'Temps mis',
    status: 'État',
    useGPU: 'Appareil',
    runtime: 'Appareil',
    actions: 'Actions',
    createdDate: 'Début',
    failedLog: 'Ce qui n’a pas marché',
  },
  actions: {
    view: 'Voir la transcription',
    copyFailedLog: 'Journal de l’échec',
    useTranscription: 'Utiliser cette transcription',
  },
  contextMenu: {
    openLocation: 'Montrer dans le dossier',
  },
}
