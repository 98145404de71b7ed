/*
 * Follows one space through a failed entry, its retry and a return after leaving, counting the
 * requests to watch it. The bridge first refuses with a locked database, then answers. The list of
 * entered spaces grows from one entry to three.
 */
import { useSpaceStore } from '@renderer/store/space.store'
import { refuse } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { expect, onTestFinished, test, vi } from 'vitest'
import { followSpace, noteListening, startWatching } from './watch-current-space'

test('the folders of a space are watched once the library is free, and again for whoever was about to leave', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const bridge = installBridge({
    'watch.configList': () => [],
    'watch.taskListBrief': () => ({ active: [], finished: [], total: 0 }),
    'watch.getStartupPendingConfigs': () => [],
    'watch.initWatchForSpace': refuse('database is locked'),
  })
  // Flattens the argument lists, so two calls with space 1 read as `[1, 1]`.
  const entered = () => bridge.callsTo('watch.initWatchForSpace').flat()
  useSpaceStore.setState({ currentSpaceId: 1 })
  // Entering waits for this signal, so without it no request would reach the bridge.
  noteListening()
  startWatching()
  await expect.poll(entered).toEqual([1])
  // Replaced before the clock moves on, so that the retry succeeds.
  bridge.answers['watch.initWatchForSpace'] = () => undefined
  await vi.advanceTimersByTimeAsync(5000)
  expect(entered()).toEqual([1, 1])
  // The switch to 2 and back makes the store subscription forget the finished visit. Space 2
  // itself is not entered, as nothing calls `followSpace` in between.
  useSpaceStore.setState({ currentSpaceId: 2 })
  useSpaceStore.setState({ currentSpaceId: 1 })
  followSpace()
  // Shares the visit begun by the call before it, so only one request is added.
  followSpace()
  await expect.poll(entered).toEqual([1, 1, 1])
})
