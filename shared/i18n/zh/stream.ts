/*
 * Chinese words for live transcription and its captions; endTip promises that stopping saves the
 * text and the recording as a note.
 */
import type { Translated } from '../locale-module'

export const stream: Translated<'stream'> = {
  startTip: '点击“开始”并说话，文字会显示在这里。',
  endTip: '停止后，文字和录音会保存为笔记。',
  alwaysOnTop: '窗口置顶',
  autoScrollTip: '自动滚动',
  backgroundOpacity: '不透明度',
  captionStyleFocusTooltip: '样式：简洁',
  captionStyleKaraokeTooltip: '样式：高亮',
  captionTip: '在其他窗口上方显示字幕',
  title: '实时转录',
  useDetailMode: '显示时间',
  subtitleExamples: '有人说话时，字幕会立即显示在这里',
}
