/*
 * Japanese texts for notices that follow a longer task from start to success or failure. Most
 * tasks supply a title and one text for each stage, and only the wording differs between them.
 */
import type { Translated } from '../locale-module'

/**
 * saveRecording adds three processing texts, chosen by what is being written: plain audio,
 * compressed audio, or audio with video. The last one says 録画 because a picture is involved.
 * downloadCUDA has just a title and a failure text, so code that reads start or success must not
 * expect them there.
 */
export const notification: Translated<'notification'> = {
  login: {
    title: 'ログインの確認',
    start: 'ログイン情報を確認しています。しばらくお待ちください',
    success: 'ログイン情報を確認しました',
    failed: 'ログインできませんでした。しばらくしてからもう一度お試しください',
  },
  runModel: {
    title: 'モデルの実行',
    start: '文字起こしモデルの起動には少し時間がかかります。しばらくお待ちください',
    success: 'モデルが起動し、正常に動作しています',
    failed: 'モデルの実行中に問題が発生しました。もう一度お試しください',
  },
  dictation: {
    title: '音声入力エンジン',
    start: '音声入力エンジンを準備しています。お待ちください',
    success: '音声入力エンジンの準備ができました',
    failed: '音声入力エンジンを起動できませんでした。もう一度お試しください',
  },
  saveRecording: {
    title: '録音を保存',
    start: '録音の保存には少し時間がかかります。しばらくお待ちください',
    success: '録音を保存しました',
    failed: '録音を保存できませんでした',
    processingAudio: '録音を停止して保存し、音声ファイルを準備しています',
    processingCompressedAudio: '録音を停止して保存し、音声を圧縮しています',
    processingAudioVideo: '録画を停止して保存し、音声と動画のファイルを準備しています',
  },
  downloadCUDA: {
    title: 'CUDA ライブラリをダウンロード',
    failed: 'ダウンロードに失敗しました',
  },
}
