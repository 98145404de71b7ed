/*
 * Supplies the Spanish texts that guide a user through granting microphone and screen recording
 * permission in the system settings and then checking again.
 */
import type { Translated } from '../locale-module'

/**
 * The screen recording text speaks of sound because that permission is needed to capture the audio
 * of applications and the system. The {{helper}} slot takes the name to look for in the system
 * settings.
 */
export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: 'Abrir los ajustes',
  },
  homeGuide: {
    title: 'Permisos',
    requiredTitle: 'Permiso necesario',
    description: 'Permite lo siguiente en los ajustes del sistema y compruébalo de nuevo.',
    actions: {
      recheck: 'Comprobar de nuevo',
    },
    permissions: {
      microphone: {
        title: 'Micrófono',
        description: 'Necesario para grabar y transcribir tu voz.',
      },
      screenRecording: {
        title: 'Grabación de pantalla',
        description: 'Necesaria para captar el sonido de las aplicaciones y del sistema.',
      },
    },
    helperIdentity: 'Busca {{helper}} en los ajustes del sistema.',
  },
}
