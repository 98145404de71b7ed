/*
 * Words the French side of live transcription of computer sound: choosing a source, the groups in
 * the source list and the states of a session.
 */
import type { Translated } from '../locale-module'

/**
 * `finishing` tells the reader that the last words are still being written, so it must stay
 * distinct from `stopped` and `finished`. `playingHint` explains why a silent program is absent
 * from the list.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: 'Transcription en temps réel',
  selectApp: 'Choisissez qui écouter',
  selectAppTip:
    'Seul le son de ce que vous choisissez ici est transcrit. Les fenêtres réduites peuvent manquer dans la liste.',
  everything: 'Tout ce que joue l’ordinateur',
  playingHint: 'Un programme apparaît ici dès qu’il joue quelque chose.',
  reselectWindow: 'Choisir une autre source',
  group: {
    screen: 'Écrans',
    playing: 'Programmes',
    app: 'Fenêtres',
  },
  settings: {
    scene: 'Scène',
  },
  status: {
    ready: 'Prêt',
    selectSource: 'Choisir une source',
    starting: 'Démarrage',
    inProgress: 'Enregistrement',
    listening: 'À l’écoute',
    paused: 'En pause',
    finishing: 'Écriture des derniers mots',
    stopped: 'Arrêté',
    finished: 'Terminé',
    disconnected: 'Déconnecté',
  },
}
