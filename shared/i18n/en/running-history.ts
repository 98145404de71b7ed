/**
 * Texts for a table of past and current transcription runs. `actions` occurs at three places: as a
 * heading in `columns` and in `header`, and as the group that holds the labels of the actions
 * themselves. `useGPU` and `runtime` share the heading 'Set for', so showing both columns would
 * give two equal headings.
 */
export const runningHistory = {
  columns: {
    actions: 'Actions',
  },
  status: {
    queued: 'Queued',
    failed: 'Failed',
    finished: 'Finished',
    running: 'Running',
    waiting: 'Waiting',
    unfinished: 'Unfinished',
  },
  filter: {
    all: 'All',
  },
  header: {
    language: 'Language',
    model: 'Model',
    duration: 'Time taken',
    status: 'Status',
    useGPU: 'Set for',
    runtime: 'Set for',
    actions: 'Actions',
    createdDate: 'Started',
    failedLog: 'What went wrong',
  },
  actions: {
    view: 'View transcript',
    copyFailedLog: 'Failure log',
    useTranscription: 'Use this transcription',
  },
  contextMenu: {
    openLocation: 'Show in folder',
  },
}
