/*
 * German labels for the account details and for the figures on AI usage, which are described as
 * approximate.
 */
import type { Translated } from '../locale-module'

export const user: Translated<'user'> = {
  userInfo: {
    title: 'Benutzerdaten',
    loginNow: 'Jetzt anmelden',
    email: 'E-Mail',
    userCenter: 'Benutzerkonto',
  },
  aiChat: {
    title: 'KI-Nutzung',
    description: 'Die Zahlen können verzögert sein und dienen nur zur Orientierung',
    availablePeriod: 'Aktueller Zeitraum',
    availableToken: 'Verfügbare Token',
    usedToken: 'Verbrauchte Token',
  },
}
