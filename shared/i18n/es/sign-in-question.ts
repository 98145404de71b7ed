/*
 * Supplies the Spanish question asked before a link signs the user in.
 */
import type { SignInQuestion } from '../en/sign-in-question'

/**
 * The buttons have no keys, only positions: sign in comes first and cancel second, so their order
 * must be kept.
 */
export const signInQuestion: SignInQuestion = {
  message: '¿Iniciar sesión con este enlace?',
  detail:
    'Un enlace quiere conectar Quillmere a una cuenta. Continúa solo si acabas de iniciar sesión en el sitio web.',
  buttons: ['Iniciar sesión', 'Cancelar'],
}
