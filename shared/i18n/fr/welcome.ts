/*
 * Greets the user in French, offers a speed test and the permissions, and heads the lists of what
 * a version brings.
 */
import type { Translated } from '../locale-module'

/**
 * In `whatsnew.empty`, "notes" means the notes about a version, not the user's own.
 * `panel.whatsNew` is a heading and differs only by a capital letter from the `whatsnew` group, so
 * take care when looking either up.
 */
export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: 'Premiers pas',
      benchmarkTitle: 'Trouvez le meilleur modèle pour cet ordinateur',
      benchmarkDescription: 'Un court test mesure cet ordinateur et conseille un moteur et un modèle.',
      benchmarkAction: 'Lancer le test',
      permissionsTitle: 'Autoriser l’enregistrement',
      permissionsDescription:
        'L’enregistrement et la transcription en temps réel ont besoin du microphone et de l’écran.',
      permissionsAction: 'Voir les autorisations',
    },
  },
  panel: {
    welcome: 'Bienvenue dans Quillmere',
    whatsNew: 'Nouveautés',
  },
  whatsnew: {
    empty: 'Cette version n’a pas de notes.',
    sections: {
      highlights: 'Points forts',
      features: 'Nouvelles fonctions',
      fixes: 'Corrections',
      perf: 'Performances',
      breaking: 'Changements importants',
    },
  },
}
