/*
 * Drives the start-up and the periodic tasks on fake timers against a bridge double, whose
 * recorded calls show what was asked and how often. The first test follows a full start and then a
 * change of language; the other two step through the ticks of the periodic tasks. Requests without
 * a prepared answer fail, which the first test uses on purpose.
 */
import '@renderer/testing/texts'
import { initConfig } from '@renderer/config/config'
import { useConfigStore } from '@renderer/store/config.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useUpdaterStore } from '@renderer/store/updater.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { Language } from '@shared/types/enums'
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FIRST_TICK_MS, INTERVAL_TASK, usePeriodicTasks } from '../use-periodic-tasks'
import { useAppInitialization } from './use-app-initialization'

let bridge: BridgeDouble
/**
 * Advances the fake clock inside act, so that state updates caused by timers and promises are
 * applied before the next expectation.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const inventory = { models: ['tiny'], sherpaModels: [], sherpaOnnxModels: [], mlEngineAsrModels: [] }

beforeEach(async () => {
  vi.useFakeTimers()
  bridge = installBridge({ 'file.readModelFolder': () => inventory }, { isDevelopment: false })
  await initConfig()
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('steps that fail cost none of the others, and the loading screen still goes', async () => {
  const loadingAPI = { showProgressContainer: vi.fn(), updateProgress: vi.fn(), hideLoadingScreen: vi.fn() }
  Object.assign(window, { loadingAPI })
  // The settings and the manifests have no answer, so they fail.
  bridge.answers['space.getAll'] = () => [{ id: 7, isDefault: true }]
  const { result } = renderHook(useAppInitialization)
  expect(result.current.isUIReady).toBe(false)

  await pass(0)
  // Moving the fake clock does not finish a dynamic import, so this waits for real loading before
  // time goes on.
  await act(() => vi.dynamicImportSettled())
  // Long enough for the 800 ms that the background stage waits before it hides the loading screen.
  await pass(2000)
  expect(result.current).toEqual({ phase: 'completed', isUIReady: true, progress: 100 })
  // The critical stage reports 10 to 40, the secondary 60 to 80 and the background 90 and 100. No
  // number is missing, although some steps between them failed.
  expect(loadingAPI.updateProgress.mock.calls.flat()).toEqual([10, 25, 40, 60, 70, 80, 90, 100])
  expect(loadingAPI.hideLoadingScreen).toHaveBeenCalledOnce()
  expect(bridge.callsTo('linkTranscription.getDownloadConfig')).toHaveLength(1)
  expect(useSpaceStore.getState().currentSpaceId).toBe(7)
  expect(useConfigStore.getState().downloadedModels).toEqual(['tiny'])

  // The delayed answer holds the second run back, so that its critical phase can be observed. The
  // interface stays ready meanwhile.
  bridge.answers['app.getModelSaveLocation'] = () => new Promise((resolve) => setTimeout(resolve, 100))
  await act(async () => useConfigStore.setState({ language: Language.German }))
  expect(result.current).toMatchObject({ phase: 'critical', isUIReady: true })
  await pass(2000)
  // The language step belongs to the critical stage, so it runs once for each of the two runs.
  expect(bridge.callsTo('app.updateMenuLanguage')).toEqual([['en'], ['de']])
  // Dictation was started by the first run, and somebody may be dictating now.
  expect(bridge.callsTo('feature.getFeatureFlags')).toHaveLength(1)
})

test('a later tick keeps the newer version that the first one found', async () => {
  // The first call takes the only entry, and later ones get null, which must not erase the version
  // already found.
  const answers = [{ updateInfo: { version: '2.0.0' } }]
  Object.assign(bridge.answers, { 'updater.isEnabled': () => true, 'updater.init': () => answers.pop() ?? null })
  renderHook(usePeriodicTasks)
  await pass(INTERVAL_TASK)
  expect(bridge.callsTo('updater.init')).toHaveLength(2)
  expect(useUpdaterStore.getState().latestVersion).toBe('2.0.0')
})

test('nothing asks the network while offline, nor for updates without a feed', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  bridge.answers['updater.isEnabled'] = () => false
  renderHook(usePeriodicTasks)
  await pass(FIRST_TICK_MS)
  // Reading the model folder is local work, so the first tick does it even while offline.
  expect(bridge.callsTo('file.readModelFolder')).toHaveLength(1)

  isOnline.mockReturnValue(true)
  window.dispatchEvent(new Event('online'))
  // Completes one whole interval counted from mounting, as FIRST_TICK_MS has already passed.
  await pass(INTERVAL_TASK - FIRST_TICK_MS)
  // The offline tick left no request, because the refresh returns before it reaches the bridge.
  // Coming online and the later tick account for one each.
  expect(bridge.callsTo('file.refreshModelManifests').flat()).toEqual([
    { force: false, reason: 'network-restored' },
    { force: false, reason: 'periodic' },
  ])
  expect(bridge.callsTo('updater.init')).toEqual([])
})
