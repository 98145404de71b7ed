/*
 * Provides the German texts of the dialog that asks to replace old live transcription models,
 * which the new engine can't run.
 */
import type { Translated } from '../locale-module'

/**
 * Confirming deletes models, so warning says both what goes and what stays: Whisper models,
 * recordings and notes. Keep it true if the deletion ever covers more.
 */
export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: 'Ihre Echtzeitmodelle müssen ersetzt werden',
    subtitle: 'Quillmere hat eine neue Engine für die Echtzeit-Transkription',
    description:
      'In Ihrem Modellordner liegen Modelle einer früheren Version, die die neue Engine nicht ausführen kann.',
    benefits: {
      title: 'Was die neuen Modelle bringen',
      moreLanguages: 'Mehr Sprachen',
      betterPerformance: 'Schnellere Erkennung',
      improvedAccuracy: 'Weniger Fehler',
    },
    warning: {
      title: 'Die alten Modelle werden gelöscht',
      description: 'Ihre Whisper-Modelle, Aufnahmen und Notizen bleiben, wie sie sind.',
    },
    hint: 'Als Nächstes öffnen sich die Einstellungen. Dort finden Sie die neuen Modelle unter Downloads.',
    confirm: 'Alte Modelle löschen',
    processing: 'Wird gelöscht...',
  },
}
