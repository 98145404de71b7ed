/*
 * Holds the Korean texts for dictation: the introduction, its current state, the shortcut
 * settings, the history and the small window shown while speaking. Setup differs by system, so
 * several texts exist in variants, for example key names for Windows beside the general ones, and
 * two sets of instructions for Linux desktops. The labels for live dictation are a separate export
 * because they belong to a namespace of their own, "dictationStatus".
 */
import type { Translated } from '../locale-module'

/**
 * Under "desktop", "questions" and "keys" fit desktops that hand out the shortcut themselves,
 * while "settingsQuestion" and "settingsKeys" fit those where Quillmere adds it to the keyboard
 * settings. Both tell the user to switch on “원격 조종 허용” and press “공유”; these quote buttons of the
 * system's own dialog, so they have to match what it shows, and "typingRefused" repeats them. In
 * the errors, "keysRefused" means the desktop granted no keys, and "keyRefused" means a chosen key
 * could not be set, perhaps because another program holds it. "copied" reports a failure to type,
 * with the text left on the clipboard.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: '간단히 설정하고 바로 받아쓰기를 시작하세요',
    text1: '언제 어디서나 음성으로 입력하세요. 손이 자유로워지고 일이 빨라집니다.',
    text2: 'AI 어시스턴트로 나만의 작업 방식을 만드세요.',
    text3: '원하는 단축키로 바로 시작할 수 있습니다',
  },
  actions: {
    enableDictationTitle: '받아쓰기 켜기',
    shortcutKeyTitle: '단축키',
    modifyShortcutKey: '단축키 변경',
    dictationInputPlaceholder: '이 입력란을 클릭해 말로 입력해 보세요',
    defaultMicrophone: '기본 마이크',
    openSettings: '설정 열기',
  },
  quickStart: {
    testHint: '이 입력란을 클릭하면 받아쓰기를 시험해 볼 수 있습니다',
  },
  status: {
    disabled: '받아쓰기 꺼짐',
    starting: '시작하는 중...',
    recording: '녹음 중',
    readyWithPending: '준비됨(설정 변경됨)',
    ready: '준비됨',
    error: '오류',
    idle: '대기 중',
    noModel: '사용할 수 있는 받아쓰기 모델이 없습니다',
    noModelHint: '받아쓰기를 사용하려면 먼저 모델을 다운로드해 주세요',
    shortcutDisabled: '받아쓰기 단축키가 꺼져 있습니다',
    shortcutDisabledHint: '받아쓰기를 사용하려면 단축키를 켜 주세요',
    accessibilityRequired: '받아쓰기에는 손쉬운 사용 권한이 필요합니다',
    accessibilityRequiredHint:
      '받아쓴 텍스트를 다른 앱에 입력할 수 있도록 시스템 설정에서 손쉬운 사용 권한을 허용해 주세요',
  },
  desktop: {
    questions:
      '켜면 데스크톱이 두 번 묻습니다. 키에 대해, 그리고 Quillmere가 입력해도 되는지입니다. 두 번째 질문에서 “원격 조종 허용”을 켜고 “공유”를 누르세요.',
    keys: '이 키는 데스크톱이 내준 것입니다. 데스크톱 설정의 앱, Quillmere에서 바꿀 수 있습니다.',
    settingsQuestion:
      '켜면 Quillmere가 데스크톱 설정에 단축키를 추가하고, 끄면 다시 없앱니다. 그런 다음 데스크톱이 Quillmere가 입력해도 되는지 묻습니다. 거기서 “원격 조종 허용”을 켜고 “공유”를 누르세요.',
    settingsKeys: '이 단축키는 데스크톱 설정의 키보드에 있습니다. 거기서 바꿀 수 있습니다.',
    xwaylandOnly: '이 데스크톱에서는 XWayland로 실행되는 프로그램에만 입력할 수 있습니다.',
  },
  aiProcessing: {
    processTextPrompt: '다음 텍스트를 처리해 주세요:',
  },
  errors: {
    keysRefused: '데스크톱이 받아쓰기에 키를 내주지 않았습니다. 다시 켜고 키를 승인하세요.',
    typingRefused:
      'Quillmere가 아직 입력할 수 없습니다. 받아쓰기를 다시 켜고, 질문에서 “원격 조종 허용”을 켠 뒤 “공유”를 누르세요.',
    platformNotSupported: '받아쓰기는 아직 Linux에서만 작동합니다.',
    displayMissing: '받아쓰기에는 X11에서 실행되는 데스크톱이 필요합니다.',
    microphoneLost: '마이크에 연결할 수 없습니다. 마이크가 연결되어 있는지 확인한 뒤 다시 받아쓰기해 주세요.',
    keyRefused: '단축키를 설정하지 못했습니다. 다른 프로그램이 사용 중일 수 있으니 다른 키를 선택해 주세요.',
    engineStopped: '음성 엔진이 중지되었습니다. 다시 받아쓰기해 주세요.',
    helperUnavailable: '텍스트를 대신 입력하는 프로그램에 연결할 수 없습니다. 다시 시도해 주세요.',
  },
  history: {
    title: '받아쓰기 기록',
    description: '현재 스페이스의 받아쓰기 결과를 확인하고 검색, 복사, 삭제할 수 있습니다.',
    number: '번호',
    time: '시간',
    content: '내용',
    model: '모델',
    actions: '관리',
    copy: '복사',
    pages: '페이지',
    previousPage: '이전 페이지',
    nextPage: '다음 페이지',
    emptyState: {
      title: '아직 받아쓰기 기록이 없습니다',
      description: '받아쓰기를 마치면 결과가 여기에 표시되어 다시 보고 쓸 수 있습니다.',
      action: '받아쓰기 설정 열기',
      searchTitle: '일치하는 받아쓰기 기록이 없습니다',
      searchDescription: '다른 단어로 찾거나 검색어를 지워 전체 기록을 보세요.',
    },
  },
  keyboardShortcut: {
    title: '단축키 설정',
    description: '단축키 종류를 선택하거나 원하는 키 조합을 지정하세요',
    triggerTypes: {
      title: '단축키 종류',
      fnKey: 'Fn 키',
      fnKeyWindows: 'Ctrl(오른쪽)',
      rightCommand: 'Command(오른쪽)',
      rightCommandWindows: 'Win(오른쪽)',
      rightOption: 'Option(오른쪽)',
      rightOptionWindows: 'Alt(오른쪽)',
      esc: 'Escape',
      custom: '사용자 지정',
      unknown: '알 수 없음',
      notSet: '설정 안 됨',
      noKeys: '키를 누르세요',
    },
    customShortcut: {
      title: '사용자 지정 단축키',
      placeholder: '클릭하고 키를 누르세요',
      recording: '단축키를 누르세요...',
      clear: '지우기',
      recordingTipActive: '💡 팁: 원하는 키 조합을 누른 뒤 손을 떼면 자동으로 입력이 끝납니다',
      recordingTipInactive: '💡 팁: 위 칸을 클릭한 뒤 원하는 키 조합을 누르세요',
    },
    recording: {
      indicator: '입력 중',
    },
    conflict: {
      systemConflict: '시스템 단축키와 겹칩니다',
      appConflict: '다른 앱의 단축키와 겹칩니다',
      invalidConfig: '사용할 수 없는 단축키입니다. 보조 키만으로는 지정할 수 없습니다',
      typingKey: '이 키로 더 이상 입력할 수 없게 됩니다. Ctrl, Alt 등과 함께 지정하세요',
      pleaseSetCustom: '사용자 지정 단축키를 설정해 주세요',
    },
    validation: {
      validating: '단축키를 확인하는 중...',
      success: '사용할 수 있는 단축키입니다',
      failed: '사용할 수 없는 단축키입니다',
      checkError: '단축키가 겹치는지 확인하지 못했습니다',
      saveError: '단축키를 설정하지 못했습니다. 다른 단축키를 선택하거나 다시 시도해 주세요.',
    },
    actions: {
      cancel: '취소',
      save: '설정 저장',
      saving: '입력 중...',
    },
    platform: {
      macosKeyboard: '🍎 macOS 키보드',
      windowsKeyboard: '🪟 Windows 키보드',
    },
    theme: {
      lightTheme: '🔅 라이트 테마',
      darkTheme: '🔆 다크 테마',
    },
  },
  window: {
    unexpectedError: '예기치 않은 오류가 발생했습니다',
    transcribing: '전사하는 중...',
    rewriting: 'AI가 텍스트를 다듬는 중...',
    copied: '입력하지 못했습니다. 텍스트는 클립보드에 있습니다.',
  },
}

/**
 * The keys in capitals are part of the key paths, so their case has to stay as it is: "LABEL" and
 * "label" would be two different keys.
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: '실시간 받아쓰기',
    DESCRIPTION: '받아쓰는 동안 마이크 소리를 실시간으로 전사합니다',
    BETA_TAG: '(개발 중)',
  },
  actions: {
    CLICK_TO_RETRY: '클릭하여 다시 시도',
    WAIT_FOR_PROCESSING: '처리가 끝날 때까지 기다려 주세요',
  },
}
