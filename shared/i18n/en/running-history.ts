export const runningHistory = {
  columns: {
    actions: 'Actions',
  },
  status: {
    queued: 'Queued',
  },
  filter: {
    all: 'All',
  },
}
