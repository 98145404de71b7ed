/*
 * Labels the account details and AI token figures in French.
 */
import type { Translated } from '../locale-module'

/**
 * `aiChat.description` warns that the figures may lag and are only indicative.
 */
export const user: Translated<'user'> = {
  userInfo: {
    title: 'Informations utilisateur',
    loginNow: 'Se connecter',
    email: 'E-mail',
    userCenter: 'Espace utilisateur',
  },
  aiChat: {
    title: 'Données d’IA',
    description: 'Les statistiques peuvent être différées et sont données à titre indicatif',
    availablePeriod: 'Période en cours',
    availableToken: 'Jetons disponibles',
    usedToken: 'Jetons utilisés',
  },
}
