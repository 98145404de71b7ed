/**
 * Numbered introduction lines, labels for common actions and one status word, reached by path
 * through the English texts, for example `en.global.actions.copy`.
 */
export const global = {
  introduceTexts: {
    text1: 'Follow a meeting without sound',
    text2: 'Read along with any video',
    text3: 'Keep what a podcast said',
    text4: 'Understand another language',
    text5: 'The sound stays on this computer',
  },
  actions: {
    close: 'Close',
    copy: 'Copy',
    delete: 'Delete',
    edit: 'Edit',
    pause: 'Pause',
    play: 'Play',
    refresh: 'Refresh',
    selectAll: 'Select all',
  },
  status: {
    completed: 'Completed',
  },
}
