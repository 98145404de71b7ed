/**
 * Texts for live transcription and its caption window. The style keys do not match their wording:
 * `captionStyleFocusTooltip` reads 'plain' and `captionStyleKaraokeTooltip` reads 'glowing'.
 * `useDetailMode` is shown as 'Show the times'.
 */
export const stream = {
  startTip: 'Press Start and speak. Your words appear here.',
  endTip: 'When you stop, the text and its recording become a note.',
  alwaysOnTop: 'Keep on top',
  autoScrollTip: 'Following along',
  backgroundOpacity: 'Opacity',
  captionStyleFocusTooltip: 'Style: plain',
  captionStyleKaraokeTooltip: 'Style: glowing',
  captionTip: 'Captions above other windows',
  title: 'Live transcription',
  useDetailMode: 'Show the times',
  subtitleExamples: 'Captions appear here as soon as somebody speaks',
}
