/*
 * Russian texts for the frame of the app: its name, the navigation, the side links and the
 * progress shown while it starts.
 */
import type { Translated } from '../locale-module'

/**
 * `initialization` has two levels: the outer texts name single steps, such as loading prompts, and
 * `phases` names the wider stages. Both have a `completed` text, so change the two together.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: 'Запуск распознавания речи...',
  },
  menu: 'Меню приложения',
  navigation: 'Страницы',
  homeNav: 'Главная',
  mediaNav: 'Заметки',
  aiChatNav: 'Чат с ИИ',
  watchNav: 'Папки',
  linkNav: 'Ссылка',
  settingNav: 'Настройки',
  colorScheme: 'Переключить светлую/тёмную тему',
  initialization: {
    loadingConfig: 'Загрузка настроек...',
    settingUpI18n: 'Настройка языка...',
    initializingDownloads: 'Подготовка загрузок...',
    loadingSpaces: 'Загрузка пространств...',
    loadingPrompts: 'Загрузка промптов...',
    loadingAIServices: 'Загрузка сервисов ИИ...',
    completed: 'Готово',
    phases: {
      critical: 'Запуск',
      secondary: 'Загрузка ваших данных',
      background: 'Почти готово',
      completed: 'Готово',
    },
  },
  side: {
    doc: 'Документация',
    feedback: 'Обратная связь',
  },
}
