/*
 * Japanese wording for the table of transcription runs, with its columns, states, filter and row
 * actions.
 */
import type { Translated } from '../locale-module'

/**
 * header.useGPU and header.runtime share the label 処理方法, so keep them alike. queued and waiting
 * are different states, as are failed and unfinished, and each has its own word. header.failedLog
 * heads the problem description, while actions.copyFailedLog labels the action on the error log.
 */
export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: '操作',
  },
  status: {
    queued: '順番待ち',
    failed: '失敗',
    finished: '完了',
    running: '実行中',
    waiting: '待機中',
    unfinished: '未完了',
  },
  filter: {
    all: 'すべて',
  },
  header: {
    language: '言語',
    model: 'モデル',
    duration: '所要時間',
    status: '状態',
    useGPU: '処理方法',
    runtime: '処理方法',
    actions: '操作',
    createdDate: '開始日時',
    failedLog: '問題の内容',
  },
  actions: {
    view: '文字起こしを表示',
    copyFailedLog: 'エラーログ',
    useTranscription: 'この文字起こしを使う',
  },
  contextMenu: {
    openLocation: 'フォルダーに表示',
  },
}
