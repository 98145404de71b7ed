/*
 * Asks before a link signs the user in; signing in is button 0, cancelling button 1.
 */
import type { SignInQuestion } from '../en/sign-in-question'

export const signInQuestion: SignInQuestion = {
  message: '要通过此链接登录吗？',
  detail: '有链接请求让 Quillmere 登录某个账户。请仅在你本人刚刚在网站上登录过时继续。',
  buttons: ['登录', '取消'],
}
