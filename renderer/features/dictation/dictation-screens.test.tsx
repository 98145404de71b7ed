import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { TooltipProvider } from '@renderer/components/overlay/tooltip'
import { installMedia } from '@renderer/features/recording/testing/media-doubles'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { refuse } from '@renderer/testing/answers'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { press, show } from '@renderer/testing/screen'
import type { AiServiceRecord } from '@shared/ai/records'
import { NOT_INITIALIZED } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus, WhisperModel } from '@shared/types/enums'
import { act, fireEvent, screen, within } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { DictationModal } from './home/dictation-modal'
import { followState } from './session/follow-dictation'
import { SettingDictation } from './settings/setting-dictation'
import { restartDictation, startStoredDictation, switchDictation } from './switch/dictation-switch'

let bridge: BridgeDouble
let isReleased = true

const config = () => useDictationConfigStore.getState()
const runtime = () => useDictationRuntimeStore.getState()
const isOn = () => config().system.isEnabled

const showPanel = () =>
  show(
    <TooltipProvider>
      <NotificationProvider />
      <SettingDictation />
    </TooltipProvider>,
  )

beforeEach(() => {
  isReleased = true
  installMedia(['desk'])
  useDictationConfigStore.setState(useDictationConfigStore.getInitialState())
  useDictationRuntimeStore.setState(useDictationRuntimeStore.getInitialState())
  useShortcutStore.setState(useShortcutStore.getInitialState())
  useConfigStore.setState({ downloadedModels: [WhisperModel.Tiny, WhisperModel.Small] })
  useWindowsStore.getState().actions.setDictationModal(true)
  const prompt = { id: 2, name: 'Tidy up', content: 'Tidy it up.' }
  const done = () => {}
  bridge = installBridge({
    'feature.getFeatureFlags': () => ({ dictation: isReleased }),
    'shortcut.rebindAllShortcuts': () => true,
    'shortcut.getDesktopConsent': () => undefined,
    'dictationSystem.setHabits': done,
    'dictationSystem.createDictationWindow': done,
    'dictationSystem.closeDictationWindow': done,
    'dictationSystem.isInitialized': () => true,
    'dictationSystem.restart': () => true,
    'dictationPrompt.addFirstPrompts': () => [prompt],
    'dictationPrompt.getAll': () => [prompt],
  })
})

test('whoever switches dictation on gets a model that is there, a key, and a place to try it', async () => {
  await show(<DictationModal />)
  expect(screen.queryByTestId('dictation-test-box')).toBeNull()
  await press('Enable Dictation', 'switch')
  expect(bridge.callsTo('dictationSystem.createDictationWindow')).toEqual([
    [expect.objectContaining({ engineType: 'whisper', model: WhisperModel.Tiny })],
  ])
  expect([isOn(), runtime().status]).toEqual([true, RunningStatus.Paused])
  expect(screen.getByPlaceholderText(/trying dictation input \(Ctrl \(Right\)\)$/)).toBeDefined()
})

test.each([
  ['the window', 'dictationSystem.createDictationWindow', refuse(I18nKey.dictation.errors.displayMissing), /X11/],
  ['the key', 'shortcut.rebindAllShortcuts', () => false, /key could not be set/],
])('without %s the switch goes off again and says why', async (_what, path, answer, reason) => {
  bridge.answers[path] = answer
  await show(<DictationModal />)
  await press('Enable Dictation', 'switch')
  expect(isOn()).toBe(false)
  expect(screen.getByRole('alert').textContent).toMatch(reason)
})

test('a Wayland desktop lends the key, and whoever refuses it is asked nothing else', async () => {
  let keys: string | undefined
  bridge.answers['shortcut.getDesktopConsent'] = () => ({ way: 'portal', keys })
  bridge.answers['shortcut.rebindAllShortcuts'] = () => keys !== undefined
  await show(<DictationModal />)
  expect(screen.getByText(/your desktop asks twice/)).toBeDefined()
  await press('Enable Dictation', 'switch')
  expect(screen.getByRole('alert').textContent).toMatch(/has lent dictation no keys/)
  expect([isOn(), bridge.callsTo('dictationSystem.createDictationWindow')]).toEqual([false, []])
  keys = 'Ctrl+Alt+D'
  await press('Enable Dictation', 'switch')
  expect(screen.getByPlaceholderText(/trying dictation input \(Ctrl\+Alt\+D\)$/)).toBeDefined()
})

