/*
 * French labels of the media player: its buttons, sliders, captions and speed.
 */
import type { Translated } from '../locale-module'

/**
 * Normale has the feminine form that goes with Vitesse, and Activés and Désactivés the plural that
 * goes with Sous-titres, so a reworded noun changes them too.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: 'Recommencer',
    rewind: 'Reculer',
    fastForward: 'Avancer',
    currentTime: 'Temps écoulé',
    seek: 'Position',
    volume: 'Volume',
    mute: 'Couper le son',
    unmute: 'Rétablir le son',
    enableCaptions: 'Afficher les sous-titres',
    disableCaptions: 'Masquer les sous-titres',
    enterFullscreen: 'Passer en plein écran',
    exitFullscreen: 'Quitter le plein écran',
    captions: 'Sous-titres',
    pictureInPicture: 'Image dans l’image',
    normal: 'Normale',
    disabled: 'Désactivés',
    enabled: 'Activés',
  },
  settings: {
    speed: 'Vitesse',
  },
}
