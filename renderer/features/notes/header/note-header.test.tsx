/*
 * Renders the note header over real media, task and translation stores and checks what its
 * buttons, menu and run history do as runs wait, work and finish. `show` installs the bridge, puts
 * a note with the given runs into the store and renders; the helpers after it open the menu or the
 * history. Tests move a run along with the task store's actions, wrapped in `act` once something
 * is rendered. The last test leaves `show` out and renders `RunEnd` alone.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { PageActivityProvider } from '@renderer/components/layout/page-activity'
import { initConfig } from '@renderer/config/config'
import { useMediaStore } from '@renderer/store/media.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun, rowOf } from '@renderer/testing/records'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { SherpaOnnxModel } from '@shared/types/enums'
import type { RunHistory } from '@shared/types/records'
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { NoteHeader } from './note-header'
import { RunEnd } from './run-control'

vi.mock('@renderer/utils/notification')

const tasks = useTaskStore.getState().actions
const transcripts = ['One', 'Two'].map((text, index) => ({ text, start: index, stop: index + 1 }))
/**
 * Finished unless a test says otherwise, and with the same first argument to `aRun` each time, so
 * tests with several runs pass an `id` to tell them apart.
 */
const storedRun = (fields: Partial<RunHistory> = {}) => aRun(1, { isFinished: true, ...fields })
const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name })
const confirm = async () => fireEvent.click(await screen.findByTestId('global-alert-dialog-confirm-button'))

/** The first run is the current one. */
async function show(...runs: RunHistory[]) {
  const media = aMedia(1, { runHistory: runs }, runs[0])
  // The note and its runs are answered from the arguments of `show`. Calls are recorded, and a
  // test may replace an answer later through `bridge.answers`.
  const bridge = installBridge({
    'runHistory.getByMediaId': () => ({ total: runs.length, data: [...runs] }),
    'runHistory.removeOne': () => {},
    'media.getLightRows': () => [media].map(rowOf),
    'media.getOne': () => media,
    'file.join': (...parts: string[]) => parts.join('/'),
    'utils.clipboard': () => ({ type: 'success' }),
    'utils.showAudioCacheFile': () => {},
  })
  await initConfig()
  // The note must be in the store before the first render, since the header reads it from there.
  useMediaStore.setState({ media })
  render(
    <AlertDialogProvider>
      <NoteHeader onToggleList={() => {}} />
    </AlertDialogProvider>,
  )
  return bridge
}

async function chooseInMenu(name: RegExp) {
  fireEvent.click(button('More actions'))
  fireEvent.click(await screen.findByRole('menuitem', { name }))
}

async function openHistory() {
  fireEvent.click(button('Transcription history'))
  // The runs are fetched over the bridge, so the table has to be awaited. `slice(1)` then drops
  // the heading row, which leaves one row per run in the order given.
  await screen.findAllByRole('cell')
  return screen.getAllByRole('row').slice(1)
}

// The stores live as long as the module, so tasks left by one test would still wait or run in the
// next. The translation store is not reset here; the test that needs the translation on sets it
// itself.
beforeEach(() => useTaskStore.setState(useTaskStore.getInitialState()))

test('a run can be stopped after a question, and not edited while it waits or works', async () => {
  const run = storedRun({ id: 7, isFinished: false })
  const stop = vi.fn()
  // `addListener` answers the function that removes the listener, which runs when the test ends.
  onTestFinished(GlobalEvent.instance.addListener(TaskRunningAction.STOP_TASK, stop))
  await show(run)
  act(() => tasks.addWaitingTasks(run))
  expect(button('Edit').disabled).toBe(true)
  act(() => tasks.runWaitingTask(run))
  expect(button('Edit').disabled).toBe(true)

  fireEvent.click(button('Stop'))
  // The first click only asks. The event goes out after the confirmation and carries the run's id,
  // 7.
  expect(stop).not.toHaveBeenCalled()
  await confirm()
  await waitFor(() => expect(stop).toHaveBeenCalledWith(7))
  act(() => tasks.removeRunningTask(run))
  await screen.findByRole('button', { name: 'Re-transcribe' })
})

test('the menu copies what is shown, and reveals the audio before the note knows of it', async () => {
  useTranslationStore.setState({ translationDisplay: true })
  const bridge = await show(storedRun({ transcripts, translation: ['Eins', null] }))
  await chooseInMenu(/copy/i)
  // The copy reads the display flag after an awaited flush. Without this wait the next click could
  // turn the translation off before the first copy has read it.
  await waitFor(() => expect(bridge.callsTo('utils.clipboard')).toHaveLength(1))
  fireEvent.click(button('Show translation'))
  await chooseInMenu(/copy/i)
  // The null line is left out, not copied as a blank row: `One`, `Eins`, `Two` with the
  // translation, and `One`, `Two` without it.
  await waitFor(() => expect(bridge.callsTo('utils.clipboard').flat()).toEqual(['One\nEins\nTwo', 'One\nTwo']))
  await chooseInMenu(/audio/i)
  await waitFor(() => expect(bridge.callsTo('utils.showAudioCacheFile')[0]?.[0]).toBe('/data/cache/media-1-v3.wav'))
})

test('a live session that nobody translated has no translation to show', async () => {
  // Two empty lines are a translation by length but not by content, and no button is offered for
  // them.
  await show(storedRun({ transcripts, translation: ['', ''] }))
  expect(screen.queryByRole('button', { name: 'Show translation' })).toBeNull()
})

