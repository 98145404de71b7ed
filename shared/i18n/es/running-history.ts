/*
 * Supplies the Spanish texts for a history of transcription runs: column headings, run states, a
 * filter and the actions on an entry.
 */
import type { Translated } from '../locale-module'

/**
 * The states "Fallida" and "Terminada" are feminine to agree with "transcripción". queued and
 * waiting are separate states with their own labels, and unfinished is kept apart from failed, so
 * none of these should be merged when rewording.
 */
export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: 'Acciones',
  },
  status: {
    queued: 'En cola',
    failed: 'Fallida',
    finished: 'Terminada',
    running: 'En curso',
    waiting: 'En espera',
    unfinished: 'Sin terminar',
  },
  filter: {
    all: 'Todo',
  },
  header: {
    language: 'Idioma',
    model: 'Modelo',
    duration: 'Tiempo empleado',
    status: 'Estado',
    useGPU: 'Ajustado para',
    runtime: 'Ajustado para',
    actions: 'Acciones',
    createdDate: 'Inicio',
    failedLog: 'Qué salió mal',
  },
  actions: {
    view: 'Ver la transcripción',
    copyFailedLog: 'Registro del fallo',
    useTranscription: 'Usar esta transcripción',
  },
  contextMenu: {
    openLocation: 'Mostrar en la carpeta',
  },
}