test('"Apply now" starts the engine anew with what was changed', async () => {
  await showPanel()
  await press('Enable Dictation', 'switch')
  await press('Resident', 'radio')
  await press('Long Press', 'radio')
  await press('Apply now')
  expect(bridge.callsTo('dictationSystem.restart')).toEqual([
    [expect.objectContaining({ engineMemoryMode: 'resident', model: WhisperModel.Tiny })],
  ])
  expect(bridge.callsTo('shortcut.rebindAllShortcuts').at(-1)).toEqual([
    [expect.objectContaining({ enabled: true, longPress: 400 })],
  ])
  expect(screen.queryByText('Apply now')).toBeNull()
})

test('a model that is chosen on the home screen is applied there', async () => {
  await show(<DictationModal />)
  await press('Enable Dictation', 'switch')
  act(() => config().actions.updateConfig({ model: WhisperModel.Small }))
  await press('Apply now')
  expect(bridge.callsTo('dictationSystem.restart')).toEqual([[expect.objectContaining({ model: WhisperModel.Small })]])
  expect(screen.queryByText('Apply now')).toBeNull()
})

test('an error shows until somebody tries again, and the key does not tell it meanwhile', async () => {
  bridge.answers['dictationSystem.restart'] = () => {
    followState({ type: 'start-failed', state: { status: 'error', error: NOT_INITIALIZED } })
    return true
  }
  await showPanel()
  await press('Enable Dictation', 'switch')
  act(() => runtime().actions.setError(I18nKey.dictation.errors.microphoneLost))
  const row = screen.getByRole('alert')
  expect(row.textContent).toMatch(/microphone could not be reached/)
  await act(async () => fireEvent.click(within(row).getByRole('button')))
  expect([screen.queryByRole('alert'), runtime().status]).toEqual([null, RunningStatus.Paused])
  expect(bridge.callsTo('utils.systemNotification')).toEqual([])
})

test('while dictation is not released the settings are locked, and what was on goes off', async () => {
  await config().actions.setEnabled(true)
  isReleased = false
  await showPanel()
  await expect.poll(isOn).toBe(false)
  expect(screen.getByText(/in development/)).toBeDefined()
})

test('a prompt is chosen by its row, and one that cannot be deleted stays and says why', async () => {
  await showPanel()
  await press('Tidy up')
  expect(config().general.aiPromptId).toBe(2)
  bridge.answers['dictationPrompt.removeOne'] = refuse('The disk is full')
  await press('Delete')
  await press('Confirm')
  expect(await screen.findByText('The disk is full')).toBeDefined()
  expect(screen.getByText('Tidy it up.')).toBeDefined()
})

test('a prompt without a service that could take it is called unused', async () => {
  const notice = () => screen.queryByText(/needs an AI service of your own/)
  await showPanel()
  expect(notice()).toBeNull()
  await press('Tidy up')
  expect(notice()).not.toBeNull()
  act(() => useAiServiceStore.setState({ aiServices: [{ id: 7, name: 'Mine' } as AiServiceRecord] }))
  act(() => config().actions.updateConfig({ aiServiceId: 7 }))
  expect(notice()).toBeNull()
})

test('a model that is chosen while dictation is being switched on is still to be applied', async () => {
  const { updateConfig } = config().actions
  bridge.answers['dictationSystem.createDictationWindow'] = () => updateConfig({ model: WhisperModel.Small })
  await switchDictation(true)
  expect(runtime()).toMatchObject({ status: 'PAUSED', pending: true })
  bridge.answers['dictationSystem.createDictationWindow'] = () => {}
  await restartDictation()
  expect(runtime().pending).toBe(false)
})

test('what was on when the application ended is there again, or shows what it lacks', async () => {
  await startStoredDictation()
  expect(bridge.callsTo('dictationSystem.createDictationWindow')).toEqual([])
  await config().actions.setEnabled(true)
  await startStoredDictation()
  expect([bridge.callsTo('dictationSystem.createDictationWindow').length, runtime().status]).toEqual([1, 'PAUSED'])
  bridge.answers['dictationSystem.createDictationWindow'] = refuse(I18nKey.dictation.errors.displayMissing)
  await startStoredDictation()
  expect([isOn(), runtime().errorMessage]).toEqual([true, I18nKey.dictation.errors.displayMissing])
})