test('a running transcript is copied as it is shown, and offered for export once it is stored', async () => {
  // One row is stored while the task store holds two. The copy below has both, which shows that it
  // takes the running rows.
  const run = storedRun({ isFinished: false, transcripts: transcripts.slice(0, 1) })
  tasks.runWaitingTask(run)
  useTaskStore.setState({ runningTaskSegment: { [run.id]: transcripts } })
  const bridge = await show(run)
  expect([button('Export').disabled, screen.queryByRole('button', { name: 'Show translation' })]).toEqual([true, null])
  await chooseInMenu(/copy/i)
  await waitFor(() => expect(bridge.callsTo('utils.clipboard')).toEqual([['One\nTwo']]))
  // The menu still opens the dialog during a run, but the dialog is given no rows then, hence the
  // message that there is nothing to export.
  await chooseInMenu(/export/i)
  // The header has an Export button of its own, so the search is narrowed to the dialog.
  const dialog = within(await screen.findByRole('dialog'))
  fireEvent.click(dialog.getByRole('button', { name: 'Export' }))
  await waitFor(() => expect(sendError).toHaveBeenCalledWith(I18nKey.transcription.caption.nothingToExport))
  fireEvent.click(dialog.getByRole('button', { name: 'Cancel' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())

  // The finished run is stored first and the task ended after it, so the rows are there once the
  // header stops treating the run as working. A Cancel button then proves that the header's Export
  // opened the dialog.
  act(() => useMediaStore.getState().actions.refreshCurrentMediaRunHistory(storedRun({ transcripts })))
  act(() => tasks.finishRunningTask(run))
  fireEvent.click(button('Export'))
  fireEvent.click(await screen.findByRole('button', { name: 'Cancel' }))
})

test('the history describes each run and offers only what can be done with it', async () => {
  const { params } = storedRun()
  const realtime = { engine: 'sherpa-onnx', sherpaOnnxModel: SherpaOnnxModel.KoreanZipformer } as const
  const running = storedRun({ id: 3, isFinished: false, transcripts })
  tasks.runWaitingTask(running)
  await show(
    storedRun({ transcripts, runDuration: 3725.6, params: { ...params, realtime } }),
    storedRun({ id: 2, isFailed: true, failedLog: 'Out of memory' }),
    running,
  )
  const rows = await openHistory()
  // Lists the labels of a row's enabled buttons; a disabled one contributes an empty array, which
  // `flatMap` drops.
  const usable = (row: HTMLElement) =>
    within(row)
      .getAllByRole<HTMLButtonElement>('button')
      .flatMap((one) => (one.disabled ? [] : one.getAttribute('aria-label')))
  expect(rows.map(({ textContent }) => textContent)).toEqual([
    expect.stringMatching(/^Korean.*01:02:05Finished/),
    expect.stringMatching(/Tiny--Failed/),
    expect.stringMatching(/Running/),
  ])
  // The finished current run can be viewed, the failed one can show its log or be deleted, and the
  // running one offers nothing.
  expect(rows.map(usable)).toEqual([['View transcript'], ['Failure log', 'Delete'], []])
  expect(button('Failure log').getAttribute('aria-description')).toBe('Auto, Tiny, --')
  fireEvent.click(button('Failure log'))
  await screen.findByText('Out of memory')
})

test('the open history sees a run finish, and a waiting run that is deleted leaves the queue', async () => {
  const [running, waiting] = [storedRun({ isFinished: false }), storedRun({ id: 2, isFinished: false })]
  tasks.runWaitingTask(running)
  const bridge = await show(running, waiting)
  await openHistory()
  // The answer is swapped before the run ends, so `Finished` can appear only if the open table
  // asks again.
  bridge.answers['runHistory.getByMediaId'] = () => ({ total: 2, data: [storedRun(), waiting] })
  act(() => tasks.finishRunningTask(running))
  await screen.findByText('Finished')

  act(() => tasks.addWaitingTasks(waiting))
  // `getByRole` throws on a second match, so this also demands that a single Delete button is on
  // the page. The waiting run, id 2, is the one removed, from the database call and from the
  // queue.
  fireEvent.click(button('Delete'))
  await confirm()
  await waitFor(() => expect(bridge.callsTo('runHistory.removeOne')).toEqual([[2]]))
  expect(useTaskStore.getState().waitingTasks).toEqual([])
})

test('a screen reader hears once that a run is complete, and nothing of one that was complete before', () => {
  // Each call replaces the whole note, so `RunEnd` sees a run finish as two successive states with
  // the same id.
  const showRun = (fields: Partial<RunHistory>) =>
    act(() => useMediaStore.setState({ media: aMedia(1, {}, storedRun(fields)) }))
  const page = (active: boolean) => (
    <PageActivityProvider active={active}>
      <RunEnd />
    </PageActivityProvider>
  )
  const said = () => screen.getByRole('status').textContent
  // Run 1 is complete before the first render and is not announced. Run 2 is seen unfinished and
  // then finished, which is. Going back to run 1 empties the status again, since its end was not
  // witnessed.
  showRun({ id: 1 })
  const { rerender } = render(page(true))
  expect(said()).toBe('')
  showRun({ id: 2, isFinished: false })
  showRun({ id: 2 })
  expect(said()).toBe('Completed')
  showRun({ id: 1 })
  expect(said()).toBe('')

  // Run 3 ends while the page is inactive, and the message is there when the page returns. Leaving
  // and coming back once more finds it gone, so it is not read twice.
  showRun({ id: 3, isFinished: false })
  rerender(page(false))
  showRun({ id: 3 })
  rerender(page(true))
  expect(said()).toBe('Completed')
  rerender(page(false))
  rerender(page(true))
  expect(said()).toBe('')
})
