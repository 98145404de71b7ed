/*
 * Provides the French hints and labels for live transcription and its captions.
 */
import type { Translated } from '../locale-module'

/**
 * `startTip` quotes the button name "Démarrer", so it has to follow that label. `endTip` tells the
 * user that stopping turns text and sound into a note.
 */
export const stream: Translated<'stream'> = {
  startTip: 'Appuyez sur Démarrer et parlez. Vos mots apparaissent ici.',
  endTip: 'À l’arrêt, le texte et son enregistrement deviennent une note.',
  alwaysOnTop: 'Garder au premier plan',
  autoScrollTip: 'Suit le texte',
  backgroundOpacity: 'Opacité',
  captionStyleFocusTooltip: 'Style : simple',
  captionStyleKaraokeTooltip: 'Style : lumineux',
  captionTip: 'Sous-titres au-dessus des autres fenêtres',
  title: 'Transcription en temps réel',
  useDetailMode: 'Afficher les temps',
  subtitleExamples: 'Les sous-titres apparaissent ici dès que quelqu’un parle',
}
