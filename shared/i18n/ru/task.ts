/*
 * Words the Russian task list: its columns, the question before stopping a task, and what appears
 * when nothing is running.
 */
import type { Translated } from '../locale-module'

/**
 * queue.empty says there are no such tasks, emptyState that nothing is running at all. The stop
 * question promises that text already transcribed is kept.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: 'Название',
    status: 'Состояние',
    progress: 'Ход',
    modalTitle: 'Задачи',
    modalDescription: 'Всё, что выполняется или ждёт своей очереди.',
    actions: 'Действия',
    removeFromQueueTooltip: 'Убрать из очереди',
    confirmStopTask: {
      title: 'Остановить эту задачу?',
      body: 'Уже расшифрованный текст сохранится. Задачу можно будет запустить снова.',
    },
  },
  title: 'Задача',
  runningTask: 'Выполняется задач',
  allTaskDone: 'Нет текущих задач',
  saveFailed: 'Не удалось сохранить расшифровку. Проверьте, есть ли место на диске, и повторите попытку.',
  status: {
    running: 'Идёт',
  },
  queue: {
    title: 'Задачи',
    empty: 'Таких задач нет',
  },
  emptyState: {
    title: 'Сейчас ничего не выполняется',
    description:
      'Здесь видны файлы, которые расшифровываются или ждут своей очереди. Готовые расшифровки — в заметках.',
  },
}
