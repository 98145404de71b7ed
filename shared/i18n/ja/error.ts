/*
 * Japanese messages for operations that failed, from transcription and model loading to capture,
 * storage and network trouble. Most entries are single sentences, while fileNotExist is a title
 * with a description. Interrupted captures form families told apart by source and cause.
 * messages.ts embeds this same object, so an edit here reaches that section as well.
 */
import type { Translated } from '../locale-module'

/**
 * Among the interruption messages, the plain variants list possible causes, while those with
 * BySystem in the key state that a screen lock or sleep was detected during the session. Global
 * capture has its own texts because it asks the user to check sound output and shared displays
 * instead of choosing a window again. The LikelySystemKill text names 25 GB of free space as a
 * fixed figure. startRecordingFailed and filmInterruptedBody speak of video (録画), whereas
 * recordSaveFailed speaks of sound (録音). libraryHeld says the program keeps retrying, so it asks
 * nothing of the user. {{name}} in noSoundInFile is filled in with the file concerned.
 */
export const error: Translated<'error'> = {
  pleaseTryAgain: '操作中に問題が発生しました。もう一度お試しください',
  somethingWentWrong: '問題が発生しました。しばらくしてからもう一度お試しください。',
  somethingFailed: '問題が発生しました。問題を報告するか、アプリを再起動してください',
  startRecordingFailed: '録画に失敗しました。アプリの一覧を更新してもう一度お試しください',
  displayAudioTrackMissing:
    '選択したウィンドウのシステム音声を検出できませんでした。共有中のウィンドウで音声が再生されていることを確認して、もう一度お試しください。',
  failToChangeLanguage: '言語を変更できませんでした',
  translateFailed: '翻訳に失敗しました。もう一度試すか、別のサービスに切り替えてください',
  noSoundInFile: '{{name}} から音声を読み取れませんでした',
  convertFfmpegFailed: '音声形式の変換中に問題が発生しました',
  stopWhisperStreamFailed: 'リアルタイム文字起こしの停止中に不明な問題が発生しました。もう一度お試しください',
  pauseFailed: 'リアルタイム文字起こしを一時停止できませんでした',
  continueFailed: 'リアルタイム文字起こしを再開できませんでした',
  transcribeFailed: '文字起こしに失敗しました。しばらくしてからもう一度お試しください',
  taskAlreadyRunning: 'タスクはすでに実行中です。完了までお待ちください。',
  fileNotExist: {
    title: 'ファイルが存在しません',
    desc: 'メディアファイルを確認してください',
  },
  alreadyInQueue: 'このタスクは待機中です。実行中のタスクが完了してから新しいタスクを実行してください',
  downloadFailed: 'ダウンロードに失敗しました。しばらくしてからもう一度お試しください',
  offline: 'ネットワークが切断されました',
  recordSaveFailed: '録音ファイルを保存できませんでした',
  checkUpdateFailed:
    'アップデートを確認できませんでした。再試行しても解決しない場合は、公式サイトから最新のインストーラーをダウンロードしてください',
  accessAIFailed: 'AI へのアクセス中に問題が発生しました。しばらくしてからもう一度お試しください',
  accessAiServiceFailed: 'AI サービスにアクセスできません。サービスの状態を確認してください',
  accessAiServiceModelFailed: '現在のモデルを読み込めませんでした。モデルが読み込まれているか確認してください',
  listModelFailed: 'モデルの一覧を取得できませんでした。baseUrl を確認してください',
  getListDataFailed: '一覧を取得できませんでした。しばらくしてからもう一度お試しください',
  loadModelFailed: 'モデルを読み込めませんでした。モデルファイルを確認してもう一度お試しください',
  invalidModel: 'この音声モデルがないか、壊れています。設定でもう一度ダウンロードしてください。',
  languageDetectionFailed: '言語を検出できませんでした。もう一度お試しください',
  captureInterruptedTitle: 'アプリのキャプチャが中断されました',
  captureInterruptedBody:
    'アプリのリアルタイム文字起こしのキャプチャ元が中断されました。主な原因は、画面ロック、スリープ、スクリーンセーバー、共有ウィンドウを閉じたり切り替えたりしたこと、画面収録の権限の変更です。ウィンドウを選び直して、もう一度開始してください。',
  filmInterruptedBody:
    '録画が中断されました。主な原因は、ウィンドウを閉じたこと、画面ロック、スリープです。それまでに録画した内容は保存されます。',
  captureInterruptedLikelySystemKillBody:
    'システム音声のキャプチャがシステムによって中断されました。セッションを停止し、ここまでの音声を保存しました。macOS では、ディスクの空き容量が少ないと ScreenCaptureKit の音声ストリームが終了することがあります。空き容量が 25 GB 未満でないか確認し、容量を空けてからもう一度開始してください。',
  captureInterruptedBySystemTitle: 'システムの状態が変わり、キャプチャが中断されました',
  captureInterruptedBySystemBody:
    'セッション中に画面ロックまたはスリープが検出されたため、アプリのキャプチャが中断されました。ロックを解除するか復帰してから、ウィンドウを選び直してもう一度開始してください。',
  globalCaptureInterruptedTitle: 'システム全体のリアルタイム文字起こしが停止しました',
  globalCaptureInterruptedBody:
    'システム全体のリアルタイム文字起こしで、システム音声のキャプチャが中断されました。セッションを停止し、ここまでの音声を保存しました。画面収録の権限、音声出力、共有ディスプレイの状態を確認してから、もう一度開始してください。',
  globalCaptureInterruptedBySystemBody:
    'セッション中に画面ロックまたはスリープが検出されたため、システム全体のリアルタイム文字起こしの音声キャプチャが中断されました。ロックを解除するか復帰してから、もう一度開始してください。',
  microphoneInterruptedTitle: 'マイクのキャプチャが中断されました',
  microphoneInterruptedBody:
    'マイクのキャプチャが中断されました。主な原因は、画面ロック、スリープ、マイクの切断、マイクの権限の変更です。入力デバイスを確認して、もう一度開始してください。',
  microphoneInterruptedBySystemTitle: 'システムの状態が変わり、マイクのキャプチャが中断されました',
  microphoneInterruptedBySystemBody:
    'セッション中に画面ロックまたはスリープが検出されたため、マイクのキャプチャが中断されました。ロックを解除するか復帰し、入力デバイスを確認してもう一度開始してください。',
  copyFailed: 'テキストをコピーできませんでした',
  memoryFull: 'このモデルにはメモリが足りません。より小さいモデルを選ぶか、ほかのプログラムを閉じてください。',
  diskFull: 'ディスクがいっぱいです。空き容量を確保してから、もう一度お試しください。',
  libraryHeld: '現在ライブラリに書き込めません。Quillmere は書き込みを繰り返し試みています。',
  diskMissing: '選んだフォルダーのあるドライブが接続されていません',
  pathNotAllowed: 'Quillmere はこのファイルまたはフォルダーにアクセスできません。もう一度選択してください。',
}
