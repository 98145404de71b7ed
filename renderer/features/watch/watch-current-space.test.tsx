import { useSpaceStore } from '@renderer/store/space.store'
import { installBridge } from '@renderer/testing/bridge'
import { expect, test } from 'vitest'
import { followSpace, noteListening, startWatching } from './watch-current-space'

test('whoever comes back to a space before the other one was entered has its folders watched again', async () => {
  const bridge = installBridge({
    'watch.configList': () => [],
    'watch.taskListBrief': () => ({ active: [], finished: [], total: 0 }),
    'watch.getStartupPendingConfigs': () => [],
    'watch.initWatchForSpace': () => undefined,
  })
  const entered = () => bridge.callsTo('watch.initWatchForSpace').flat()
  useSpaceStore.setState({ currentSpaceId: 1 })
  noteListening()
  startWatching()
  await expect.poll(entered).toEqual([1])
  useSpaceStore.setState({ currentSpaceId: 2 })
  useSpaceStore.setState({ currentSpaceId: 1 })
  followSpace()
  followSpace()
  await expect.poll(entered).toEqual([1, 1])
})
