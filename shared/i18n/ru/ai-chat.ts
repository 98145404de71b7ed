/*
 * Russian texts for the AI chat: the chat list, the message box, prompts, and what is shown when
 * the AI service fails.
 */
import type { Translated } from '../locale-module'

/**
 * The failure texts separate causes that need different action. `redirected` says that the app did
 * not follow the service to another address, and `keyNeeded` that a key goes only where it was
 * entered for. Ordinary addresses need http or https, but LM Studio has its own text for ws and
 * wss. `deletedServiceLabel` keeps the old name: "Ollama" gives "Ollama (удалён)". `saveHint` is
 * only the verb "press", so what to press has to follow it.
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'ИИ-ассистент',
  desc: 'Работайте быстрее вместе с ИИ',
  searchPlaceholder: 'Поиск чатов...',
  defaultChat: {
    title: 'Новый чат',
    content: 'Здравствуйте! Я ИИ-ассистент. Чем могу помочь?',
    typeMessage: 'Введите сообщение и нажмите Enter...',
    thinking: 'Думаю...',
  },
  chatToolbar: {
    resetContext: 'Сбросить контекст',
    promptLibrary: 'Промпты',
  },
  noChatSelected: 'Чат не выбран',
  prompt: {
    typePromptToSearch: 'Поиск промптов',
    noPromptResult: 'Промпты не найдены',
  },
  reasoningDetail: 'Ход рассуждений',
  regenerateTitle: 'Придумать новое название',
  rename: { title: 'Переименовать чат', placeholder: 'Название чата' },
  titleFailed: 'Сервис ИИ не придумал нового названия',
  selectChat: 'Чаты',
  service: 'Сервис ИИ этого чата',
  stop: 'Остановить ответ',
  editHint: 'Вы изменяете сообщение...',
  saveHint: 'Нажмите',
  boundServiceDeleted: 'Сервис ИИ этого чата удалён. Чтобы продолжить, выберите другой.',
  deletedServiceLabel: '{{name}} (удалён)',
  failure: {
    unreachable: 'Сервис ИИ недоступен. Проверьте, запущен ли он и верен ли его адрес.',
    silent: 'Сервис ИИ не ответил вовремя. Повторите попытку.',
    redirected:
      'Сервис ИИ направляет на другой адрес, и мы туда не перешли. Если вы доверяете этому адресу, укажите его в настройках.',
    cutOff: 'Соединение прервалось раньше, чем ответ пришёл целиком.',
    noText: 'Сервис ИИ прислал пустой ответ.',
    badAddress: 'Адрес сервиса ИИ должен начинаться с http:// или https://.',
    badSocketAddress: 'Адрес LM Studio должен начинаться с ws:// или wss://.',
    keyNeeded: 'Адрес изменился. Введите ключ API снова: он отправляется только туда, для чего был введён.',
    noBuiltIn:
      'В этой версии нет собственного сервиса ИИ. Добавьте свой в настройках, в разделе «Сервисы ИИ», а затем выберите его под чатом.',
  },
}
