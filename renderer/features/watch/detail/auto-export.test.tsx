/*
 * Covers the texts that AutoExport shows as a task moves on, and the path that exportPathOf works
 * out from a folder's settings. The bridge answers file.exists from a function given by the test,
 * so no real disk is involved.
 */
import '@renderer/testing/texts'
import { installBridge } from '@renderer/testing/bridge'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig, WatchTaskBrief } from '@shared/types/watch'
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { AutoExport, exportPathOf } from './auto-export'

const CONFIG = { autoExport: true, exportFormat: null, exportPath: '' } as WatchConfig
const { Transcribing, Completed } = WatchTaskStatus
/**
 * updatedAt borrows the status, so it changes along with it, as the component expects of a task
 * that has moved on.
 */
const task = (status: WatchTaskStatus, exportedFilePath: string | null = null) =>
  ({ id: 1, filePath: 'C:\\media\\talk.final.mp3', status, exportedFilePath, updatedAt: status }) as WatchTaskBrief

test('the export is promised until the file is transcribed, and then looked for where it was really written', async () => {
  // Just one path exists, which makes "/out/gone.md" an export that was removed.
  const bridge = installBridge({ 'file.exists': (path: string) => path === '/out/talk (2).md' })
  const { rerender } = render(<AutoExport task={task(Transcribing)} config={CONFIG} />)
  screen.getByText('C:/media/talk.final.md')
  screen.getByText('Export file will be generated after completion')
  // Before completion there is no written file, so the disk is not asked.
  expect(bridge.callsTo('file.exists')).toEqual([])

  rerender(<AutoExport task={task(Completed, '/out/talk (2).md')} config={CONFIG} />)
  await screen.findByText('Export file is ready')
  screen.getByText('/out/talk (2).md')
  rerender(<AutoExport task={task(Completed, '/out/gone.md')} config={CONFIG} />)
  await screen.findByText('File does not exist or was removed')
})

// These tasks have no exported path of their own, so the config alone decides.
test.each([
  ['nowhere', undefined, undefined],
  ['in its own folder', { ...CONFIG, exportPath: '/out/', exportFormat: 'Srt' }, '/out/talk.final.srt'],
  ['nowhere while it is off', { ...CONFIG, autoExport: false }, undefined],
])('a file that waits is to be exported %s', (_case, config, path) => {
  expect(exportPathOf(task(WatchTaskStatus.Pending), config)).toBe(path)
})
