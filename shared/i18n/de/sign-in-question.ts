/*
 * German wording for confirming a sign-in that a link has requested.
 */
import type { SignInQuestion } from '../en/sign-in-question'

/**
 * Order matters in buttons: index 0 signs in, index 1 cancels.
 */
export const signInQuestion: SignInQuestion = {
  message: 'Mit diesem Link anmelden?',
  detail:
    'Ein Link möchte Quillmere bei einem Konto anmelden. Fahren Sie nur fort, wenn Sie sich soeben selbst auf der Website angemeldet haben.',
  buttons: ['Anmelden', 'Abbrechen'],
}
