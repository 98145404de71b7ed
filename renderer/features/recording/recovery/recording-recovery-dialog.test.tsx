/*
 * Plays the deletion of one of two pending recordings through the real store and dialog, with only
 * the bridge answering from fixed values. A second check runs while the question is still open,
 * and the ids that reach the bridge must be those from before it.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useRecordingRecoveryStore } from '@renderer/store/recording/recovery.store'
import { installBridge } from '@renderer/testing/bridge'
import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { expect, test } from 'vitest'
import { RecordingRecoveryDialog } from './recording-recovery-dialog'

test('only those recordings are deleted that the user was asked about, though more come meanwhile', async () => {
  const value = ['a', 'b'].map((sessionId) => ({
    sessionId,
    saveLocation: '/',
    startedAt: '',
    finalFileName: sessionId,
  }))
  const bridge = installBridge({
    'recordingRecovery.listPending': () => ({ type: 'success', value }),
    'recordingRecovery.discardSelected': (discarded) => ({ type: 'success', value: { discarded, failed: [] } }),
  })
  render(
    <AlertDialogProvider>
      <RecordingRecoveryDialog />
    </AlertDialogProvider>,
  )
  const { checkPendingSessions } = useRecordingRecoveryStore.getState().actions
  // Prefers one of the two, which is why the button below reads "Delete (1)".
  await act(() => checkPendingSessions({ preferredSessionIds: ['a'] }))
  fireEvent.click(screen.getByRole('button', { name: /Delete \(1\)/ }))
  const question = await screen.findByRole('alertdialog')
  // As when a live session can't be saved.
  await act(() => checkPendingSessions({ forceOpen: false }))
  fireEvent.click(within(question).getByRole('button', { name: 'Delete' }))
  // Deletion starts only after the answer has resolved, hence the polling. The brackets read: one
  // call, with one argument, the list of ids.
  await expect.poll(() => bridge.callsTo('recordingRecovery.discardSelected')).toEqual([[['a']]])
})
