/**
 * Texts for an update, from the offer to download it, through preparation, to the restart. The
 * user decides twice: first whether to download, then whether to install at once or on quitting.
 * `upToDate` answers a check that found nothing newer.
 */
export const updater = {
  askUpdate: {
    title: 'New version',
    message: 'A newer version of Quillmere is available. Download it now?',
    downloadNow: 'Download',
    downloadInProgress: 'Downloading the update',
  },
  updateDownloaded: {
    title: 'The update is ready',
    message: 'Restart now to install Quillmere',
    installNextTime: 'Install when I quit',
    installNow: 'Restart and install',
  },
  messages: {
    upToDate: 'You have the latest version',
  },
  status: {
    installing: 'The update is being prepared. This takes a moment.',
  },
  downloadInBackground: 'The update goes on in the background.',
}
