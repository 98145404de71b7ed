/*
 * Russian words for the user's account details and for the AI token allowance, whose description
 * warns that the figures may lag behind.
 */
import type { Translated } from '../locale-module'

export const user: Translated<'user'> = {
  userInfo: {
    title: 'Данные пользователя',
    loginNow: 'Войти',
    email: 'Эл. почта',
    userCenter: 'Личный кабинет',
  },
  aiChat: {
    title: 'Данные ИИ',
    description: 'Статистика может запаздывать и приводится для справки',
    availablePeriod: 'Текущий период',
    availableToken: 'Доступно токенов',
    usedToken: 'Использовано токенов',
  },
}
