/*
 * Words the Russian application menu, the tray menu and the messages shown when running work
 * blocks an action. The groups from file to developer each pair a label, which heads the group,
 * with the texts of its entries. The tray group differs: besides entries it has short reasons why
 * something is unavailable and names for the current state. The conflict group holds full
 * sentences that tell the user what to finish first.
 */
import type { Translated } from '../locale-module'

/**
 * The conflict texts ask for different things: navigationBlocked accepts pausing as well as
 * finishing, while transcriptionBlocked and exitBlocked ask for a stop, so they cannot share one
 * sentence. «Отменить» under edit means undo, the counterpart of «Повторить», and is not the
 * «Отмена» of a dialog. Settings has three keys, view.settings, app.preferences and tray.settings,
 * which have to be edited together to keep the same word.
 */
export const menu: Translated<'menu'> = {
  file: {
    label: 'Файл',
    openFile: 'Открыть файл',
    importMedia: 'Импортировать медиафайл',
    recentFiles: 'Недавние файлы',
    noRecentFiles: 'Нет недавних файлов',
    exportTranscription: 'Экспортировать расшифровку',
    exit: 'Выход',
  },
  edit: {
    label: 'Правка',
    undo: 'Отменить',
    redo: 'Повторить',
    cut: 'Вырезать',
    copy: 'Копировать',
    paste: 'Вставить',
    selectAll: 'Выделить всё',
  },
  view: {
    label: 'Вид',
    home: 'Главная',
    mediaLibrary: 'Медиатека',
    aiChat: 'ИИ-ассистент',
    settings: 'Настройки',
    toggleTheme: 'Сменить тему',
  },
  transcription: {
    label: 'Расшифровка',
    recordAudio: 'Записать звук',
    recordApp: 'Записать приложение',
    realtimeTranscription: 'Расшифровка с микрофона',
    realtimeAppTranscription: 'Расшифровка приложения',
    voiceDictation: 'Диктовка',
    globalTranscription: 'Расшифровка звука системы',
  },
  ai: {
    label: 'ИИ',
    newChat: 'Новый чат',
    serviceSettings: 'Настройки сервисов ИИ',
    modelManagement: 'Управление моделями',
    chatHistory: 'История чатов',
  },
  window: {
    label: 'Окно',
    minimize: 'Свернуть',
    zoom: 'Изменить масштаб',
    fullScreen: 'Во весь экран',
  },
  help: {
    label: 'Справка',
    about: 'О программе Quillmere',
    documentation: 'Документация',
    feedback: 'Отправить отзыв',
  },
  app: {
    label: 'Quillmere',
    preferences: 'Настройки',
  },
  developer: {
    label: 'Разработчик',
    toggleDevtools: 'Показать или скрыть инструменты разработчика',
    toggleCaptionWindowDevtools: 'Показать или скрыть консоль окна субтитров',
    toggleGlobalRealtimeWindowDevtools: 'Показать или скрыть консоль окна звука системы',
    toggleDictationWindowDevtools: 'Показать или скрыть консоль окна диктовки',
  },
  tray: {
    fileTranscription: 'Расшифровка файлов',
    status: 'Состояние',
    stopTask: 'Остановить текущую задачу',
    settings: 'Настройки',
    disabledReasons: {
      permission: 'Нужно разрешение',
      model: 'Скачайте модель',
      busy: 'Выполняется задача',
    },
    statusLabels: {
      idle: 'Ожидание',
      recording: 'Запись',
      realtime: 'Реальное время',
      global: 'Звук системы',
      dictation: 'Диктовка',
    },
  },
  conflict: {
    navigationBlocked:
      'Завершите или приостановите текущую запись или расшифровку, прежде чем переходить в другой раздел.',
    transcriptionBlocked: 'Остановите текущую запись или расшифровку, прежде чем начинать новую.',
    filesBlocked: 'Дождитесь завершения текущих задач, прежде чем работать с файлами.',
    exitBlocked: 'Остановите выполняемые задачи перед выходом, чтобы не потерять данные.',
  },
}
