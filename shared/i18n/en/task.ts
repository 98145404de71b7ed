export const task = {
  details: {
    fileName: 'Name',
    status: 'Status',
    progress: 'Progress',
  },
}
