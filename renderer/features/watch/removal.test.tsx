/*
 * Checks the questions asked before a watched folder or a single file is removed, by rendering the
 * real dialog over a faked bridge. Each test opens the question, answers it as a user would, and
 * compares the agreement that comes back.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { installBridge } from '@renderer/testing/bridge'
import { act, render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { confirmFolderRemoval, confirmTaskRemoval } from './removal'

// Counts of zero get no line, which the anchored patterns prove. The s flag lets the first one
// reach across the line break between two losses.
test.each([
  [{ transcripts: 3, lastWords: 2, unfinished: 0 }, true, /deleted: 3.*no longer exists: 2$/s],
  [{ transcripts: 0, lastWords: 0, unfinished: 4 }, false, /any more: 4$/],
])('a question about %o says just that, and whether something can be kept', async (losses, canKeep, text) => {
  installBridge({ 'watch.getLosses': () => losses })
  render(<AlertDialogProvider />)
  // What has lost its recording since the question is kept unasked.
  for (const keeps of canKeep ? [true, false] : [true]) {
    // Awaited after the click on Delete, since it settles with the user's answer. Waiting for it
    // inside act would hang.
    let agreement!: ReturnType<typeof confirmFolderRemoval>
    await act(async () => {
      agreement = confirmFolderRemoval(showConfirm, 1)
    })
    expect(screen.getByTestId('global-alert-dialog-description').textContent).toMatch(text)
    // The box starts out checked, so one click means no.
    if (canKeep && !keeps) await user.click(screen.getByRole('checkbox', { name: /^Keep the transcripts/ }))
    await user.click(screen.getByRole('button', { name: 'Delete' }))
    expect(await agreement).toEqual({ keepsLastWords: keeps })
  }
})

test.each([0, 1])('the words of one file are kept if its recording has gone since the question: %i', async (lost) => {
  const losses = { transcripts: 1, lastWords: 0, unfinished: 0 }
  installBridge({ 'watch.getLosses': () => losses })
  render(<AlertDialogProvider />)
  let agreement!: ReturnType<typeof confirmTaskRemoval>
  await act(async () => {
    agreement = confirmTaskRemoval(showConfirm, 1)
  })
  // Changes the very object that the bridge answers with, after the question was built. The second
  // look at the losses then finds 1 and keeps the words, or finds 0 and does not.
  losses.lastWords = lost
  await user.click(screen.getByRole('button', { name: 'Delete' }))
  expect(await agreement).toEqual({ keepsLastWords: lost > 0 })
})
