/*
 * Words the Russian dialog that asks to replace older live transcription models.
 */
import type { Translated } from '../locale-module'

/**
 * The warning limits the deletion: Whisper models, recordings and notes stay. hint names the
 * settings section «Загрузки», so renaming that section means editing this sentence too.
 */
export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: 'Модели реального времени пора заменить',
    subtitle: 'В Quillmere новый движок для расшифровки в реальном времени',
    description: 'В папке моделей остались модели прежней версии, с которыми новый движок не работает.',
    benefits: {
      title: 'Что дают новые модели',
      moreLanguages: 'Больше языков',
      betterPerformance: 'Быстрее распознавание',
      improvedAccuracy: 'Меньше ошибок',
    },
    warning: {
      title: 'Старые модели будут удалены',
      description: 'Модели Whisper, записи и заметки останутся как есть.',
    },
    hint: 'Затем откроются настройки: новые модели там, в разделе «Загрузки».',
    confirm: 'Удалить старые модели',
    processing: 'Удаление...',
  },
}
