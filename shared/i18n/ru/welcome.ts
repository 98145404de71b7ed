/*
 * Russian words for the first steps, the welcome panel and the notes on a new version.
 */
import type { Translated } from '../locale-module'

/**
 * The banner has one set of title, description and action for the benchmark and another for the
 * permissions, so reword each set as a whole. whatsnew.empty is said when nothing has been written
 * about a version.
 */
export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: 'Первые шаги',
      benchmarkTitle: 'Найдите лучшую модель для этого компьютера',
      benchmarkDescription: 'Короткий тест измерит скорость компьютера и посоветует движок и модель.',
      benchmarkAction: 'Начать тест',
      permissionsTitle: 'Разрешите запись',
      permissionsDescription: 'Для записи и расшифровки в реальном времени нужен доступ к микрофону и экрану.',
      permissionsAction: 'Проверить разрешения',
    },
  },
  panel: {
    welcome: 'Добро пожаловать в Quillmere',
    whatsNew: 'Что нового',
  },
  whatsnew: {
    empty: 'Об этой версии пока ничего не написано.',
    sections: {
      highlights: 'Главное',
      features: 'Новые возможности',
      fixes: 'Исправления',
      perf: 'Скорость',
      breaking: 'Важные изменения',
    },
  },
}
