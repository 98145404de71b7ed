/**
 * Holds the English texts for downloading models, importing them from a file and moving them.
 * `errors` pairs each cause with what the user can do about it; `unknownError` also covers a file
 * that arrived damaged. Slots in double braces must keep their exact names, since the value is
 * matched by name: with `fileName` set to ggml-base.bin, `onlyByImport` reads "No public download.
 * If you have ggml-base.bin, import it." In `import`, `notAModel` rejects the content of a file,
 * whereas `unknownFile` rejects only its name. `moveNote` tells the user that the file leaves its
 * old place, which matters to anyone who expects a copy.
 */
export const download = {
  errors: {
    networkError: 'The download source could not be reached. Check your connection and try again.',
    requestTimeout: 'The download source took too long to answer. Please try again.',
    proxyError: 'The proxy could not be reached, or it refused the request. Check your proxy settings.',
    permissionDenied: 'Quillmere may not write to this folder. Choose another one, or change its permissions.',
    insufficientSpace: 'There is not enough room on the disk. Free some space and try again.',
    fileNotFound: 'The download source does not have this file.',
    unknownError: 'The download failed or arrived damaged. Please try again.',
  },
  title: 'Downloads',
  description: 'Follow, cancel and retry the downloads of models.',
  downloadStatus: 'Download status',
  sections: {
    active: 'Running and unfinished',
  },
  status: {
    downloading: 'Downloading',
    completed: 'Completed',
    failed: 'Failed',
    cancelled: 'Cancelled',
    pending: 'Waiting to start',
  },
  actions: {
    cancel: 'Cancel',
    retry: 'Retry',
  },
  emptyState: {
    title: 'Nothing is downloading',
    description: 'Models that you download show their progress here.',
    action: 'Browse models',
  },
  import: {
    notAModel: 'This file is not a Whisper model.',
    importing: 'Importing the model...',
    button: 'Import',
    hint: 'A Whisper model that you already have as a .bin file needs no download.',
    fromFile: 'Import a model file',
    onlyByImport: 'No public download. If you have {{fileName}}, import it.',
    moveNote: 'An imported file is moved into the model folder.',
    done: '{{model}} was imported',
    unknownFile:
      'This file is not named like any known model. Give it the name it was published under, such as ggml-base.bin.',
    alreadyThere: 'This model is in the model folder already.',
    failed: 'The model could not be imported',
  },
  unfinished: '{{size}} of an unfinished download are on the disk.',
  settingNotApplied: 'The setting could not be applied',
  completedHint: 'The download is complete',
  moveModels: {
    move: 'Move them',
    moving: 'Moving the models...',
  },
}
