/*
 * Supplies the Japanese wording of the question that asks whether a link may sign the user in.
 */
import type { SignInQuestion } from '../en/sign-in-question'

/**
 * The buttons are told apart only by position, so the order must stay: sign in first, cancel
 * second.
 */
export const signInQuestion: SignInQuestion = {
  message: 'このリンクでログインしますか？',
  detail:
    'リンクが Quillmere をアカウントにログインさせようとしています。ご自身でウェブサイトにログインした直後の場合にのみ続けてください。',
  buttons: ['ログイン', 'キャンセル'],
}
