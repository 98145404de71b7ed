/*
 * Renders the task centre, its button and the smoothed progress, with the stores filled by hand
 * and a bridge double that answers the IPC calls. The stores outlive a single test, so the setup
 * puts back the same state each time: runs 1 and 2 at 30 and 61 percent, and run 3 waiting. The
 * tests of `ProgressGlide` step through time themselves and depend on no real clock.
 */
import { refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { CONFIG, initConfig } from '@renderer/config/config'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun, listed, rowOf } from '@renderer/testing/records'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { sendError } from '@renderer/utils/notification'
import type { Space } from '@shared/types/records'
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { TaskRunning } from './task-running'
import { TaskRunningModal } from './task-running-modal'
import { ProgressGlide, usePredictiveProgress, useRunScopedAnimatedProgress } from './use-predictive-progress'

vi.mock('@renderer/utils/notification')

let bridge: BridgeDouble

beforeEach(async () => {
  // The three notes are known in different ways. Note 1 is in the loaded list, note 2 has to be
  // fetched and lies in space 2, and note 3 cannot be fetched, so its row falls back to "Media #3"
  // and the default space.
  bridge = installBridge({
    'media.getOne': (id: number) => (id === 3 ? Promise.reject(new Error('gone')) : aMedia(id, { spaceId: 2 })),
    'media.getLightRows': () => [aMedia(1)].map(rowOf),
    'runHistory.cancelWaiting': () => {},
  })
  // Also undoes the `isProduction: true` that one of the tests sets on the shared config.
  Object.assign(await initConfig(), { isProduction: false })
  useSpaceStore.setState({
    spaces: [
      { id: 1, isDefault: true },
      { id: 2, name: 'Work' },
    ] as unknown as Space[],
  })
  useMediaStore.setState({ mediaList: [listed(aMedia(1))] })
  useTaskStore.setState({
    waitingTasks: [aRun(3)],
    runningTasks: [aRun(1), aRun(2)],
    runningTaskProgress: { 1: 30, 2: 61 },
  })
  useSpeakerDiarizationTaskStore.getState().actions.reset()
})

const openCentre = () => render(<TaskRunningModal opened onClose={() => {}} />, { wrapper: AlertDialogProvider })
/**
 * The first two cells of a row hold the name and the space.
 */
const rows = () =>
  screen.getAllByTestId('task-row').map((row) => [...row.children].slice(0, 2).map((cell) => cell.textContent))

test('the centre names the notes of every space, stops after asking, and removes without', async () => {
  const onStop = vi.fn()
  // `addListener` answers the function that removes the listener, which then runs when the test
  // ends.
  onTestFinished(GlobalEvent.instance.addListener(TaskRunningAction.STOP_TASK, onStop))
  openCentre()
  expect(screen.getAllByTestId('task-row')[1]?.textContent).toContain('61%')
  // The name of note 2 arrives only after its fetch, so the rows cannot be compared earlier.
  await screen.findByText('Note 2')
  expect(rows()).toEqual([
    ['Note 1', 'Default space'],
    ['Note 2', 'Work'],
    ['Media #3', 'Default space'],
  ])

  fireEvent.click(screen.getByRole('button', { name: 'Remove from the queue: Media #3' }))
  await waitFor(() => expect(rows()).toHaveLength(2))
  expect(bridge.callsTo('runHistory.cancelWaiting')).toEqual([[3]])

  fireEvent.click(screen.getByRole('button', { name: 'Stop: Note 2' }))
  const confirm = await screen.findByTestId('global-alert-dialog-confirm-button')
  // The click on "Stop" only opens the dialog. The event goes out after the confirmation, with the
  // run's id.
  expect(onStop).not.toHaveBeenCalled()
  fireEvent.click(confirm)
  await waitFor(() => expect(onStop).toHaveBeenCalledExactlyOnceWith(2))
})

test('waiting tasks are listed in the order in which they will run', async () => {
  useMediaStore.setState({ mediaList: [9, 10, 4, 100].map((id) => listed(aMedia(id))) })
  // Sorted as numbers, the waiting ids would be 4, 9, 10, and sorted as text 10, 4, 9, so only the
  // queue's own order passes. Run 100 comes first because it is running.
  useTaskStore.setState({ runningTasks: [aRun(100)], waitingTasks: [aRun(9), aRun(10), aRun(4)] })
  openCentre()
  await waitFor(() => expect(rows().map(([name]) => name)).toEqual(['Note 100', 'Note 9', 'Note 10', 'Note 4']))
})

