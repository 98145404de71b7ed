/*
 * Chinese words for dictation, from the introduction and the settings to the history and the
 * dictation window. The first export covers the states, the errors, the choice of a shortcut and
 * the questions a desktop asks; the second holds the labels of live dictation and two hints on
 * what to do next. Three states have a matching Hint that tells the user how to get past them: no
 * model, a disabled shortcut and a missing accessibility permission.
 */
import type { Translated } from '../locale-module'

/**
 * The desktop block describes two ways to get a shortcut. With questions and keys, the desktop
 * hands out the keys and asks twice; with settingsQuestion and settingsKeys, Quillmere adds the
 * shortcut to the desktop's settings, removes it when dictation is turned off, and the desktop
 * asks only about typing. The quoted switch and button names, repeated in errors.typingRefused,
 * have to match what the desktop shows. A Windows text can name a different key: fnKey is Fn, but
 * fnKeyWindows is the right Ctrl. window.copied says that typing failed and the text is on the
 * clipboard.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: '简单设置，即可开始听写',
    text1: '随时随地语音输入，解放双手，提高效率。',
    text2: '借助 AI 助手，打造专属于你的工作流程。',
    text3: '支持自定义快捷键，快速启动',
  },
  actions: {
    enableDictationTitle: '启用听写',
    shortcutKeyTitle: '快捷键',
    modifyShortcutKey: '修改快捷键',
    dictationInputPlaceholder: '启用听写后，点击此输入框即可试用听写',
    defaultMicrophone: '默认麦克风',
    openSettings: '打开设置',
  },
  quickStart: {
    testHint: '点击此输入框，即可测试听写功能',
  },
  status: {
    disabled: '听写已关闭',
    starting: '正在启动...',
    recording: '录音中',
    readyWithPending: '就绪（设置已更改）',
    ready: '就绪',
    error: '错误',
    idle: '空闲',
    noModel: '没有可用的听写模型',
    noModelHint: '请先下载模型，再使用听写',
    shortcutDisabled: '听写快捷键已停用',
    shortcutDisabledHint: '启用快捷键后即可使用听写',
    accessibilityRequired: '听写需要辅助功能权限',
    accessibilityRequiredHint: '请在系统设置中授予辅助功能权限，以便听写将文字输入到其他应用',
  },
  desktop: {
    questions:
      '开启时，桌面会询问两次：一次关于按键，一次关于是否允许 Quillmere 输入文字。请在后者中打开“允许远程交互”并按“分享”。',
    keys: '这些按键由桌面分配。可在桌面设置的“应用”→“Quillmere”中更改。',
    settingsQuestion:
      '开启时，Quillmere 会在桌面设置中添加一个快捷键，关闭时将其删除。随后桌面会询问是否允许 Quillmere 输入文字：请打开“允许远程交互”并按“分享”。',
    settingsKeys: '此快捷键位于桌面设置的“键盘”中，可在那里更改。',
    xwaylandOnly: '在此桌面上，Quillmere 只能向通过 XWayland 运行的程序输入文字。',
  },
  aiProcessing: {
    processTextPrompt: '请处理以下文本：',
  },
  errors: {
    keysRefused: '桌面没有为听写分配按键。请重新开启听写并确认按键。',
    typingRefused: 'Quillmere 尚未获准输入文字。请重新开启听写，在询问窗口中打开“允许远程交互”，然后按“分享”。',
    platformNotSupported: '听写目前仅支持 Linux。',
    displayMissing: '听写需要在 X11 桌面环境中使用。',
    microphoneLost: '无法访问麦克风。请检查它是否已连接，然后重新听写。',
    keyRefused: '无法设置快捷键，可能已被其他程序占用，请换一个。',
    engineStopped: '语音引擎已停止工作，请重新听写。',
    helperUnavailable: '无法连接代你输入文字的程序，请重试。',
  },
  history: {
    title: '听写记录',
    description: '查看当前空间的听写结果，可搜索、复制和删除。',
    number: '序号',
    time: '时间',
    content: '内容',
    model: '模型',
    actions: '操作',
    copy: '复制',
    pages: '页码',
    previousPage: '上一页',
    nextPage: '下一页',
    emptyState: {
      title: '暂无听写记录',
      description: '完成的听写结果会显示在这里，方便查看和再次使用。',
      action: '打开听写设置',
      searchTitle: '未找到匹配的听写记录',
      searchDescription: '换个关键词，或清除搜索以查看更多记录。',
    },
  },
  keyboardShortcut: {
    title: '快捷键设置',
    description: '选择触发按键，或自定义快捷键组合',
    triggerTypes: {
      title: '快捷键类型',
      fnKey: 'Fn 键',
      fnKeyWindows: 'Ctrl（右）',
      rightCommand: 'Command（右）',
      rightCommandWindows: 'Win（右）',
      rightOption: 'Option（右）',
      rightOptionWindows: 'Alt（右）',
      esc: 'Escape',
      custom: '自定义',
      unknown: '未知',
      notSet: '未设置',
      noKeys: '请按键',
    },
    customShortcut: {
      title: '自定义快捷键',
      placeholder: '点击开始录制',
      recording: '请按下快捷键...',
      clear: '清除',
      recordingTipActive: '💡 提示：按下要设置的快捷键组合，松开后自动完成录制',
      recordingTipInactive: '💡 提示：点击上方按钮，然后按下想要的快捷键组合',
    },
    recording: {
      indicator: '录制中',
    },
    conflict: {
      systemConflict: '与系统快捷键冲突',
      appConflict: '与其他应用的快捷键冲突',
      invalidConfig: '快捷键无效：不能只使用修饰键',
      typingKey: '设置后将无法再用此键打字，请加上 Ctrl、Alt 等按键',
      pleaseSetCustom: '请设置自定义快捷键',
    },
    validation: {
      validating: '正在验证快捷键...',
      success: '快捷键可用',
      failed: '快捷键无效',
      checkError: '无法检查快捷键冲突',
      saveError: '无法设置快捷键，请换一个或重试。',
    },
    actions: {
      cancel: '取消',
      save: '保存设置',
      saving: '录制中...',
    },
    platform: {
      macosKeyboard: '🍎 macOS 键盘',
      windowsKeyboard: '🪟 Windows 键盘',
    },
    theme: {
      lightTheme: '🔅 浅色主题',
      darkTheme: '🔆 深色主题',
    },
  },
  window: {
    unexpectedError: '发生了意外错误',
    transcribing: '正在转录...',
    rewriting: 'AI 正在改写文本...',
    copied: '未能输入，文本已复制到剪贴板',
  },
}

/**
 * The inner keys are in capitals, unlike those of dictation above, and property names are
 * case-sensitive, so lookups must spell them this way.
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: '实时听写',
    DESCRIPTION: '听写时实时转录麦克风',
    BETA_TAG: '（开发中）',
  },
  actions: {
    CLICK_TO_RETRY: '点击重试',
    WAIT_FOR_PROCESSING: '请等待处理完成',
  },
}
