/*
 * Russian texts for recording a window or screen to video, including the refusal to close while
 * recording.
 */
import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: 'Запись приложения',
  selectApp: 'Выберите окно или экран',
  selectAppTip:
    'На видео попадёт только то, что вы выберете здесь, вместе со звуком. Свёрнутых окон в списке может не быть.',
  stopFirst: 'Остановите запись, прежде чем закрывать это окно.',
  recordingCompleted: 'Ваше видео',
}
