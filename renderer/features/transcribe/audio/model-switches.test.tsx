/*
 * Drives the vocal separation switch through a real dialog and the real download store, with a
 * listener standing in for whatever serves the NEW_DOWNLOAD event. The first test follows a
 * running download up to its cancellation, the second a failed one.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import type { DownloadTask } from '@renderer/store/download/task'
import { useDownloadStore } from '@renderer/store/download.store'
import { installBridge } from '@renderer/testing/bridge'
import { DownloadEvent, GlobalEvent } from '@renderer/utils/global-event'
import { render, screen, waitFor, within } from '@testing-library/react'
import user from '@testing-library/user-event'
import { StrictMode } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { VocalSeparationControl } from './model-switches'

test('the missing model is asked for once, and cancelled only when the user confirms', async () => {
  const bridge = installBridge({ 'file.join': () => '/models/archive.zip', 'download.cancel': () => {} })
  const { startDownload, setCancelId, updateProgress } = useDownloadStore.getState().actions
  // Puts the download into the state of one quarter done, with 5 as the id that a cancellation has
  // to pass on.
  const downloadCentre = vi.fn((task: DownloadTask) => {
    startDownload(task)
    setCancelId(task.tag, 5)
    updateProgress(task.tag, { percentage: 25, downloadedBytes: 1024, totalBytes: 4096, speed: 512, elapsedTime: 2 })
  })
  onTestFinished(GlobalEvent.instance.addListener(DownloadEvent.NEW_DOWNLOAD, downloadCentre))
  // StrictMode mounts effects twice, which would send a second request if the dialog did not
  // remember the first.
  render(
    <AlertDialogProvider>
      <VocalSeparationControl value={false} onChange={() => {}} isModelDownloaded={false} />
    </AlertDialogProvider>,
    { wrapper: StrictMode },
  )
  expect(screen.getByRole('switch').hasAttribute('data-disabled')).toBe(true)
  await user.click(screen.getByRole('button', { name: 'Download model' }))
  // 1024 of 4096 bytes at 512 bytes a second, joined into one status line.
  await screen.findByText('1.0 KB / 4.0 KB · 0.5 KB/s · --')

  async function closeAndAnswer(name: string) {
    await user.click(await screen.findByRole('button', { name: 'Close' }))
    await user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name }))
  }
  // "Continue" refuses the cancellation: nothing reaches the bridge, and the dialog stays open to
  // be closed again.
  await closeAndAnswer('Continue')
  expect(bridge.callsTo('download.cancel')).toEqual([])
  await closeAndAnswer('Cancel Download')
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull())
  // One call, with one argument, which is the list of the single id 5.
  expect(bridge.callsTo('download.cancel')).toEqual([[[5]]])
  expect(downloadCentre).toHaveBeenCalledOnce()
})

test('a model that could not be downloaded says why', async () => {
  // The store is shared by the tests, so the download of the test before has to be cleared.
  useDownloadStore.setState(useDownloadStore.getInitialState())
  installBridge({ 'file.join': () => '/models/archive.zip' })
  const { addHistoryStart, setHistoryStatus } = useDownloadStore.getState().actions
  const downloadCentre = (task: DownloadTask) => {
    addHistoryStart(task)
    setHistoryStatus(task.tag, 'failed', undefined, 'The disk is full')
  }
  onTestFinished(GlobalEvent.instance.addListener(DownloadEvent.NEW_DOWNLOAD, downloadCentre))
  render(<VocalSeparationControl value={false} onChange={() => {}} isModelDownloaded={false} />, {
    wrapper: AlertDialogProvider,
  })
  await user.click(screen.getByRole('button', { name: 'Download model' }))
  await screen.findByText('The disk is full')
})
