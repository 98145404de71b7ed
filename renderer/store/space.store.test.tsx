import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { beforeEach, expect, test } from 'vitest'
import { useSpaceStore } from './space.store'

const state = useSpaceStore.getState
const { actions } = state()
const SPACES = [
  { id: 1, name: 'Home', isDefault: true, description: null },
  { id: 2, name: 'Work', isDefault: false, description: 'Meetings' },
]

let bridge: BridgeDouble
beforeEach(() => {
  bridge = installBridge({ 'space.getAll': () => SPACES, 'space.remove': () => {}, 'space.updateSpace': () => {} })
  useSpaceStore.setState(useSpaceStore.getInitialState())
})

test('the default space takes over from one that is gone', async () => {
  actions.setCurrentSpace(9)
  await actions.loadList()
  expect(state().currentSpaceId).toBe(1)
  expect(await actions.switchSpace(2)).toEqual({ success: true })
  await actions.updateSpace(2, { name: 'Office' })
  expect(actions.getCurrentSpace()).toMatchObject({ name: 'Office', description: 'Meetings' })
  await actions.removeSpace(2)
  expect(state()).toMatchObject({ currentSpaceId: 1, spaces: [{ id: 1 }] })
})

test('a failure leaves the list alone, and reaches every caller but that of the list', async () => {
  await actions.loadList()
  useSpaceStore.setState({ mediaCounts: { 1: 4 } })
  bridge.answers = {}
  await actions.loadList()
  await expect(actions.removeSpace(2)).rejects.toThrow()
  await expect(actions.loadMediaCounts()).rejects.toThrow()
  expect(state()).toMatchObject({ spaces: SPACES, isLoading: false, isLoadingCounts: false })
  expect([state().error, state().mediaCounts]).toEqual(['space.messages.switchFailed', {}])
})

test('a restart keeps the spaces, but no search and no unknown order', async () => {
  const saved = { spaces: SPACES, currentSpaceId: 2, searchQuery: 'wo', spaceSortBy: 'colour', isLoading: true }
  localStorage.setItem('space-storage', JSON.stringify({ state: saved }))
  await useSpaceStore.persist.rehydrate()
  expect(state()).toMatchObject({ ...saved, searchQuery: '', spaceSortBy: 'createdAt', isLoading: false })
})
