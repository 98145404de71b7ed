/*
 * Russian labels for general actions such as close, copy and play, with verbs in the infinitive.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
  actions: {
    close: 'Закрыть',
    copy: 'Копировать',
    delete: 'Удалить',
    edit: 'Изменить',
    pause: 'Пауза',
    play: 'Воспроизвести',
    refresh: 'Обновить',
    selectAll: 'Выбрать всё',
  },
}
