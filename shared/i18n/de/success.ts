/*
 * Provides the German confirmations shown after an action has succeeded.
 */
import type { Translated } from '../locale-module'

/**
 * The two language texts report different outcomes: languageDetected just names the language,
 * while languageDetectedAndUpdated also says that it was adopted. Both need {{language}} spelled
 * as it is.
 */
export const success: Translated<'success'> = {
  copySuccess: 'In die Zwischenablage kopiert',
  deleteSuccess: 'Gelöscht',
  modelDeleteSuccess: 'Das Modell wurde gelöscht',
  exportSuccess: 'Die Datei wurde exportiert',
  downloadSuccess: 'Download abgeschlossen',
  feedbackSuccess: 'Erfolgreich gesendet',
  saveSuccess: 'Gespeichert',
  modifySuccess: 'Die Änderung wurde übernommen',
  logoutSuccess: 'Sie wurden abgemeldet',
  operationSuccess: 'Vorgang erfolgreich',
  accessAiServiceSuccess: 'Der KI-Dienst funktioniert',
  fileRebindSuccess: 'Die Datei wurde neu verknüpft',
  languageDetected: 'Erkannte Sprache: {{language}}',
  languageDetectedAndUpdated: 'Sprache erkannt und übernommen: {{language}}',
}
