/*
 * Drives a TrayAction against the in-memory platform and a simulated main window, and checks which
 * menu the icon ends up with and what a click on an entry does. Starting the tray sends the window
 * a request for its runtime state; answer() replies over ipc, and the helpers then read the menu
 * last given to the icon. Window and action are made anew for each test, while the config store
 * and the database are set up once.
 */
import { configStore } from '@main/core/config-store'
import { runMigrations } from '@main/core/database/migrate'
import { DictationSystemManager } from '@main/dictation/system/dictation-system-manager'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import type { MenuItem } from '@platform'
import { ipc, type MemoryWindow, tray } from '@platform/testing'
import { DEFAULT_MENU_RUNTIME_STATE, type MenuRuntimeState, type TrayRuntimeRequest } from '@shared/menu/runtime-state'
import { Windows } from '@shared/types/windows'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { destroyAllWindows, openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { TrayAction } from './tray.action'

vi.mock('@platform', () => import('@platform/testing'))

const talk = { id: '7', name: 'Talk', path: '/talk.wav', lastAccessed: 1, type: 'audio' as const }
let main: MemoryWindow
let action: TrayAction

/**
 * The mock keeps its results, so the icon can still be inspected after the tray has destroyed it.
 */
const icon = () => tray.create.mock.results.at(-1)!.value
/**
 * The icon gets a short menu first and the full one after the wait, so only the last call counts.
 */
const shown = (): MenuItem[] => icon().setContextMenu.mock.lastCall[0]
const entry = (label: string) => shown().find((item) => item.label === label)

/** Plays the main window, which first lets the answer to somebody else's question slip in. */
async function answer(state: Partial<MenuRuntimeState>) {
  await expect.poll(() => receivedOn(main, 'tray.runtime.request')).not.toEqual([])
  const [{ requestId }] = receivedOn(main, 'tray.runtime.request') as [TrayRuntimeRequest]
  // Emptied so that the next answer() waits for a new request instead of picking up this id again.
  main.page.received.length = 0
  // The stale answer goes first and claims a recording; were it accepted, the status would not
  // read "Realtime" in the first test.
  for (const response of [
    { requestId: 'stale', state: { ...DEFAULT_MENU_RUNTIME_STATE, isRecording: true } },
    { requestId, state: { ...DEFAULT_MENU_RUNTIME_STATE, ...state } },
  ]) {
    ipc.deliver(main.sender, 'tray.runtime.response', response)
  }
  // Gives the pending refresh a turn to build and install its menu before the test looks at it.
  await new Promise(setImmediate)
}

beforeAll(async () => {
  configStore.init()
  await runMigrations()
})
beforeEach(() => {
  main = openMemoryWindow(Windows.MainWindow)
  action = new TrayAction()
})
afterEach(destroyAllWindows)

test('the window tells what is going on, but whether there is a model is read from the disk', async () => {
  action.initTray()
  await answer({ isRealtimeRunning: true, isModelAvailable: true, recentFiles: [talk] })
  expect(entry('Status: Realtime')).toBeDefined()
  expect(entry('Transcription')?.submenu?.[0]).toMatchObject({
    label: 'File Transcription (Download Model)',
    enabled: false,
  })

  icon().emit('right-click')
  // This answer names no recent files, yet the entry for the talk is expected to remain and to
  // carry its payload.
  await answer({ recentFiles: [] })
  main.hide()
  entry('Recent Files')?.submenu?.[0]?.click?.()
  expect(main.isFocused()).toBe(true)
  expect(receivedOn(main, 'menu.action')).toMatchObject([{ actionId: 'file.recentFiles', payload: talk }])
})

test('a dictation begins without the main window, which would take the focus from the program that is typed into', async () => {
  configStore.updateFeature('dictation', true)
  const isSwitchedOn = vi.spyOn(DictationWindowManager.shared, 'isCreated')
  const begin = vi.spyOn(DictationSystemManager.getInstance(), 'start').mockResolvedValue({ success: true })
  action.initTray()
  await answer({})
  main.hide()
  // One handler serves both clicks, because the tray asks whether dictation is switched on at the
  // click and not when the menu is built.
  const dictate = entry('Transcription')!.submenu!.at(-1)!.click!
  isSwitchedOn.mockReturnValue(true)
  dictate()
  expect([begin.mock.calls.length, main.isVisible()]).toEqual([1, false])
  // There is something to switch on first.
  isSwitchedOn.mockReturnValue(false)
  dictate()
  expect([begin.mock.calls.length, main.isVisible()]).toEqual([1, true])
})

test('with a silent window Open works at once, and the rest follows after the wait', async () => {
  main.hide()
  // There is no icon yet, so this only stores the language, which initTray() then uses.
  action.updateTrayLanguage('zh')
  action.initTray()
  expect(icon().setToolTip).toHaveBeenLastCalledWith('Quillmere AI')
  expect([action.triggerMenuAction('tray.open'), main.isVisible()]).toEqual([true, true])
  expect(action.triggerMenuAction('tray.other')).toBe(false)
  // Nobody calls answer() here; the full menu has to appear by itself, with the idle state, before
  // the poll gives up.
  await expect.poll(() => entry('状态: 空闲')).toBeDefined()
})

test('an icon that was removed during the wait gets no menu', async () => {
  action.initTray()
  action.setTrayEnabled(false)
  // The answer arrives when the icon is already gone, so install() returns early and the last menu
  // is still the short one from the start.
  await answer({})
  expect(icon().destroy).toHaveBeenCalled()
  expect(entry('Settings')).toBeUndefined()
})
