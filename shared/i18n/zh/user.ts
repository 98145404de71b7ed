/*
 * Simplified Chinese texts for the user's account details and for the AI token usage of the
 * current period.
 */
import type { Translated } from '../locale-module'

export const user: Translated<'user'> = {
  userInfo: {
    title: '用户信息',
    loginNow: '立即登录',
    email: '邮箱',
    userCenter: '用户中心',
  },
  aiChat: {
    title: 'AI 数据',
    description: '数据统计可能有延迟，仅供参考',
    availablePeriod: '当前周期',
    availableToken: '可用 Token',
    usedToken: '已用 Token',
  },
}
