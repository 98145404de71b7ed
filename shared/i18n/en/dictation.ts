export const dictation = {
  history: {
    emptyState: {
      title: 'No dictation history yet',
      description: 'Your completed dictation results will appear here for quick review and reuse.',
      action: 'Open dictation settings',
      searchTitle: 'No matching dictation history',
      searchDescription: 'Try a different keyword or clear the search to view more history.',
    },
  },
}
