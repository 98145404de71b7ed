/*
 * Holds the German texts that explain which system permissions are needed and how to grant them.
 */
import type { Translated } from '../locale-module'

/**
 * Two actions groups exist at different depths: the outer one opens the settings, the one in
 * homeGuide checks again. {{helper}} is a placeholder, so its name must stay untranslated.
 */
export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: 'Einstellungen öffnen',
  },
  homeGuide: {
    title: 'Berechtigungen',
    requiredTitle: 'Berechtigung nötig',
    description: 'Erlauben Sie Folgendes in den Systemeinstellungen und prüfen Sie dann erneut.',
    actions: {
      recheck: 'Erneut prüfen',
    },
    permissions: {
      microphone: {
        title: 'Mikrofon',
        description: 'Nötig, um Ihre Stimme aufzunehmen und zu transkribieren.',
      },
      screenRecording: {
        title: 'Bildschirmaufnahme',
        description: 'Nötig, um den Ton von Anwendungen und des Systems aufzunehmen.',
      },
    },
    helperIdentity: 'Suchen Sie in den Systemeinstellungen nach {{helper}}.',
  },
}
