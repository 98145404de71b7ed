/*
 * Runs the menu manager against the in-memory platform and checks when it rebuilds, where a
 * clicked entry ends up, what remains when the desktop refuses a menu, and which model folder a
 * page may set. The store is initialised and the count of installed menus cleared before each
 * test.
 */
import { configStore } from '@main/core/config-store'
import { appActions } from '@main/shell/app.action'
import { app, menu } from '@platform/testing'
import { MenuActionId } from '@shared/menu/menu-action'
import { Windows } from '@shared/types/windows'
import { beforeEach, expect, test, vi } from 'vitest'
import { openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { MenuManager } from './menu-manager'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * The spy still calls through, so the menu is really installed and can be described while its
 * calls are counted.
 */
const install = vi.spyOn(menu, 'setApplicationMenu')
const titles = () => appActions.getApplicationMenu().map(({ label }) => label)
const idOf = (label: string) =>
  menu
    .describe()
    .flatMap(({ submenu = [] }) => submenu)
    .find((item) => item.label === label)!.id

beforeEach(() => {
  configStore.init()
  install.mockClear()
})

test('changes are collected until the start; afterwards only a real change rebuilds', () => {
  const manager = new MenuManager()
  const file = { id: '1', name: 'a', path: '/a', lastAccessed: 1, type: 'audio' as const }
  manager.setLanguage('de')
  manager.applyState({ recentFiles: [file] })
  manager.initialize()
  manager.setLanguage('de')
  // New objects with equal contents: the comparison goes by value, so neither this nor the
  // repeated language causes a rebuild.
  manager.applyState({ isRecording: false, recentFiles: [{ ...file }] })
  expect(install).toHaveBeenCalledOnce()
  expect(titles()[0]).toBe('Datei')

  manager.applyState({ isRecording: true })
  manager.setLanguage('pt')
  // One from `initialize`, one for the recording state, one for the language.
  expect(install).toHaveBeenCalledTimes(3)
  expect(titles()[0]).toBe('File')
})

test('the title bar gets the menu and runs its entries', async () => {
  const main = openMemoryWindow(Windows.MainWindow)
  new MenuManager().initialize()
  expect(receivedOn(main, 'menu.state.update')).toEqual([appActions.getApplicationMenu()])

  expect(appActions.runMenuItem(idOf('About Quillmere'), main.sender)).toBe(true)
  expect(receivedOn(main, 'menu.action')).toMatchObject([{ actionId: MenuActionId.HELP_ABOUT }])

  appActions.runMenuItem(idOf('Toggle Developer Tools'), main.sender)
  expect(main.page.isDevToolsOpened()).toBe(true)

  appActions.runMenuItem(idOf('Exit'), main.sender)
  await expect.poll(() => app.quit).toHaveBeenCalled()
  // Still only the About command: the developer tools and the exit were handled in this process
  // and never reached the page.
  expect(receivedOn(main, 'menu.action')).toHaveLength(1)
})

test('a menu that the desktop refuses leaves one that can still quit', () => {
  // Only the first call throws, so the fallback menu, installed by the second, goes through.
  install.mockImplementationOnce(() => {
    throw new Error('refused')
  })
  new MenuManager().initialize('fr')
  expect(menu.describe()).toMatchObject([{ label: 'File', submenu: [{ label: 'Exit' }] }])
})

test('a page cannot make just any folder the model folder, which pages may read', () => {
  const before = configStore.getModelSaveLocation()
  expect(() => appActions.syncRuntimeConfig({ modelSaveLocation: '/etc' })).toThrow()
  appActions.syncRuntimeConfig({ modelSaveLocation: before })
  expect(configStore.getModelSaveLocation()).toBe(before)
})
