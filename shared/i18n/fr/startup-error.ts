/*
 * Words in French the notice for a window that failed to start, with offers to copy a diagnosis,
 * open the logs, get help or reload.
 */
import type { Translated } from '../locale-module'

/**
 * The window names begin with a capital article because they open `headline`: "La fenêtre de
 * dictée n’a pas pu démarrer". `copy`, `logs` and `report` share one shape, a label followed by
 * the working, done and failed texts.
 */
export const startupError: Translated<'startupError'> = {
  windows: {
    caption: 'La fenêtre des sous-titres',
    dictation: 'La fenêtre de dictée',
    global: 'La fenêtre de transcription en direct',
  },
  headline: '{{title}} n’a pas pu démarrer',
  hint: 'Redémarrez l’application et réessayez. Si le problème persiste, consultez le journal.',
  copy: {
    label: 'Copier le diagnostic',
    working: 'Copie en cours...',
    done: 'Le diagnostic a été copié dans le presse-papiers.',
    failed: 'La copie a échoué. Veuillez copier l’erreur à la main.',
  },
  logs: {
    label: 'Ouvrir le dossier des journaux',
    working: 'Ouverture...',
    done: 'Le dossier des journaux a été ouvert.',
    failed: 'Impossible d’ouvrir le dossier des journaux.',
  },
  report: {
    label: 'Commentaires et aide',
    working: 'Ouverture...',
    done: 'La page d’aide a été ouverte.',
    failed: 'Impossible d’ouvrir la page d’aide.',
  },
  reload: 'Recharger la fenêtre',
}
