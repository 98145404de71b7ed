/*
 * Words a feedback area in German, where users write to the makers and read replies as
 * conversations. It also covers the cases without a conversation: none started yet, loading
 * failed, answered by e-mail, or not signed in.
 */
import type { Translated } from '../locale-module'

/**
 * The keys under types are capitalised and must match in case. unreadSummary puts {{count}} after
 * a colon so that one wording suits any number: "ungelesene Antworten: 1" and "ungelesene
 * Antworten: 3".
 */
export const feedbackCenter: Translated<'feedbackCenter'> = {
  title: 'Feedback',
  unreadSummary: 'Feedback, ungelesene Antworten: {{count}}',
  types: {
    Advice: 'Vorschlag',
    Issue: 'Problem',
    Demand: 'Wunsch',
  },
  threads: 'Unterhaltungen',
  submit: 'Absenden',
  newFeedback: 'Neues Feedback',
  emptyTitle: 'Noch kein Feedback',
  emptyDescription: 'Sagen Sie uns, was Ihnen fehlt oder was schiefging. Unsere Antworten erscheinen hier.',
  selectThread: 'Unterhaltung auswählen',
  selectThreadHint: 'Hier erscheinen ihre Nachrichten.',
  markCompleted: 'Als erledigt markieren',
  markCompletedConfirmDescription: 'Die Unterhaltung endet, und keine Seite kann mehr etwas dazu schreiben.',
  selectedAttachments: 'Bilder',
  selectedAttachmentsHint: 'Bilder werden zusammen mit Ihrem Text gesendet.',
  attachImage: 'Bilder anhängen',
  attachedLog: 'Protokoll angehängt',
  placeholder: 'Antwort schreiben…',
  loadFailedTitle: 'Die Unterhaltungen konnten nicht geladen werden',
  loadFailedDescription: 'Prüfen Sie die Verbindung und aktualisieren Sie dann.',
  legacyEmailTitle: 'Per E-Mail beantwortet',
  legacyEmailDescription:
    'Zu diesem Feedback gibt es hier keine Nachrichten. Falls wir geantwortet haben, ging die Antwort an Ihre E-Mail-Adresse.',
  originalFeedback: 'Ihr Feedback',
  emailFollowUpTitle: 'Sie sind nicht angemeldet',
  emailFollowUpDescription: 'Melden Sie sich zuerst an, damit wir Ihnen hier antworten können.',
}
