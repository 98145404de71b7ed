/*
 * Holds the French texts that ask for system permissions and lead the reader from the system
 * settings back to a new check.
 */
import type { Translated } from '../locale-module'

/**
 * Screen recording is explained by sound, since its permission is needed to capture applications
 * and the system. `{{helper}}` is a placeholder for the name to look for, so its spelling must
 * stay.
 */
export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: 'Ouvrir les réglages',
  },
  homeGuide: {
    title: 'Autorisations',
    requiredTitle: 'Autorisation nécessaire',
    description: 'Autorisez ce qui suit dans les réglages du système, puis vérifiez de nouveau.',
    actions: {
      recheck: 'Vérifier de nouveau',
    },
    permissions: {
      microphone: {
        title: 'Microphone',
        description: 'Nécessaire pour enregistrer et transcrire votre voix.',
      },
      screenRecording: {
        title: 'Enregistrement de l’écran',
        description: 'Nécessaire pour capter le son des applications et du système.',
      },
    },
    helperIdentity: 'Dans les réglages du système, cherchez {{helper}}.',
  },
}
