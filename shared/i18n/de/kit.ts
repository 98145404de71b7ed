/*
 * Labels small reusable controls in German.
 */
import type { Translated } from '../locale-module'

/**
 * German puts the verb last, so {{tag}} opens the text: "Musik" gives "Musik entfernen".
 */
export const kit: Translated<'kit'> = {
  addTags: 'Stichwörter hinzufügen...',
  removeTag: '{{tag}} entfernen',
  clearTags: 'Alle Stichwörter entfernen',
  increase: 'Erhöhen',
  decrease: 'Verringern',
  pickDate: 'Datum wählen',
  removeImage: 'Bild entfernen',
  notifications: 'Benachrichtigungen',
  confirmations: 'Bestätigungen',
  minimize: 'Minimieren',
  maximize: 'Maximieren',
  restore: 'Wiederherstellen',
}
