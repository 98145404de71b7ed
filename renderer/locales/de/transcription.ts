/*
 * German labels for the media player, from playback and volume to captions, fullscreen and speed.
 */
import type { Translated } from '../locale-module'

/**
 * `An` and `Aus` do not inflect, so they fit whatever setting they stand beside.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: 'Neu starten',
    rewind: 'Zurückspulen',
    fastForward: 'Vorspulen',
    currentTime: 'Aktuelle Zeit',
    seek: 'Position',
    volume: 'Lautstärke',
    mute: 'Ton aus',
    unmute: 'Ton an',
    enableCaptions: 'Untertitel einblenden',
    disableCaptions: 'Untertitel ausblenden',
    enterFullscreen: 'Vollbild',
    exitFullscreen: 'Vollbild beenden',
    captions: 'Untertitel',
    pictureInPicture: 'Bild im Bild',
    normal: 'Normal',
    disabled: 'Aus',
    enabled: 'An',
  },
  settings: {
    speed: 'Geschwindigkeit',
  },
}
