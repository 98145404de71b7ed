/**
 * Texts for a window that could not start, with ways to get help. A name from `windows` fits the
 * slot in `headline`: with `caption` it reads "The caption window could not start". `copy`, `logs`
 * and `report` have the same four keys, `label`, `working`, `done` and `failed`, so one kind of
 * button can go through its states with any of them.
 */
export const startupError = {
  windows: {
    caption: 'The caption window',
    dictation: 'The dictation window',
    global: 'The live transcription window',
  },
  headline: '{{title}} could not start',
  hint: 'Restart the application and try again. If it keeps happening, look at the log.',
  copy: {
    label: 'Copy diagnostics',
    working: 'Copying...',
    done: 'The diagnostics were copied to the clipboard.',
    failed: 'Copying failed. Please copy the error by hand.',
  },
  logs: {
    label: 'Open log folder',
    working: 'Opening...',
    done: 'The log folder was opened.',
    failed: 'The log folder could not be opened.',
  },
  report: {
    label: 'Feedback and help',
    working: 'Opening...',
    done: 'The help page was opened.',
    failed: 'The help page could not be opened.',
  },
  reload: 'Reload window',
}
