/*
 * Checks that the warmup store obeys the feature flag, loads a saved model at start and polls
 * while it is loaded. openWindow saves a wish, gives all three requests the same answer, imports a
 * fresh store and runs its init. Fake timers make the polling countable.
 */
import { installBridge } from '@renderer/testing/bridge'
import { EMPTY_REALTIME_WARMUP_PUBLIC_STATE } from '@shared/live/warmup'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const feature = vi.hoisted(() => ({ isOn: false }))
vi.mock('@shared/live/warmup', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // A getter is read at each use, so a test can switch the flag after the mock has been set up.
  get REALTIME_WARMUP_ENABLED() {
    return feature.isOn
  },
}))

const requests = ['getState', 'start', 'stop'].map((name) => `realtimeWarmup.${name}`)
const ready = { status: 'ready', activeModel: 'parakeet', error: null, memoryBytes: 1000 }

async function openWindow(answer: object) {
  localStorage.setItem(
    'realtime-warmup-storage',
    JSON.stringify({ state: { enabled: true, selectedModel: 'parakeet' }, version: 1 }),
  )
  const bridge = installBridge(Object.fromEntries(requests.map((path) => [path, () => answer])))
  // The store module keeps its state and its one-time init in memory; without the reset a second
  // openWindow would get the old store back.
  vi.resetModules()
  const { useRealtimeWarmupStore: store } = await import('./warmup.store')
  await store.getState().actions.init()
  await vi.advanceTimersByTimeAsync(0)
  return { store, calls: () => requests.map((path) => bridge.callsTo(path).length) }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('while the feature is off, a saved wish is kept and nothing is asked', async () => {
  feature.isOn = false
  const { store, calls } = await openWindow({ type: 'success', value: ready })
  const { actions } = store.getState()
  await actions.setEnabled(true)
  await actions.setSelectedModel('zipformer')
  await actions.setEnabled(false)
  expect(store.getState()).toMatchObject({
    ...EMPTY_REALTIME_WARMUP_PUBLIC_STATE,
    ...{ enabled: true, selectedModel: 'zipformer', initialized: true },
  })
  expect([calls(), vi.getTimerCount()]).toEqual([[0, 0, 0], 0])
})

test('a wished model is loaded at the start, followed while it is loaded, and left alone after a failure', async () => {
  feature.isOn = true
  const { store, calls } = await openWindow({ type: 'success', value: ready })
  expect(store.getState()).toMatchObject({ ...ready, isMutating: false })
  await vi.advanceTimersByTimeAsync(5000)
  // The first of the three state requests comes from init; the other two are polls at 2500 and
  // 5000 ms.
  expect(calls()).toEqual([3, 1, 0])

  // The first store still polls, and its timer would spoil the count below.
  vi.clearAllTimers()
  const failed = await openWindow({ type: 'error', message: 'no memory' })
  expect(failed.store.getState()).toMatchObject({ status: 'error', activeModel: null, error: 'no memory' })
  expect(vi.getTimerCount()).toBe(0)
})
