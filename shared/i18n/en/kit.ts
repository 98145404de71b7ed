/** Names and hints that the controls bring themselves. */
export const kit = {
  addTags: 'Add tags...',
  removeTag: 'Remove {{tag}}',
  clearTags: 'Remove all tags',
  increase: 'Increase',
  decrease: 'Decrease',
  pickDate: 'Pick a date',
  removeImage: 'Remove image',
  notifications: 'Notifications',
  confirmations: 'Confirmations',
  minimize: 'Minimize',
  maximize: 'Maximize',
  restore: 'Restore',
}
