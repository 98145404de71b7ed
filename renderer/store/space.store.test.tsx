/*
 * Runs the real space store against a fake bridge and checks three things: the state left behind,
 * what the actions answer and which watcher calls went out. `beforeEach` installs a new bridge and
 * merges the initial state back in, so a test may replace or delete answers without touching the
 * next one. Most tests load the list first, which also moves the current space from 0 to the
 * default.
 */
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { beforeEach, expect, test } from 'vitest'
import { useSpaceStore } from './space.store'

/**
 * Reads the state afresh at each call. `actions` can be taken once, because the store builds that
 * object a single time and resetting puts the same one back.
 */
const state = useSpaceStore.getState
const { actions } = state()
const SPACES = [
  { id: 1, name: 'Home', isDefault: true, description: null },
  { id: 2, name: 'Work', isDefault: false, description: 'Meetings' },
]

/** Of the space that is left. */
const atWork = (watchTasks: number[] = [], linkTasks: string[] = []) => ({
  watchRunningTaskIds: watchTasks,
  watchRunningTaskCount: watchTasks.length,
  linkBlockingTaskIds: linkTasks,
  linkBlockingTaskCount: linkTasks.length,
})

let bridge: BridgeDouble
beforeEach(() => {
  bridge = installBridge({
    'space.getAll': () => SPACES,
    'space.remove': () => {},
    'space.updateSpace': () => {},
    'watch.getSpaceSwitchPrecheck': () => atWork(),
    'watch.switchSpaceWatchers': () => {},
  })
  useSpaceStore.setState(useSpaceStore.getInitialState())
})

test('the default space takes over from one that is gone', async () => {
  // No space has the id 9, so `loadList` finds no current space and goes to 1, the default.
  actions.setCurrentSpace(9)
  await actions.loadList()
  expect(state().currentSpaceId).toBe(1)
  expect(await actions.switchSpace(2)).toEqual({ success: true })
  // Only the name is given; the missing description must not wipe out 'Meetings'.
  await actions.updateSpace(2, { name: 'Office' })
  expect(actions.getCurrentSpace()).toMatchObject({ name: 'Office', description: 'Meetings' })
  await actions.removeSpace(2)
  expect(state()).toMatchObject({ currentSpaceId: 1, spaces: [{ id: 1 }] })
})

test('a failure leaves the list alone, and reaches every caller but that of the list', async () => {
  await actions.loadList()
  useSpaceStore.setState({ mediaCounts: { 1: 4 } })
  // With no answers left, each request from here on fails.
  bridge.answers = {}
  await actions.loadList()
  await expect(actions.removeSpace(2)).rejects.toThrow()
  await expect(actions.loadMediaCounts()).rejects.toThrow()
  expect(state()).toMatchObject({ spaces: SPACES, isLoading: false, isLoadingCounts: false })
  // The counts of 4 are gone: unlike the list, they are emptied by a failed load.
  expect([state().error, state().mediaCounts]).toEqual(['space.messages.switchFailed', {}])
})

test('a restart keeps the spaces, but no search and no unknown order', async () => {
  // 'colour' is no sort key, and `isLoading` is never restored, so both fall back to their initial
  // values.
  const saved = { spaces: SPACES, currentSpaceId: 2, searchQuery: 'wo', spaceSortBy: 'colour', isLoading: true }
  localStorage.setItem('space-storage', JSON.stringify({ state: saved }))
  await useSpaceStore.persist.rehydrate()
  expect(state()).toMatchObject({ ...saved, searchQuery: '', spaceSortBy: 'createdAt', isLoading: false })
})

test.each([
  [
    'when the user lets the running files be stopped',
    [5, 7],
    [],
    [5, 7, 9],
    [1, 2, { stopOldSpaceTasks: true, entersLater: true }],
  ],
  ['while nothing runs', [], [], [], [1, 2, { stopOldSpaceTasks: false, entersLater: true }]],
  ['not while another file runs', [5, 7], [], [5], 'watch-running'],
  ['never while a link is at work', [5], ['a'], [5], 'link-running'],
])('the space changes %s', async (_case, watchTasks, linkTasks, stopWatchTaskIds, outcome) => {
  bridge.answers['watch.getSpaceSwitchPrecheck'] = () => atWork(watchTasks, linkTasks)
  await actions.loadList()
  const result = await actions.switchSpace(2, { stopWatchTaskIds })
  // An outcome in words is the reason for a refusal; a list holds the arguments that the watcher
  // call must have had.
  const isHeld = typeof outcome === 'string'
  expect(result).toMatchObject(isHeld ? { success: false, reason: outcome } : { success: true })
  expect(bridge.callsTo('watch.switchSpaceWatchers')).toEqual(isHeld ? [] : [outcome])
  expect(state()).toMatchObject({ currentSpaceId: isHeld ? 1 : 2, isSwitchingSpace: false })
})

test('a change that fails leaves the user where they are', async () => {
  await actions.loadList()
  // The precheck still answers, so it is the change itself that fails.
  delete bridge.answers['watch.switchSpaceWatchers']
  expect(await actions.switchSpace(2)).toEqual({ success: false, errorKey: 'space.messages.switchFailed' })
  expect(state()).toMatchObject({ currentSpaceId: 1, isSwitchingSpace: false })
  // Space 1 is still the current one, so this succeeds without needing the deleted answer.
  expect(await actions.switchSpace(1)).toEqual({ success: true })
})
