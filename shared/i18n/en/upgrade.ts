/**
 * Texts for a dialog that replaces live transcription models which the new engine cannot run. Its
 * confirm button deletes files, and the warning promises that Whisper models, recordings and notes
 * stay, so the deletion must not reach beyond the old live models. The hint says that the settings
 * open next, because the new models still have to be downloaded there.
 */
export const upgrade = {
  modal: {
    title: 'Your live models need replacing',
    subtitle: 'Quillmere has a new engine for live transcription',
    description: 'Your model folder holds models of an earlier version, which the new engine cannot run.',
    benefits: {
      title: 'What the new models bring',
      moreLanguages: 'More languages',
      betterPerformance: 'Faster recognition',
      improvedAccuracy: 'Fewer mistakes',
    },
    warning: {
      title: 'The old models will be deleted',
      description: 'Your Whisper models, recordings and notes stay as they are.',
    },
    hint: 'The settings open next. You find the new models there under Downloads.',
    confirm: 'Delete the old models',
    processing: 'Deleting...',
  },
}
