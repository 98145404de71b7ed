/*
 * Russian labels for general interface controls such as tags, dates, images and window buttons.
 */
import type { Translated } from '../locale-module'

/**
 * {{tag}} is a placeholder, so its spelling must survive edits.
 */
export const kit: Translated<'kit'> = {
  addTags: 'Добавьте метки...',
  removeTag: 'Удалить {{tag}}',
  clearTags: 'Удалить все метки',
  increase: 'Увеличить',
  decrease: 'Уменьшить',
  pickDate: 'Выберите дату',
  removeImage: 'Удалить изображение',
  notifications: 'Уведомления',
  confirmations: 'Подтверждения',
  minimize: 'Свернуть',
  maximize: 'Развернуть',
  restore: 'Восстановить',
}
