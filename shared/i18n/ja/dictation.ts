/*
 * Japanese wording for voice typing: its introduction, status line, desktop permission steps,
 * errors, history table, shortcut editor and floating window. Two objects are exported, and
 * dictationStatus is a separate section from the status group inside dictation. Failures are
 * worded so that the user learns what to do next, such as reconnecting the microphone, picking
 * another key or turning voice typing on again.
 */
import type { Translated } from '../locale-module'

/**
 * The button name Allow Remote Interaction stays in English in desktop.questions,
 * desktop.settingsQuestion and errors.typingRefused, so those three must agree. desktop.keys and
 * desktop.settingsKeys point to different places for changing the shortcut. Under
 * keyboardShortcut, recording means capturing a key combination and is rendered 登録, while
 * status.recording is about sound and reads 録音中. The trigger names come in pairs, where the
 * Windows variant names another key: fnKey reads Fn but fnKeyWindows reads right Ctrl.
 * window.copied tells the user that typing failed and the text is on the clipboard instead.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: '簡単な設定で、すぐに音声入力',
    text1: 'いつでもどこでも声で入力。手が空き、作業がはかどります。',
    text2: 'AI アシスタントと組み合わせて、自分だけの使い方を。',
    text3: '好きなショートカットキーですぐに始められます',
  },
  actions: {
    enableDictationTitle: '音声入力をオンにする',
    shortcutKeyTitle: 'ショートカットキー',
    modifyShortcutKey: 'ショートカットキーを変更',
    dictationInputPlaceholder: 'ここをクリックして音声入力を試してみましょう',
    defaultMicrophone: '既定のマイク',
    openSettings: '設定を開く',
  },
  quickStart: {
    testHint: 'この入力欄をクリックすると、音声入力を試せます',
  },
  status: {
    disabled: '音声入力オフ',
    starting: '開始しています…',
    recording: '録音中',
    readyWithPending: '準備完了（設定変更あり）',
    ready: '準備完了',
    error: 'エラー',
    idle: '待機中',
    noModel: '音声入力に使えるモデルがありません',
    noModelHint: '音声入力を使うには、先にモデルをダウンロードしてください',
    shortcutDisabled: '音声入力のショートカットがオフです',
    shortcutDisabledHint: '音声入力を使うには、ショートカットをオンにしてください',
    accessibilityRequired: '音声入力にはアクセシビリティの権限が必要です',
    accessibilityRequiredHint:
      'ほかのアプリに文字を入力できるように、システム設定でアクセシビリティの権限を許可してください',
  },
  desktop: {
    questions:
      'オンにすると、デスクトップが 2 つ質問します。キーの割り当てと、Quillmere に入力を許可するかどうかです。後の質問では「Allow Remote Interaction」を有効にして「共有」を押してください。',
    keys: 'このキーはデスクトップが割り当てています。変更はデスクトップの設定の「アプリ」→「Quillmere」で行えます。',
    settingsQuestion:
      'オンにすると、Quillmere がデスクトップの設定にショートカットを追加します（オフにすると削除されます）。続いて、Quillmere に入力を許可するかをデスクトップが尋ねます。「Allow Remote Interaction」を有効にして「共有」を押してください。',
    settingsKeys: 'このショートカットはデスクトップの設定の「キーボード」にあります。変更はそこで行えます。',
    xwaylandOnly: 'このデスクトップでは、XWayland で動作するプログラムにのみ入力できます。',
  },
  aiProcessing: {
    processTextPrompt: '次の文章を処理してください：',
  },
  errors: {
    keysRefused:
      'デスクトップから音声入力用のキーが割り当てられませんでした。もう一度オンにして、キーを承認してください。',
    typingRefused:
      'Quillmere にはまだ入力が許可されていません。音声入力をもう一度オンにし、表示される質問で「Allow Remote Interaction」を有効にして「共有」を押してください。',
    platformNotSupported: '音声入力は今のところ Linux でのみ使えます。',
    displayMissing: '音声入力には、X11 で動くデスクトップが必要です。',
    microphoneLost: 'マイクを使用できませんでした。接続を確認して、もう一度音声入力してください。',
    keyRefused:
      'ショートカットキーを設定できませんでした。ほかのアプリが使っている可能性があります。別のキーを選んでください。',
    engineStopped: '音声認識エンジンが停止しました。もう一度音声入力してください。',
    helperUnavailable: '文字を入力する補助プログラムに接続できませんでした。もう一度お試しください。',
  },
  history: {
    title: '音声入力の履歴',
    description: '現在のスペースの音声入力を確認できます。検索、コピー、削除もできます。',
    number: '番号',
    time: '日時',
    content: '内容',
    model: 'モデル',
    actions: '操作',
    copy: 'コピー',
    pages: 'ページ',
    previousPage: '前のページ',
    nextPage: '次のページ',
    emptyState: {
      title: '音声入力の履歴はまだありません',
      description: '音声入力した内容がここに表示され、すぐに見直したり使い回したりできます。',
      action: '音声入力の設定を開く',
      searchTitle: '一致する履歴はありません',
      searchDescription: '別の言葉で検索するか、検索を消してほかの履歴を表示してください。',
    },
  },
  keyboardShortcut: {
    title: 'キーボードショートカットの設定',
    description: 'キーの種類を選ぶか、好きな組み合わせを設定します',
    triggerTypes: {
      title: 'ショートカットキーの種類',
      fnKey: 'Fn キー',
      fnKeyWindows: 'Ctrl（右）',
      rightCommand: 'Command（右）',
      rightCommandWindows: 'Win（右）',
      rightOption: 'Option（右）',
      rightOptionWindows: 'Alt（右）',
      esc: 'Esc',
      custom: 'カスタム',
      unknown: '不明',
      notSet: '未設定',
      noKeys: 'キーを押してください',
    },
    customShortcut: {
      title: 'カスタムショートカット',
      placeholder: 'クリックして登録を開始',
      recording: 'ショートカットキーを押してください…',
      clear: 'クリア',
      recordingTipActive: '💡 ヒント：設定したいキーの組み合わせを押してください。キーを離すと登録が終わります',
      recordingTipInactive: '💡 ヒント：上の欄をクリックしてから、設定したいキーの組み合わせを押してください',
    },
    recording: {
      indicator: '登録中',
    },
    conflict: {
      systemConflict: 'システムのショートカットと重複しています',
      appConflict: 'ほかのアプリのショートカットと重複しています',
      invalidConfig: 'このショートカットは使えません。修飾キーだけでは設定できません',
      typingKey: 'このキーで文字を入力できなくなります。Ctrl や Alt などと組み合わせてください',
      pleaseSetCustom: 'カスタムショートカットを設定してください',
    },
    validation: {
      validating: 'ショートカットを確認しています…',
      success: 'このショートカットは使えます',
      failed: 'このショートカットは使えません',
      checkError: 'ショートカットの重複を確認できませんでした',
      saveError: 'ショートカットを設定できませんでした。別のものを選ぶか、もう一度お試しください。',
    },
    actions: {
      cancel: 'キャンセル',
      save: '設定を保存',
      saving: '登録中…',
    },
    platform: {
      macosKeyboard: '🍎 macOS キーボード',
      windowsKeyboard: '🪟 Windows キーボード',
    },
    theme: {
      lightTheme: '🔅 ライトテーマ',
      darkTheme: '🔆 ダークテーマ',
    },
  },
  window: {
    unexpectedError: '予期しないエラーが発生しました',
    transcribing: '文字起こししています…',
    rewriting: 'AI が文章を書き直しています…',
    copied: '入力できませんでした。クリップボードにあります。',
  },
}

/**
 * Keys in this section are upper case below the first level, unlike those in dictation, so lookups
 * must use that exact spelling. BETA_TAG already includes its full-width brackets, which means it
 * can follow LABEL without extra punctuation. The two actions differ in what the user may do: one
 * invites a click to retry, the other asks for patience until processing ends.
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: 'リアルタイム音声入力',
    DESCRIPTION: '音声入力中にマイクの音声をリアルタイムで文字起こしします',
    BETA_TAG: '（開発中）',
  },
  actions: {
    CLICK_TO_RETRY: 'クリックして再試行',
    WAIT_FOR_PROCESSING: '処理が終わるまでお待ちください',
  },
}
