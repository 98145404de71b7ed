/*
 * Provides the German texts of the welcome area: a banner for the first steps, and the release
 * notes with their section headings.
 */
import type { Translated } from '../locale-module'

/**
 * Keys are case-sensitive, and two differ in just that: panel.whatsNew is a single label, while
 * the top-level whatsnew is the group with the empty text and the sections.
 */
export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: 'Erste Schritte',
      benchmarkTitle: 'Das beste Modell für diesen Computer finden',
      benchmarkDescription: 'Ein kurzer Test misst diesen Computer und empfiehlt eine Engine und ein Modell.',
      benchmarkAction: 'Test starten',
      permissionsTitle: 'Aufnahmen erlauben',
      permissionsDescription: 'Aufnahme und Echtzeit-Transkription brauchen Zugriff auf Mikrofon und Bildschirm.',
      permissionsAction: 'Berechtigungen prüfen',
    },
  },
  panel: {
    welcome: 'Willkommen bei Quillmere',
    whatsNew: 'Neuigkeiten',
  },
  whatsnew: {
    empty: 'Zu dieser Version gibt es keine Hinweise.',
    sections: {
      highlights: 'Höhepunkte',
      features: 'Neue Funktionen',
      fixes: 'Korrekturen',
      perf: 'Leistung',
      breaking: 'Wichtige Änderungen',
    },
  },
}
