/*
 * Japanese texts for the dialog that replaces older live transcription models which the new engine
 * cannot run.
 */
import type { Translated } from '../locale-module'

/**
 * The confirm button deletes, so the warning has to name what stays: Whisper models, recordings
 * and notes.
 */
export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: 'リアルタイムモデルの入れ替えが必要です',
    subtitle: 'リアルタイム文字起こしのエンジンが新しくなりました',
    description: 'モデルフォルダーに、新しいエンジンでは動かない以前のバージョンのモデルがあります。',
    benefits: {
      title: '新しいモデルの特長',
      moreLanguages: 'より多くの言語',
      betterPerformance: 'より速い認識',
      improvedAccuracy: 'より少ない誤り',
    },
    warning: {
      title: '以前のモデルは削除されます',
      description: 'Whisper モデル、録音、ノートはそのまま残ります。',
    },
    hint: '続いて設定が開きます。新しいモデルは「ダウンロード」にあります。',
    confirm: '以前のモデルを削除',
    processing: '削除しています…',
  },
}
