/*
 * Japanese texts for the live transcription window and its captions.
 */
import type { Translated } from '../locale-module'

/**
 * The two caption style names follow the look, not the key: Focus reads as "simple" and Karaoke as
 * "glowing".
 */
export const stream: Translated<'stream'> = {
  startTip: '「開始」を押して話すと、ここに文字が表示されます。',
  endTip: '停止すると、文字起こしと録音がノートになります。',
  alwaysOnTop: '常に手前に表示',
  autoScrollTip: '自動スクロール中',
  backgroundOpacity: '不透明度',
  captionStyleFocusTooltip: 'スタイル：シンプル',
  captionStyleKaraokeTooltip: 'スタイル：発光',
  captionTip: 'ほかのウィンドウの手前に字幕を表示',
  title: 'リアルタイム文字起こし',
  useDetailMode: '時刻を表示',
  subtitleExamples: '誰かが話し始めると、ここに字幕が表示されます',
}
