/*
 * Spanish labels and tips for live transcription and its captions, held as one flat object of
 * fixed strings.
 */
import type { Translated } from '../locale-module'

/**
 * startTip quotes the button name Iniciar, so it must change along with that label.
 * subtitleExamples holds a waiting text, not sample captions.
 */
export const stream: Translated<'stream'> = {
  startTip: 'Pulsa Iniciar y habla. Tus palabras aparecen aquí.',
  endTip: 'Al detenerla, el texto y su grabación se convierten en una nota.',
  alwaysOnTop: 'Mantener delante',
  autoScrollTip: 'Sigue el texto',
  backgroundOpacity: 'Opacidad',
  captionStyleFocusTooltip: 'Estilo: sencillo',
  captionStyleKaraokeTooltip: 'Estilo: luminoso',
  captionTip: 'Subtítulos sobre las demás ventanas',
  title: 'Transcripción en tiempo real',
  useDetailMode: 'Mostrar los tiempos',
  subtitleExamples: 'Los subtítulos aparecen aquí en cuanto alguien habla',
}
