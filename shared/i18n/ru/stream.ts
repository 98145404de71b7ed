/*
 * Holds the Russian texts for live transcription and its captions, including window options and
 * caption styles.
 */
import type { Translated } from '../locale-module'

/**
 * startTip quotes the button «Начать», so the two must stay worded alike. backgroundOpacity names
 * opacity, not transparency.
 */
export const stream: Translated<'stream'> = {
  startTip: 'Нажмите «Начать» и говорите. Ваши слова появятся здесь.',
  endTip: 'Когда вы остановите расшифровку, текст и запись станут заметкой.',
  alwaysOnTop: 'Поверх всех окон',
  autoScrollTip: 'Прокрутка следует за текстом',
  backgroundOpacity: 'Непрозрачность',
  captionStyleFocusTooltip: 'Стиль: простой',
  captionStyleKaraokeTooltip: 'Стиль: с подсветкой',
  captionTip: 'Субтитры поверх других окон',
  title: 'Расшифровка в реальном времени',
  useDetailMode: 'Показывать время',
  subtitleExamples: 'Субтитры появятся здесь, как только кто-нибудь заговорит',
}
