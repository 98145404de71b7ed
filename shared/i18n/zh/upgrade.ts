/*
 * Simplified Chinese texts for the dialog that has old live models deleted because the new engine
 * cannot run them, and then points to the downloads in the settings.
 */
import type { Translated } from '../locale-module'

export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: '实时模型需要更换',
    subtitle: 'Quillmere 采用了新的实时转录引擎',
    description: '模型文件夹中有旧版本的模型，新引擎无法运行它们。',
    benefits: {
      title: '新模型的优势',
      moreLanguages: '支持更多语言',
      betterPerformance: '识别更快',
      improvedAccuracy: '错误更少',
    },
    warning: {
      title: '旧模型将被删除',
      description: 'Whisper 模型、录音和笔记不受影响。',
    },
    hint: '接下来会打开设置，你可以在“下载”中找到新模型。',
    confirm: '删除旧模型',
    processing: '正在删除...',
  },
}
