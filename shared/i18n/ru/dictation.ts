/*
 * Supplies the Russian wording for dictation: setup, shortcut choice, running states, errors and
 * history, plus a second, smaller set of status labels. Both exports are constant objects without
 * logic, so a caller gets a text by following its key path. The Translated annotation has the
 * compiler check each object against the type for its key, so keys change in step with that type
 * while the wording can be edited freely. Where a message tells the user to switch something on or
 * press a button, the quoted words are part of the instruction and have to match what the screen
 * shows.
 */
import type { Translated } from '../locale-module'

/**
 * The desktop group covers two routes: questions and keys describe a desktop that hands out the
 * keys itself, settingsQuestion and settingsKeys one where Quillmere adds the shortcut to the
 * desktop's settings and removes it on switching off. «Allow Remote Interaction» is a label the
 * user must find in the desktop's question, so it is not prose to translate. Trigger names ending
 * in Windows are the counterparts of the plain ones: rightOption reads Option, rightOptionWindows
 * reads Alt. processTextPrompt uses the informal imperative and ends in a colon because it
 * instructs the assistant and the text follows it.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: 'Диктовку можно настроить за минуту',
    text1: 'Вводите текст голосом где угодно: руки свободны, а дело идёт быстрее.',
    text2: 'ИИ-ассистент обработает текст так, как нужно именно вам.',
    text3: 'Диктовка включается сочетанием клавиш, которое вы выберете',
  },
  actions: {
    enableDictationTitle: 'Включить диктовку',
    shortcutKeyTitle: 'Сочетание клавиш',
    modifyShortcutKey: 'Изменить сочетание клавиш',
    dictationInputPlaceholder: 'Щёлкните здесь и попробуйте что-нибудь продиктовать',
    defaultMicrophone: 'Микрофон по умолчанию',
    openSettings: 'Открыть настройки',
  },
  quickStart: {
    testHint: 'Щёлкните в этом поле, чтобы попробовать диктовку',
  },
  status: {
    disabled: 'Диктовка выключена',
    starting: 'Запуск...',
    recording: 'Идёт запись',
    readyWithPending: 'Можно диктовать (настройки изменены)',
    ready: 'Можно диктовать',
    error: 'Ошибка',
    idle: 'Ожидание',
    noModel: 'Нет модели для диктовки',
    noModelHint: 'Чтобы пользоваться диктовкой, сначала скачайте модель',
    shortcutDisabled: 'Сочетание клавиш диктовки выключено',
    shortcutDisabledHint: 'Чтобы пользоваться диктовкой, включите сочетание клавиш',
    accessibilityRequired: 'Для диктовки нужен «Универсальный доступ»',
    accessibilityRequiredHint:
      'Разрешите «Универсальный доступ» в настройках системы, чтобы диктовка могла вводить текст в другие приложения',
  },
  desktop: {
    questions:
      'При включении рабочий стол спросит дважды: о клавишах и о том, можно ли Quillmere печатать. Там включите «Allow Remote Interaction» и нажмите «Дать доступ».',
    keys: 'Эти клавиши выделил рабочий стол. Изменить их можно в его настройках: «Приложения», Quillmere.',
    settingsQuestion:
      'При включении Quillmere добавляет комбинацию клавиш в настройки рабочего стола и убирает её при выключении. Затем рабочий стол спросит, можно ли Quillmere печатать: включите там «Allow Remote Interaction» и нажмите «Дать доступ».',
    settingsKeys:
      'Эта комбинация клавиш находится в настройках рабочего стола, в разделе «Клавиатура». Изменить её можно там.',
    xwaylandOnly: 'На этом рабочем столе Quillmere может печатать только в программах, работающих через XWayland.',
  },
  aiProcessing: {
    processTextPrompt: 'Обработай следующий текст:',
  },
  errors: {
    keysRefused: 'Рабочий стол не выделил клавиш для диктовки. Включите её ещё раз и подтвердите их.',
    typingRefused:
      'Quillmere пока не может печатать. Включите диктовку ещё раз, в вопросе включите «Allow Remote Interaction» и нажмите «Дать доступ».',
    platformNotSupported: 'Пока диктовка работает только в Linux.',
    displayMissing: 'Для диктовки нужен рабочий стол на X11.',
    microphoneLost: 'Микрофон недоступен. Проверьте, подключён ли он, и продиктуйте снова.',
    keyRefused: 'Не удалось задать сочетание клавиш. Возможно, его занимает другая программа: выберите другое.',
    engineStopped: 'Движок распознавания остановился. Продиктуйте снова.',
    helperUnavailable: 'Программа, которая вводит за вас текст, недоступна. Повторите попытку.',
  },
  history: {
    title: 'История диктовок',
    description: 'Всё, что вы продиктовали в этом пространстве. Тексты можно искать, копировать и удалять.',
    number: '№',
    time: 'Время',
    content: 'Текст',
    model: 'Модель',
    actions: 'Действия',
    copy: 'Копировать',
    pages: 'Страницы',
    previousPage: 'Предыдущая страница',
    nextPage: 'Следующая страница',
    emptyState: {
      title: 'История диктовок пока пуста',
      description: 'Здесь появятся продиктованные тексты: их можно будет перечитать и использовать снова.',
      action: 'Открыть настройки диктовки',
      searchTitle: 'Ничего не найдено',
      searchDescription: 'Попробуйте другое слово или очистите поиск, чтобы увидеть всю историю.',
    },
  },
  keyboardShortcut: {
    title: 'Сочетание клавиш',
    description: 'Выберите готовую клавишу или задайте своё сочетание',
    triggerTypes: {
      title: 'Клавиша диктовки',
      fnKey: 'Fn',
      fnKeyWindows: 'Ctrl (правый)',
      rightCommand: 'Command (правый)',
      rightCommandWindows: 'Win (правый)',
      rightOption: 'Option (правый)',
      rightOptionWindows: 'Alt (правый)',
      esc: 'Escape',
      custom: 'Другая',
      unknown: 'Неизвестно',
      notSet: 'Не задано',
      noKeys: 'Нажмите клавиши',
    },
    customShortcut: {
      title: 'Своё сочетание',
      placeholder: 'Щёлкните, чтобы задать',
      recording: 'Нажмите клавиши...',
      clear: 'Очистить',
      recordingTipActive: '💡 Нажмите нужное сочетание клавиш. Когда вы их отпустите, оно запомнится само',
      recordingTipInactive: '💡 Щёлкните поле, затем нажмите нужное сочетание клавиш',
    },
    recording: {
      indicator: 'Ждём клавиш',
    },
    conflict: {
      systemConflict: 'Это сочетание занято системой',
      appConflict: 'Это сочетание занято другим приложением',
      invalidConfig: 'Нельзя использовать одни только клавиши-модификаторы',
      typingKey: 'Этой клавишей больше нельзя будет печатать. Добавьте Ctrl, Alt или подобную.',
      pleaseSetCustom: 'Задайте своё сочетание',
    },
    validation: {
      validating: 'Проверяем сочетание...',
      success: 'Сочетание подходит',
      failed: 'Сочетание не подходит',
      checkError: 'Не удалось проверить, свободно ли сочетание',
      saveError: 'Не удалось задать сочетание. Выберите другое или повторите попытку.',
    },
    actions: {
      cancel: 'Отмена',
      save: 'Сохранить',
      saving: 'Запись...',
    },
    platform: {
      macosKeyboard: '🍎 Клавиатура macOS',
      windowsKeyboard: '🪟 Клавиатура Windows',
    },
    theme: {
      lightTheme: '🔅 Светлая тема',
      darkTheme: '🔆 Тёмная тема',
    },
  },
  window: {
    unexpectedError: 'Произошла непредвиденная ошибка',
    transcribing: 'Распознаём речь...',
    rewriting: 'ИИ переписывает текст...',
    copied: 'Не введено. Текст в буфере обмена.',
  },
}

/**
 * These labels sit under their own translation key, 'dictationStatus', apart from the status group
 * inside dictation, so a change to one does not reach the other. The upper-case keys are part of
 * the lookup path and are case-sensitive: actions.CLICK_TO_RETRY resolves, actions.clickToRetry
 * does not. BETA_TAG carries its own round brackets, so code that places it after LABEL gets
 * «Диктовка в реальном времени» and «(в разработке)» and would double the brackets by adding more.
 * The two actions are opposites for the user: one invites a click to repeat, the other asks to
 * wait until processing ends.
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: 'Диктовка в реальном времени',
    DESCRIPTION: 'Речь с микрофона превращается в текст прямо во время диктовки',
    BETA_TAG: '(в разработке)',
  },
  actions: {
    CLICK_TO_RETRY: 'Нажмите, чтобы повторить',
    WAIT_FOR_PROCESSING: 'Дождитесь окончания обработки',
  },
}
