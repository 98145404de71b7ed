/*
 * Holds the Russian texts for live transcription of a chosen sound source, from picking it to the
 * final state.
 */
import type { Translated } from '../locale-module'

/**
 * The group keys do not mirror their labels: playing is shown as «Программы» and app as «Окна».
 * finishing differs from stopped in that the last words are still being written.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: 'Расшифровка в реальном времени',
  selectApp: 'Выберите, что слушать',
  selectAppTip: 'Расшифровывается только звук того, что вы выберете здесь. Свёрнутых окон в списке может не быть.',
  everything: 'Всё, что воспроизводит компьютер',
  playingHint: 'Программа появляется здесь, как только начинает что-то воспроизводить.',
  reselectWindow: 'Выбрать другое',
  group: {
    screen: 'Экраны',
    playing: 'Программы',
    app: 'Окна',
  },
  settings: {
    scene: 'Сценарий',
  },
  status: {
    ready: 'Готово к запуску',
    selectSource: 'Выберите источник',
    starting: 'Запуск',
    inProgress: 'Идёт запись',
    listening: 'Слушаю',
    paused: 'Пауза',
    finishing: 'Дописываются последние слова',
    stopped: 'Остановлено',
    finished: 'Завершено',
    disconnected: 'Отключено',
  },
}
