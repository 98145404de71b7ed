export const global = {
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
}
