/*
 * Spanish labels for the media player, from playback and volume to captions, fullscreen and speed.
 */
import type { Translated } from '../locale-module'

/**
 * `Activados` and `Desactivados` are masculine plural, in agreement with `Subtítulos`. Beside a
 * singular or feminine noun they would read wrong.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: 'Reiniciar',
    rewind: 'Retroceder',
    fastForward: 'Avanzar',
    currentTime: 'Tiempo actual',
    seek: 'Posición',
    volume: 'Volumen',
    mute: 'Silenciar',
    unmute: 'Activar sonido',
    enableCaptions: 'Mostrar subtítulos',
    disableCaptions: 'Ocultar subtítulos',
    enterFullscreen: 'Pantalla completa',
    exitFullscreen: 'Salir de pantalla completa',
    captions: 'Subtítulos',
    pictureInPicture: 'Imagen en imagen',
    normal: 'Normal',
    disabled: 'Desactivados',
    enabled: 'Activados',
  },
  settings: {
    speed: 'Velocidad',
  },
}
