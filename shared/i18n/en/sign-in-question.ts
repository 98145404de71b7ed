/** Asked when a link wants to sign the user in and nobody expected it. */
export interface SignInQuestion {
  message: string
  detail: string
  buttons: [signIn: string, cancel: string]
}

export const signInQuestion: SignInQuestion = {
  message: 'Sign in with this link?',
  detail:
    'A link wants to sign Quillmere in to an account. Go on only if you have just signed in on the web site yourself.',
  buttons: ['Sign In', 'Cancel'],
}
