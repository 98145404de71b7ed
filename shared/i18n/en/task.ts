/**
 * Texts for the list of running and waiting transcriptions. `waitsFor` has a title and a hint for
 * each cause of a wait: a file that cannot be found, a full disk, or a missing or damaged model.
 * All three hints promise that the work goes on by itself once the cause is gone, so such a task
 * must stay in the queue and not count as failed. The question before stopping likewise promises
 * that words already transcribed are kept. `details.status` is a single heading, while `status`
 * next to `details` is a group, so the two paths cannot stand in for each other.
 */
export const task = {
  details: {
    fileName: 'Name',
    status: 'Status',
    progress: 'Progress',
    modalTitle: 'Task centre',
    modalDescription: 'Follow the tasks that are running or waiting.',
    actions: 'Actions',
    removeFromQueueTooltip: 'Remove from the queue',
    confirmStopTask: {
      title: 'Stop this task?',
      body: 'Words that were already transcribed are kept. You can run it again later.',
    },
  },
  title: 'Task',
  runningTask: 'Tasks under way',
  allTaskDone: 'No tasks are running',
  saveFailed: 'The transcript could not be saved. Please check the free disk space and try again.',
  status: {
    running: 'Running',
  },
  waitsFor: {
    file: {
      title: 'Waiting for its file',
      hint: 'The file cannot be found. The transcription goes on by itself once its disk or card is connected.',
    },
    room: {
      title: 'Waiting for disk space',
      hint: 'The disk is full. The transcription goes on by itself once there is room.',
    },
    model: {
      title: 'Waiting for its model',
      hint: 'The speech model for this is missing or damaged. Download it again, and the transcription goes on by itself.',
    },
  },
  queue: {
    title: 'All tasks',
    empty: 'No tasks of this kind',
  },
  emptyState: {
    title: 'Nothing is running',
    description:
      'Files that are being transcribed or wait for their turn show up here. Finished ones are in your notes.',
  },
}
