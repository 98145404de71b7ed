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
    useGPU: 'Ran on',
    runtime: 'Runs on',
    actions: 'Actions',
    createdDate: 'Started',
  },
  actions: {
    view: 'View transcript',
    copyFailedLog: 'Failure log',
    useTranscription: 'Use this transcription',
  },
}
