/*
 * Provides the German column headings, status names and actions for the list of past and current
 * transcription runs.
 */
import type { Translated } from '../locale-module'

/**
 * Different keys can share one text: queued and waiting both read "Wartet", useGPU and runtime
 * both read "Gerät". The shown text therefore can't be used to tell such states or columns apart.
 */
export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: 'Aktionen',
  },
  status: {
    queued: 'Wartet',
    failed: 'Fehlgeschlagen',
    finished: 'Beendet',
    running: 'Läuft',
    waiting: 'Wartet',
    unfinished: 'Unfertig',
  },
  filter: {
    all: 'Alle',
  },
  header: {
    language: 'Sprache',
    model: 'Modell',
    duration: 'Benötigte Zeit',
    status: 'Status',
    useGPU: 'Gerät',
    runtime: 'Gerät',
    actions: 'Aktionen',
    createdDate: 'Begonnen',
    failedLog: 'Was schiefging',
  },
  actions: {
    view: 'Transkript ansehen',
    copyFailedLog: 'Fehlerprotokoll',
    useTranscription: 'Diese Transkription verwenden',
  },
  contextMenu: {
    openLocation: 'Im Ordner anzeigen',
  },
}
