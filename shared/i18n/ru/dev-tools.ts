/*
 * Russian texts for the developer tools: self-tests, system permissions, temporary switches and
 * the capture engine, one tab for each. Tests have a label and a description, are sorted into
 * groups and can run as a suite. The prefix of a test's key, such as `cli_` or `watch_`, matches
 * the name of its group. Slots here have single braces, as in `{seconds}`, while other groups
 * write `{{name}}`. Keep the single form, because the code that fills these slots has to find them
 * as they are written: 3 gives "3 с...".
 */
import type { Translated } from '../locale-module'

/**
 * Several descriptions carry rules for use. `dictation_open_devtools` needs the dictation window
 * to be shown first, and `dictation_start` prepares dictation without beginning it. The states in
 * `dictation_warmup_state` stay in English because they are values, not words to translate. The
 * `runtime` switches last until the app closes, but start to count at different times: `asrMode`
 * for sessions begun from then on, `capturePath` from the next recording or live transcription.
 * `vadPerSegment` concerns files only. In `capturePath`, `auto` prefers the capture engine and
 * otherwise uses the window, while the other two options force one way.
 */
export const devTools: Translated<'devTools'> = {
  open: 'Инструменты разработчика (режим разработки)',
  title: 'Инструменты разработчика',
  description: 'Самопроверки, разрешения и временные переключатели для разработчиков.',
  hint: 'Проверки с обратным отсчётом ждут столько секунд, прежде чем начаться. Подробный журнал — в консоли разработчика.',
  run: 'Запустить',
  copy: 'Копировать',
  copied: 'Скопировано',
  tabs: {
    tests: 'Проверки',
    permissions: 'Разрешения',
    runtime: 'Режим работы',
    captureEngine: 'Движок захвата',
  },
  tests: {
    results: 'Результаты',
    secondsLeft: '{seconds} с...',
    passed: 'Пройдено',
    failed: 'Ошибка',
    mustPassFirst: 'Сначала должны пройти: {tests}',
    prerequisites: 'Нужно: {prerequisites}',
    helperRunning: 'вспомогательная программа',
    runSuite: 'Запустить набор',
    suiteRunning: 'Выполняется...',
    suiteDone: 'Набор завершён',
    groups: {
      cli: 'Помощник',
      dictation: 'Диктовка',
      realtime: 'Окно',
      watch: 'Папки',
      suites: 'Наборы',
    },
    suites: {
      cli_basic: {
        name: 'Основа вспомогательной программы',
        description: 'Проверяет основные функции вспомогательной программы',
      },
      dictation_basic: { name: 'Основа диктовки', description: 'Проверяет основные функции диктовки' },
    },
    entries: {
      cli_http_client: { label: 'HTTP-клиент', description: 'Проверяет, доступна ли вспомогательная программа' },
      cli_cursor_is_present: {
        label: 'Текстовый курсор',
        description: 'Проверяет, стоит ли курсор в поле ввода',
      },
      cli_cursor_position: { label: 'Положение курсора', description: 'Узнаёт, где находится курсор' },
      cli_focused_window: { label: 'Активное окно', description: 'Узнаёт, какое окно сейчас активно' },
      cli_keyboard_input: { label: 'Ввод с клавиатуры', description: 'Вставляет пробный текст в активное окно' },
      cli_dictation_start: {
        label: 'Команды начала диктовки',
        description: 'Одним запросом узнаёт поле ввода, активное окно и положение курсора',
      },
      dictation_permission_check: {
        label: 'Разрешения',
        description: 'Проверяет разрешения, нужные вспомогательной программе и диктовке',
      },
      dictation_warmup_state: {
        label: 'Предварительная загрузка',
        description: 'Показывает, загружен ли движок заранее (idle, warming, ready, in_use или error)',
      },
      dictation_system_state: { label: 'Состояние диктовки', description: 'Узнаёт состояние диктовки' },
      dictation_start: { label: 'Включить диктовку', description: 'Готовит диктовку, но не начинает её' },
      dictation_show_window: {
        label: 'Показать окно диктовки',
        description: 'Показывает окно у текстового курсора, без движка',
      },
      dictation_open_devtools: {
        label: 'Открыть консоль окна диктовки',
        description: 'Открывает инструменты разработчика этого окна; сначала покажите само окно',
      },
      dictation_close_window: { label: 'Закрыть окно диктовки', description: 'Скрывает его, как после диктовки' },
      dictation_stop: { label: 'Выключить диктовку', description: 'Убирает всё за диктовкой и выключает её' },
      dictation_exec_start: {
        label: 'Начало диктовки',
        description: 'Узнаёт всё, что нужно диктовке в начале',
      },
      dictation_send_text: {
        label: 'Ввести пробный текст',
        description: 'Вводит его в активное окно клавиша за клавишей, как диктовка',
      },
      realtime_open_global_window: {
        label: 'Открыть окно звука системы',
        description: 'Открывает плавающее окно, не начиная расшифровку',
      },
      watch_service_state: {
        label: 'Состояние отслеживания',
        description: 'Считает отслеживаемые папки и текущие расшифровки',
      },
    },
  },
  reset: {
    welcome: 'При следующем запуске снова покажет приветствие и новости.',
    all: 'Сбросить всё',
  },
  permissions: {
    title: 'Разрешения',
    description: 'Системные разрешения для расшифровки ссылок, записи и диктовки.',
    browser: 'Браузер',
    checkAgain: 'Проверить снова',
    openSettings: 'Открыть настройки системы',
    status: {
      granted: 'Есть',
      denied: 'Нет',
      unknown: 'Неизвестно',
      notApplicable: 'Не требуется',
    },
    cards: {
      browserSession: {
        title: 'Сеанс браузера',
        description: 'Позволяет ли система Quillmere читать данные сеанса браузера.',
      },
      microphone: { title: 'Микрофон', description: 'Для записей и расшифровки в реальном времени.' },
      screenRecording: { title: 'Запись экрана', description: 'Для записи экрана и звука системы.' },
      accessibility: { title: 'Универсальный доступ', description: 'Для диктовки и управления другими окнами.' },
    },
  },
  runtime: {
    title: 'Временные переключатели',
    description: 'Действуют, пока приложение не закрыто.',
    sessionOnly: 'Только сейчас',
    sqlLogs: { title: 'Журнал запросов SQL', description: 'Выводит в консоль каждый запрос к базе данных.' },
    mainWindowDevTools: {
      title: 'Инструменты разработчика главного окна',
      description: 'Открывает или закрывает инструменты разработчика главного окна.',
    },
    asrMode: {
      title: 'Способ распознавания в реальном времени',
      description:
        'Заменяет способ распознавания в сеансах, которые начнутся с этого момента. Лучше используйте настройки деления на фразы: этот переключатель может исчезнуть.',
      options: {
        standard: {
          label: 'Как в настройках (SileroVadTwoLine)',
          description: 'Речь находит Silero; есть предварительная и окончательная строки',
        },
        fixedWindow: { label: 'FixedWindow', description: 'Отрезки равной длины, надёжно при шуме' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: 'Речь определяется по громкости; есть предварительная и окончательная строки',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Речь находит Silero; есть предварительная и окончательная строки',
        },
      },
    },
    vadPerSegment: {
      title: 'Поиск речи в каждом фрагменте',
      description:
        'Только для расшифровки файлов. Лучше используйте настройки деления на фразы: этот переключатель может исчезнуть.',
    },
    capturePath: {
      title: 'Способ захвата звука',
      description: 'Кто захватывает звук. Действует со следующей записи или расшифровки в реальном времени.',
      options: {
        auto: {
          label: 'Автоматически',
          description: 'Движок захвата, если система позволяет, иначе окно. Так по умолчанию.',
        },
        webview: { label: 'Только окно', description: 'Звук всегда захватывает окно' },
        captureEngine: {
          label: 'Только движок захвата',
          description: 'Звук всегда захватывает движок; только для диагностики',
        },
      },
    },
  },
  captureEngine: {
    serve: 'Служебный процесс',
    serveDescription: 'Постоянный процесс движка захвата (JSON-RPC через stdin и stdout).',
    runningWithPid: 'Работает (PID: {pid})',
    stopped: 'Остановлен',
    start: 'Запустить',
    stop: 'Остановить',
    refresh: 'Обновить',
    localChecks: 'Локальные проверки',
    serveCommands: 'Команды процессу',
    startFirst: 'Сначала запустите служебный процесс',
    commands: {
      ping: 'Проверка связи',
      capabilities: 'Что можно захватывать на этой платформе',
      permissions: 'Разрешения на запись экрана и микрофон',
      sources: 'Экраны и приложения, доступные для захвата',
      microphones: 'Микрофоны',
      capability: {
        label: 'Проверка возможностей',
        description: 'Проверяет версию системы, исполняемый файл и разрешение на запись экрана',
      },
      fallback: {
        label: 'Способ захвата',
        description: 'Кто сейчас захватывал бы звук, с учётом переключателя',
      },
    },
    totals: 'Источники по видам',
    appPicture: 'Изображение приложения',
    screenPicture: 'Изображение экрана',
    preview: 'Просмотр',
    logoOf: 'Логотип: {name}',
    previewOf: 'Просмотр: {name}',
    thumbnailOf: 'Миниатюра: {name}',
    previewFailed: 'Не удалось показать просмотр',
    previewMalformed: 'Просмотр пришёл в неверном виде',
  },
}
