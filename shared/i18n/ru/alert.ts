/*
 * Russian texts for general alerts: lost network, loading, unsaved changes and a window that
 * cannot close yet.
 */
import type { Translated } from '../locale-module'

/**
 * `stop` asks the user to end the transcription first, while `unsavedChanges` is a question that
 * `confirm.discard` can answer.
 */
export const alert: Translated<'alert'> = {
  confirm: {
    discard: 'Не сохранять',
  },
  error: {
    networkError: 'Нет подключения к сети',
  },
  info: {
    loading: 'Загрузка...',
    uploading: 'Отправка...',
  },
  stop: {
    title: 'Расшифровка ещё идёт',
    body: 'Остановите расшифровку, прежде чем закрывать это окно.',
  },
  virtualMicrophone: 'Похоже, это виртуальный микрофон. Он может не слышать ваш голос.',
  warning: {
    title: 'Предупреждение',
    unsavedChanges: 'Есть несохранённые изменения. Закрыть без сохранения?',
  },
}
