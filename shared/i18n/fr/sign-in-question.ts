/*
 * Asks in French whether a link may sign the app in to an account.
 */
import type { SignInQuestion } from '../en/sign-in-question'

/**
 * Order matters in `buttons`: the first label accepts, the second cancels.
 */
export const signInQuestion: SignInQuestion = {
  message: 'Se connecter avec ce lien ?',
  detail: 'Un lien veut connecter Quillmere à un compte. Ne continuez que si vous venez de vous connecter sur le site.',
  buttons: ['Se connecter', 'Annuler'],
}