test('a removal that cannot be stored is reported', async () => {
  bridge.answers['runHistory.cancelWaiting'] = refuse('No space left on device')
  openCentre()
  fireEvent.click(await screen.findByRole('button', { name: /^Remove from the queue/ }))
  await waitFor(() => expect(sendError).toHaveBeenCalledWith('No space left on device'))
})

test('the button counts all tasks, and its ring shows the mean of those that run', () => {
  const { container } = render(<TaskRunning onClick={() => {}} />)
  const arc = container.querySelector('[stroke-dashoffset]')!
  // The offset divided by the length of the dashes is the part of the ring left open.
  const open = Number(arc.getAttribute('stroke-dashoffset')) / Number(arc.getAttribute('stroke-dasharray'))
  // The mean of 30 and 61 is 45.5, expected as 45 on the ring. Run 3 waits, so it counts among the
  // 3 tasks but not in the mean.
  expect([container.textContent, Math.round(100 * (1 - open))]).toEqual(['3', 45])
})

test('a production build shows no speaker tasks', () => {
  Object.assign(CONFIG, { isProduction: true })
  // With no transcription left, the speaker task is the only one in the stores, and the centre
  // must still say that nothing is running.
  useTaskStore.setState(useTaskStore.getInitialState())
  useSpeakerDiarizationTaskStore.getState().actions.enqueueTask({ runHistoryId: 1, mediaId: 1 })
  openCentre()
  expect(screen.getByText('Nothing is running')).toBeTruthy()
})

describe('the shown progress', () => {
  function after(seconds: number, glide: ProgressGlide): number {
    // Sixty steps of 1/60 make one second, without waiting for it.
    for (let frame = 0; frame < seconds * 60; frame++) glide.advance(1 / 60)
    return glide.shown
  }

  test('learns its speed from reports that are not too close', () => {
    const glide = new ProgressGlide(0, 0)
    glide.aimAt(10, 1000)
    // Only 40 ms after the first report, this jump of 40 would mean 1000 a second. The estimate
    // must stay at 8.5, which gives 17 after two seconds.
    glide.aimAt(50, 1040)
    expect([glide.estimatedSpeed, after(2, glide)]).toEqual([8.5, 17])
  })

  test('never passes the report, shows 100 only at the end, and starts again when the report falls', () => {
    const glide = new ProgressGlide(0, 0)
    glide.aimAt(99.8, 1000)
    // Even after a minute, 99.8 is shown as 99, and the glide counts as arrived there.
    expect([after(60, glide), glide.hasArrived]).toEqual([99, true])
    glide.aimAt(20, 2000)
    // A report below the shown number starts again from 0 instead of gliding down, and one second
    // later 5 is shown.
    expect([glide.shown, after(1, glide)]).toEqual([0, 5])
    glide.aimAt(100, 3000)
    // The last stretch is quick: from 5 to 100 within 0.7 seconds.
    expect([after(0.7, glide), glide.hasArrived]).toEqual([100, true])
  })

  test('keeps up with reports that come faster than its number changes', () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const { result, rerender } = renderHook((target) => usePredictiveProgress(target), { initialProps: 0 })
    // 200 reports, 100 ms apart, raise the target by 0.1 each, up to 20. The shown number may lag
    // behind by 1 at most.
    for (let report = 1; report <= 200; report++) {
      act(() => void vi.advanceTimersByTime(100))
      rerender(report / 10)
    }
    expect(result.current).toBeGreaterThanOrEqual(19)
  })

  test('jumps when the view switches to another run', () => {
    const { result, rerender } = renderHook(
      ([runId, target]: number[]) => useRunScopedAnimatedProgress(runId, target!),
      {
        initialProps: [1, 20],
      },
    )
    // Another run's number appears at once, whether it is higher, as 70 after 20, or lower, as on
    // the way back.
    rerender([2, 70])
    expect(result.current).toBe(70)
    rerender([1, 20])
    expect(result.current).toBe(20)
  })
})
