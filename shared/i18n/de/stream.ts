/*
 * Holds the German hints and control labels for live transcription and its captions.
 */
import type { Translated } from '../locale-module'

/**
 * Both caption style texts repeat the prefix "Stil:" and name the style that the key stands for,
 * so Focus reads "schlicht" and Karaoke "leuchtend".
 */
export const stream: Translated<'stream'> = {
  startTip: 'Drücken Sie auf Starten und sprechen Sie. Ihre Worte erscheinen hier.',
  endTip: 'Wenn Sie stoppen, werden Text und Aufnahme zu einer Notiz.',
  alwaysOnTop: 'Im Vordergrund halten',
  autoScrollTip: 'Folgt dem Text',
  backgroundOpacity: 'Deckkraft',
  captionStyleFocusTooltip: 'Stil: schlicht',
  captionStyleKaraokeTooltip: 'Stil: leuchtend',
  captionTip: 'Untertitel über anderen Fenstern',
  title: 'Echtzeit-Transkription',
  useDetailMode: 'Zeiten anzeigen',
  subtitleExamples: 'Sobald jemand spricht, erscheinen hier Untertitel',
}
