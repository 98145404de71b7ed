/*
 * Russian labels of the media player's controls, captions and speed.
 */
import type { Translated } from '../locale-module'

/**
 * Обычная is feminine to go with Скорость, so another noun there changes it too. The states are
 * the abbreviations Вкл. and Выкл., which need no such agreement.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: 'Начать заново',
    rewind: 'Перемотать назад',
    fastForward: 'Перемотать вперёд',
    currentTime: 'Текущее время',
    seek: 'Позиция',
    volume: 'Громкость',
    mute: 'Выключить звук',
    unmute: 'Включить звук',
    enableCaptions: 'Показать субтитры',
    disableCaptions: 'Скрыть субтитры',
    enterFullscreen: 'Во весь экран',
    exitFullscreen: 'Выйти из полноэкранного режима',
    captions: 'Субтитры',
    pictureInPicture: 'Картинка в картинке',
    normal: 'Обычная',
    disabled: 'Выкл.',
    enabled: 'Вкл.',
  },
  settings: {
    speed: 'Скорость',
  },
}
