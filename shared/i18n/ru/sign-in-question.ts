/*
 * Words the Russian question asked before signing in through a link.
 */
import type { SignInQuestion } from '../en/sign-in-question'

/**
 * The buttons have no keys, so their order carries the meaning.
 */
export const signInQuestion: SignInQuestion = {
  message: 'Войти по этой ссылке?',
  detail: 'Ссылка предлагает войти в аккаунт Quillmere. Продолжайте, только если вы сами только что вошли на сайте.',
  buttons: ['Войти', 'Отмена'],
}
