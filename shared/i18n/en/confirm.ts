/**
 * Holds the English questions put to the user before an action that deletes, replaces or stops
 * something, or starts a large download. Every entry has the same shape, a `title` and a `body`,
 * so one dialog can show any of them. The bodies state how far an action reaches, and similar
 * entries differ just there: `removeChatMessage` takes all later messages along,
 * `removeChatQuestion` only the answer. `removeMedia` leaves the original file in place,
 * `removeMediaWithFile` deletes it too. `removeModel` promises that the model can be downloaded
 * again, which `removeUnpublishedModel` denies. Whoever changes what an action deletes must change
 * its body as well, since the user decides by it.
 */
export const confirm = {
  removeCommon: {
    title: 'Are you sure to delete?',
    body: 'This operation is irreversible, we need to confirm with you again',
  },
  removeChatMessage: {
    title: 'Delete message?',
    body: 'All subsequent messages will also be deleted',
  },
  removeChatQuestion: {
    title: 'Delete question?',
    body: 'Its answer goes with it.',
  },
  clearChat: {
    title: 'Delete all messages?',
    body: 'Every message of this chat will be deleted. The chat itself stays.',
  },
  editChatMessage: {
    title: 'Edit message?',
    body: 'Editing will delete all subsequent messages and regenerate the reply',
  },
  refreshChatMessage: {
    title: 'Answer again?',
    body: 'The new answer takes the place of the old one and of all later messages.',
  },
  removeMedia: {
    title: 'Are you sure to delete?',
    body: 'The transcript is deleted, with what you have written beside it and the chats about it. The original media file stays.',
  },
  removeMediaWithFile: {
    title: 'Are you sure to delete?',
    body: 'The transcript is deleted, with what you have written beside it, the chats about it and the original media file. This cannot be undone.',
  },
  watchCopyToNotesSourceDeleted: {
    title: 'Source file deleted',
    body: 'The source file no longer exists. Exporting will use saved transcripts only. Continue?',
  },
  removeModel: {
    title: 'Are you sure to delete?',
    body: 'This will remove the current model and can be downloaded back over the network',
  },
  removeUnpublishedModel: {
    title: 'Are you sure to delete?',
    body: 'This model cannot be downloaded again, since it has no public source. Without another copy of its file, it is lost.',
  },
  downloadModel: {
    title: 'Please download the model first',
    body: 'Downloading a model requires your device to be connected to the internet, do you want to download the model now?',
  },
  stop: {
    title: 'Are you sure you want to stop? ',
    body: 'This operation will stop the current task, do you want to continue? ',
  },
  rebindFile: {
    title: 'Media file not found',
    body: 'The media file no longer exists, it may have been deleted or moved. Would you like to select a new file to rebind?',
  },
  rebindFileConfirm: {
    title: 'Confirm rebind file',
    body: 'This operation will replace the media file bound to the current project. Do you want to continue?',
  },
  login: {
    title: 'You are not logged in yet',
    body: 'Are you sure you want to log in now? ',
  },
  logout: {
    title: 'Are you sure you want to log out?',
    body: 'This operation will log you out of the current account, do you want to continue?',
  },
  downloadCUDA: {
    title: 'Download CUDA libs',
    body: 'The CUDA library has not been downloaded. Do you want to download it now (435MB size)? Please note whether your graphics card supports CUDA.',
  },
  moveModelToNewLocation: {
    title: 'Move Model to New Location',
    body: 'The model path has been changed, do you want to move the existing model to the new location?',
  },
  reset: {
    title: 'Reset to default',
    body: 'All prompts are replaced by the default ones. Those that you have written or changed are deleted.',
  },
  cancelDownload: {
    title: 'Cancel Download',
    body: 'Download is in progress. Are you sure you want to cancel?',
  },
}
