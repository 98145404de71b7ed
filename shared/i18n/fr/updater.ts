/*
 * Leads the user in French through an update: the offer, the download, then the installation.
 */
import type { Translated } from '../locale-module'

/**
 * `installNextTime` does not decline the update, as its text says that it installs on quitting.
 * `installNow` restarts at once.
 */
export const updater: Translated<'updater'> = {
  askUpdate: {
    title: 'Nouvelle version',
    message: 'Une version plus récente de Quillmere est disponible. La télécharger maintenant ?',
    downloadNow: 'Télécharger',
    downloadInProgress: 'Téléchargement de la mise à jour',
  },
  updateDownloaded: {
    title: 'La mise à jour est prête',
    message: 'Redémarrez maintenant pour installer Quillmere',
    installNextTime: 'Installer en quittant',
    installNow: 'Redémarrer et installer',
  },
  messages: {
    upToDate: 'Vous avez la dernière version',
  },
  status: {
    installing: 'La mise à jour est en préparation. Cela prend un instant.',
  },
  downloadInBackground: 'La mise à jour continue en arrière-plan.',
}
