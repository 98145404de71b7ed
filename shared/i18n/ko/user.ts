/*
 * Korean labels for the account and its AI token use.
 */
import type { Translated } from '../locale-module'

/**
 * The description warns that the numbers may lag and are for reference.
 */
export const user: Translated<'user'> = {
  userInfo: {
    title: '사용자 정보',
    loginNow: '지금 로그인',
    email: '이메일',
    userCenter: '사용자 센터',
  },
  aiChat: {
    title: 'AI 데이터',
    description: '통계는 늦게 반영될 수 있으며 참고용입니다',
    availablePeriod: '현재 기간',
    availableToken: '사용 가능한 토큰',
    usedToken: '사용한 토큰',
  },
}
