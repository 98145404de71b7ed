/*
 * Japanese texts for the account details and the AI token usage of the current period.
 */
import type { Translated } from '../locale-module'

/**
 * The usage description says the figures can lag behind, so they are only a guide.
 */
export const user: Translated<'user'> = {
  userInfo: {
    title: 'ユーザー情報',
    loginNow: '今すぐログイン',
    email: 'メールアドレス',
    userCenter: 'ユーザーセンター',
  },
  aiChat: {
    title: 'AI データ',
    description: '統計は遅れて反映されることがあります。目安としてご利用ください',
    availablePeriod: '現在の期間',
    availableToken: '利用可能なトークン',
    usedToken: '使用済みトークン',
  },
}
