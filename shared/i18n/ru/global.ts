/*
 * Collects general Russian wording that is not tied to one feature: introductory lines, common
 * actions and a completion label.
 */
import type { Translated } from '../locale-module'

/**
 * The five introduceTexts are separate keys, not an array, so adding a line means adding a key to
 * the type as well.
 */
export const global: Translated<'global'> = {
  introduceTexts: {
    text1: 'Следите за встречей без звука',
    text2: 'Читайте текст любого видео',
    text3: 'Сохраните сказанное в подкасте',
    text4: 'Понимайте другой язык',
    text5: 'Звук остаётся на вашем компьютере',
  },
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
  status: {
    completed: 'Готово',
  },
}
