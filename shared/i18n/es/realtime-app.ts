/*
 * Supplies the Spanish texts for live transcription of a chosen sound source: picking a screen,
 * program or window, then following the session through its states.
 */
import type { Translated } from '../locale-module'

/**
 * Under group, the key app is labelled "Ventanas" and playing is labelled "Programas", so go by
 * the text and not the key when changing a label. finishing covers the stretch in which the last
 * words are still being written, before the finished state.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: 'Transcripción en tiempo real',
  selectApp: 'Elige a quién escuchar',
  selectAppTip:
    'Solo se transcribe el sonido de lo que elijas aquí. Las ventanas minimizadas pueden faltar en la lista.',
  everything: 'Todo lo que suena en el equipo',
  playingHint: 'Un programa aparece aquí en cuanto reproduce algo.',
  reselectWindow: 'Elegir otra fuente',
  group: {
    screen: 'Pantallas',
    playing: 'Programas',
    app: 'Ventanas',
  },
  settings: {
    scene: 'Escena',
  },
  status: {
    ready: 'Listo',
    selectSource: 'Elige una fuente',
    starting: 'Iniciando',
    inProgress: 'Grabando',
    listening: 'Escuchando',
    paused: 'En pausa',
    finishing: 'Escribiendo las últimas palabras',
    stopped: 'Detenido',
    finished: 'Terminado',
    disconnected: 'Desconectado',
  },
}
