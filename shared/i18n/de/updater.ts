/*
 * Holds the German texts for an update, from the offer to download it through to its installation.
 */
import type { Translated } from '../locale-module'

/**
 * installNextTime and installNow answer the same question: the first installs when the user quits,
 * the second restarts at once.
 */
export const updater: Translated<'updater'> = {
  askUpdate: {
    title: 'Neue Version',
    message: 'Es gibt eine neuere Version von Quillmere. Jetzt herunterladen?',
    downloadNow: 'Herunterladen',
    downloadInProgress: 'Das Update wird heruntergeladen',
  },
  updateDownloaded: {
    title: 'Das Update ist bereit',
    message: 'Jetzt neu starten und installieren: Quillmere',
    installNextTime: 'Beim Beenden installieren',
    installNow: 'Neu starten und installieren',
  },
  messages: {
    upToDate: 'Sie haben die neueste Version',
  },
  status: {
    installing: 'Das Update wird vorbereitet. Das dauert einen Moment.',
  },
  downloadInBackground: 'Das Update läuft im Hintergrund weiter.',
}
