/*
 * Spanish labels for the account details and the AI usage figures. The description under aiChat
 * tells users that the figures may lag.
 */
import type { Translated } from '../locale-module'

export const user: Translated<'user'> = {
  userInfo: {
    title: 'Datos del usuario',
    loginNow: 'Iniciar sesión',
    email: 'Correo electrónico',
    userCenter: 'Centro de usuario',
  },
  aiChat: {
    title: 'Datos de IA',
    description: 'Las estadísticas pueden llevar retraso y son solo orientativas',
    availablePeriod: 'Periodo actual',
    availableToken: 'Tokens disponibles',
    usedToken: 'Tokens usados',
  },
}
