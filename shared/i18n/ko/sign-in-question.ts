/*
 * Korean question shown before a link signs the user in.
 */
import type { SignInQuestion } from '../en/sign-in-question'

/**
 * Keep the button order: signing in first, cancelling second.
 */
export const signInQuestion: SignInQuestion = {
  message: '이 링크로 로그인할까요?',
  detail: '링크가 Quillmere를 계정에 로그인시키려고 합니다. 방금 웹 사이트에서 직접 로그인한 경우에만 계속하세요.',
  buttons: ['로그인', '취소'],
}
