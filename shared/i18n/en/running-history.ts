export const runningHistory = {
  columns: {
    actions: 'Actions',
  },
}
