/*
 * Japanese wording for the developer tools page, which covers self-tests, system permissions,
 * runtime switches and the capture engine. The four names under tabs match the four larger
 * sections of the object. Tests are described one by one under entries and in bundles under
 * suites, with groups supplying the headings. Technical names such as FixedWindow, JSON-RPC and
 * the warm-up states stay in English inside the Japanese sentences.
 */
import type { Translated } from '../locale-module'

/**
 * Placeholders here use single braces, as in {seconds}, {tests}, {prerequisites}, {pid} and
 * {name}, unlike the double braces in download.ts, so keep them as written. Keys under entries
 * begin with the name of their group, such as cli_ or dictation_. In captureEngine, stopped is a
 * state and stop is a button, though both read 停止. Some commands are plain strings, while
 * capability and fallback are objects with label and description. The standard and sileroVad
 * options share one description because standard names SileroVadTwoLine in its label.
 */
export const devTools: Translated<'devTools'> = {
  open: '開発者ツール（開発モード）',
  title: '開発者ツール',
  description: '開発者向けの自己テスト、権限、実行時の切り替えです。',
  hint: 'カウントダウンのあるテストは、その秒数だけ待ってから実行されます。詳しいログは開発者コンソールにあります。',
  run: '実行',
  copy: 'コピー',
  copied: 'コピー済み',
  tabs: {
    tests: 'テスト',
    permissions: '権限',
    runtime: '実行時',
    captureEngine: 'キャプチャエンジン',
  },
  tests: {
    results: '結果',
    secondsLeft: '{seconds} 秒…',
    passed: '成功',
    failed: '失敗',
    mustPassFirst: '先に成功が必要：{tests}',
    prerequisites: '必要なもの：{prerequisites}',
    helperRunning: '補助プログラム',
    runSuite: 'まとめて実行',
    suiteRunning: '実行中…',
    suiteDone: 'すべて終了',
    groups: {
      cli: '補助',
      dictation: '音声入力',
      realtime: 'ウィンドウ',
      watch: '監視',
      suites: 'セット',
    },
    suites: {
      cli_basic: { name: '補助プログラムの基本', description: '補助プログラムの基本機能を確認します' },
      dictation_basic: { name: '音声入力の基本', description: '音声入力の基本機能を確認します' },
    },
    entries: {
      cli_http_client: { label: 'HTTP クライアント', description: '補助プログラムに接続できるかを確認します' },
      cli_cursor_is_present: {
        label: 'テキストカーソル',
        description: 'カーソルが入力欄にあるかを確認します',
      },
      cli_cursor_position: { label: 'カーソルの位置', description: 'カーソルの位置を読み取ります' },
      cli_focused_window: {
        label: 'フォーカス中のウィンドウ',
        description: 'どのウィンドウにフォーカスがあるかを読み取ります',
      },
      cli_keyboard_input: {
        label: 'キーボード入力',
        description: 'フォーカス中のウィンドウにテスト用の文章を貼り付けます',
      },
      cli_dictation_start: {
        label: '音声入力開始時のコマンド',
        description: '入力欄、フォーカス中のウィンドウ、カーソルの位置をまとめて問い合わせます',
      },
      dictation_permission_check: {
        label: '権限',
        description: '補助プログラムと音声入力に必要な権限を確認します',
      },
      dictation_warmup_state: {
        label: '事前読み込み',
        description: 'エンジンが先に読み込まれているかを表示します（idle、warming、ready、in_use、error）',
      },
      dictation_system_state: { label: '音声入力の状態', description: '音声入力システムの状態を読み取ります' },
      dictation_start: {
        label: '音声入力をオンにする',
        description: '音声入力の準備だけをし、開始はしません',
      },
      dictation_show_window: {
        label: '音声入力ウィンドウを表示',
        description: 'エンジンを使わず、テキストカーソルの位置にウィンドウを表示します',
      },
      dictation_open_devtools: {
        label: '音声入力ウィンドウのコンソールを開く',
        description: '開発者ツールを開きます。先にウィンドウを表示してください',
      },
      dictation_close_window: {
        label: '音声入力ウィンドウを閉じる',
        description: '音声入力のあとと同じように隠します',
      },
      dictation_stop: { label: '音声入力をオフにする', description: '後片付けをして、音声入力をオフにします' },
      dictation_exec_start: {
        label: '音声入力の開始',
        description: '音声入力が開始時に必要とする情報をすべて読み取ります',
      },
      dictation_send_text: {
        label: 'テスト用の文章を入力',
        description: '音声入力と同じように、フォーカス中のウィンドウに 1 文字ずつ入力します',
      },
      realtime_open_global_window: {
        label: 'システム全体のリアルタイムウィンドウを開く',
        description: '文字起こしを始めずに、フローティングウィンドウを開きます',
      },
      watch_service_state: {
        label: '監視サービスの状態',
        description: '監視中のフォルダーと実行中の文字起こしを数えます',
      },
    },
  },
  reset: {
    welcome: '次回の起動時に、ようこそ画面と新着情報をもう一度表示します。',
    all: 'すべてリセット',
  },
  permissions: {
    title: '権限',
    description: 'リンクの文字起こし、録音、音声入力に必要なシステムの権限です。',
    browser: 'ブラウザー',
    checkAgain: '再確認',
    openSettings: 'システム設定を開く',
    status: {
      granted: '許可済み',
      denied: '未許可',
      unknown: '不明',
      notApplicable: '対象外',
    },
    cards: {
      browserSession: {
        title: 'ブラウザーセッション',
        description: 'Quillmere がブラウザーのセッションデータを読み取れるかどうか。',
      },
      microphone: { title: 'マイク', description: '録音とリアルタイム文字起こしに使います。' },
      screenRecording: { title: '画面収録', description: '画面の録画と、システム音声のキャプチャに使います。' },
      accessibility: {
        title: 'アクセシビリティ',
        description: '音声入力と、ほかのウィンドウの操作に使います。',
      },
    },
  },
  runtime: {
    title: '実行時の切り替え',
    description: 'アプリを終了すると元に戻ります。',
    sessionOnly: '今回のみ',
    sqlLogs: {
      title: 'SQL クエリのログ',
      description: 'データベースへのクエリをすべてコンソールに出力します。',
    },
    mainWindowDevTools: {
      title: 'メインウィンドウの開発者ツール',
      description: 'メインウィンドウの開発者ツールを開閉します。',
    },
    asrMode: {
      title: 'リアルタイム認識の方式',
      description:
        'これから始めるリアルタイム文字起こしの方式を置き換えます。なくなる可能性があるため、文の区切りの設定を優先してください。',
      options: {
        standard: {
          label: '設定どおり（SileroVadTwoLine）',
          description: 'Silero による音声検出。プレビューの行と確定した行',
        },
        fixedWindow: { label: 'FixedWindow', description: '一定の時間で区切る方式。雑音の中でも安定' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: '音量による音声検出。プレビューの行と確定した行',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Silero による音声検出。プレビューの行と確定した行',
        },
      },
    },
    vadPerSegment: {
      title: '区間ごとの音声検出',
      description: 'ファイルの文字起こしにのみ使います。なくなる可能性があるため、文の区切りの設定を優先してください。',
    },
    capturePath: {
      title: '音声のキャプチャ方法',
      description: '何が音声をキャプチャするかを選びます。次のリアルタイム文字起こしまたは録音から適用されます。',
      options: {
        auto: {
          label: '自動',
          description:
            'システムが対応していればキャプチャエンジン、そうでなければウィンドウがキャプチャします。既定の設定です。',
        },
        webview: { label: '常にウィンドウ', description: '常にウィンドウがキャプチャします' },
        captureEngine: {
          label: '常にキャプチャエンジン',
          description: '常にキャプチャエンジンがキャプチャします。トラブルシューティング専用です',
        },
      },
    },
  },
  captureEngine: {
    serve: 'サービスプロセス',
    serveDescription: 'キャプチャエンジンの常駐プロセスです（stdin と stdout による JSON-RPC）。',
    runningWithPid: '実行中（PID：{pid}）',
    stopped: '停止',
    start: '開始',
    stop: '停止',
    refresh: '更新',
    localChecks: 'ローカルの確認',
    serveCommands: 'サービスのコマンド',
    startFirst: '先にサービスプロセスを開始してください',
    commands: {
      ping: '動作の確認',
      capabilities: 'このプラットフォームでキャプチャできるもの',
      permissions: '画面収録とマイクの権限の状態',
      sources: 'キャプチャできる画面とアプリ',
      microphones: 'マイク',
      capability: {
        label: '対応状況の確認',
        description: 'システムのバージョン、実行ファイル、画面収録の権限を確認します',
      },
      fallback: {
        label: 'キャプチャ方法',
        description: '強制設定も含め、今なら何が音声をキャプチャするかを表示します',
      },
    },
    totals: '種類ごとのキャプチャ元',
    appPicture: 'アプリの画像',
    screenPicture: '画面の画像',
    preview: 'プレビュー',
    logoOf: '{name} のロゴ',
    previewOf: '{name} のプレビュー',
    thumbnailOf: '{name} のサムネイル',
    previewFailed: 'プレビューに失敗しました',
    previewMalformed: 'プレビューの形式が正しくありません',
  },
}
