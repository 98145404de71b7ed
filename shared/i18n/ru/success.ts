/*
 * Short Russian confirmations that an operation succeeded, grouped as one flat object.
 */
import type { Translated } from '../locale-module'

/**
 * languageDetected reports a finding, while languageDetectedAndUpdated also says that the language
 * was changed; both need the {{language}} placeholder kept as spelled.
 */
export const success: Translated<'success'> = {
  copySuccess: 'Скопировано в буфер обмена',
  deleteSuccess: 'Удалено',
  modelDeleteSuccess: 'Модель удалена',
  exportSuccess: 'Файл экспортирован',
  downloadSuccess: 'Скачивание завершено',
  feedbackSuccess: 'Отправлено',
  saveSuccess: 'Сохранено',
  modifySuccess: 'Изменения внесены',
  logoutSuccess: 'Вы вышли из аккаунта',
  operationSuccess: 'Операция выполнена',
  accessAiServiceSuccess: 'Сервис ИИ работает нормально',
  fileRebindSuccess: 'Файл привязан заново',
  languageDetected: 'Определён язык: {{language}}',
  languageDetectedAndUpdated: 'Язык определён и обновлён: {{language}}',
}
