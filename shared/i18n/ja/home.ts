/*
 * Japanese wording for the home page, with its cards for starting work and its drop area for media
 * files. Every card has a title, a description and a button text. The drag texts follow the state
 * of the drop area: idle, holding an acceptable file, or holding one of an unsupported type.
 */
import type { Translated } from '../locale-module'

/**
 * The card names distinguish the source of the sound: realTime is the microphone, realTimeApp a
 * single application and global the whole system, yet all three buttons read 文字起こしを開始. recording
 * captures sound only, while recordApp takes picture and sound. subtitle says files are
 * transcribed locally and not sent out, so it has to stay true if processing changes.
 * notMediaFiles explains why some dropped files were left out.
 */
export const home: Translated<'home'> = {
  title: '音声をテキストに',
  subtitle: 'ファイルはこのコンピューター上で文字起こしされ、外部には送信されません。',
  header: {
    toolbar: 'ホームのツールバー',
  },
  mainCards: {
    files: {
      title: 'ファイルの文字起こし',
      desc: '一般的な音声・動画ファイルを文字起こしします',
      buttonText: 'ファイルを選択',
    },
    realTime: {
      title: 'マイクのリアルタイム文字起こし',
      desc: 'マイクの音声をリアルタイムで文字起こしします',
      buttonText: '文字起こしを開始',
    },
    recording: {
      title: '録音',
      desc: 'マイクの音声を録音します',
      buttonText: '録音を開始',
    },
    recordApp: {
      title: 'アプリの録画',
      desc: 'アプリの音声と映像を記録します',
      buttonText: 'アプリを録画',
    },
    batch: {
      title: '一括文字起こし',
      desc: '複数のファイルを同時に文字起こしします',
      buttonText: '文字起こしを準備',
    },
    realTimeApp: {
      title: 'アプリのリアルタイム文字起こし',
      desc: 'アプリの音声をリアルタイムで文字起こしします',
      buttonText: '文字起こしを開始',
    },
    global: {
      title: 'システム全体のリアルタイム文字起こし',
      desc: 'システムの音声をリアルタイムで文字起こしします',
      buttonText: '文字起こしを開始',
    },
    dictation: {
      title: '音声入力',
      desc: '話した言葉をリアルタイムで文字にして入力します',
      buttonText: '音声入力',
    },
  },
  idleDragTitle: 'メディアファイルをドラッグ＆ドロップして文字起こし。',
  browseHint: 'またはクリックしてファイルを選択します。',
  acceptDragTitle: 'ファイルをドロップすると文字起こしが始まります。',
  rejectDragTitle: 'このファイル形式には対応していません。対応するメディアファイルをドロップしてください。',
  notMediaFiles: '音声・動画ではないため除外しました',
  supportedFormats: '{{formats}} などの形式に対応',
  moreFormats: 'など',
}
