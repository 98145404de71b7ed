/*
 * Japanese texts for the task centre: the table of running and queued tasks, the question before
 * stopping one, and the reasons a task waits.
 */
import type { Translated } from '../locale-module'

/**
 * Each "waitsFor" entry pairs a title with a hint that promises transcription resumes by itself
 * once the file, disk space or model is back. The stop question promises that text transcribed so
 * far is kept. Both describe behaviour, so they must change along with it.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: '名前',
    status: '状態',
    progress: '進行状況',
    modalTitle: 'タスクセンター',
    modalDescription: '実行中と待機中のタスクを確認できます。',
    actions: '操作',
    removeFromQueueTooltip: '順番待ちから外す',
    confirmStopTask: {
      title: 'このタスクを停止しますか？',
      body: 'すでに文字起こしした内容は残ります。あとでもう一度実行できます。',
    },
  },
  title: 'タスク',
  runningTask: '進行中のタスク',
  allTaskDone: '実行中のタスクはありません',
  saveFailed: '文字起こしを保存できませんでした。ディスクの空き容量を確認して、もう一度お試しください。',
  status: {
    running: '実行中',
  },
  waitsFor: {
    file: {
      title: 'ファイルを待っています',
      hint: 'ファイルが見つかりません。ディスクまたはカードが接続されると、文字起こしは自動的に再開します。',
    },
    room: {
      title: 'ディスクの空きを待っています',
      hint: 'ディスクがいっぱいです。空きができると、文字起こしは自動的に再開します。',
    },
    model: {
      title: 'モデルを待っています',
      hint: '必要な音声モデルがないか、壊れています。もう一度ダウンロードすると、文字起こしは自動的に再開します。',
    },
  },
  queue: {
    title: 'タスク',
    empty: 'この種類のタスクはありません',
  },
  emptyState: {
    title: '実行中のものはありません',
    description: '文字起こし中や順番待ちのファイルがここに表示されます。完了したものはノートにあります。',
  },
}
