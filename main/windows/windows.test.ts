/*
 * Runs the main window, its child windows and the quit question together on the in-memory
 * platform. Before each test the mocks, the settings and the quit guard are put back and a new
 * main window is created, because the guard and the stores are shared by the whole process.
 * Closing involves promises, so the tests poll for the outcome; what happens at once is checked
 * directly.
 */
import { configStore } from '@main/core/config-store'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import { quitGuard } from '@main/shell/quit/quit-guard'
import { RUNNING_WORK } from '@main/shell/quit/running-work'
import { app, dialog, type MemoryWindow, tray, windows } from '@platform/testing'
import { Windows } from '@shared/types/windows'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { destroyAllWindows, memoryWindow, receivedOn } from '../../tests/support/memory-windows'
import { createWindow } from '../shell/main-window'
import { strToObj } from './window-features'
import { windowsAction } from './windows.action'

vi.mock('@platform', () => import('@platform/testing'))

const { MainWindow, CaptionWindow, DictationWindow } = Windows
/**
 * Takes the place of real work in the quit guard's list: a test decides whether it runs and how
 * stopping it goes.
 */
const work = { isRunning: vi.fn(() => false), stop: vi.fn(async () => {}) }
RUNNING_WORK.test = work
let main: MemoryWindow

beforeEach(async () => {
  // Drops calls and answers left by the test before, such as isRunning answering true.
  vi.resetAllMocks()
  configStore.init()
  configStore.setTrayEnabled(false)
  // Would otherwise stay true after a confirmed quit, and the next test's close would go through
  // without a question.
  quitGuard.isCloseApp = false
  await createWindow()
  main = memoryWindow(MainWindow)
})
afterEach(() => {
  destroyAllWindows()
  vi.useRealTimers()
})

describe('closing the main window', () => {
  test('quits without a question when nothing runs, and then lets the window go', async () => {
    main.close()
    await expect.poll(() => app.quit).toHaveBeenCalled()
    expect(dialog.showMessageBox).not.toHaveBeenCalled()
    // Quitting is confirmed by now, so this second close is no longer held back.
    main.close()
    expect(main.isDestroyed()).toBe(true)
  })

  test('asks while work runs, and stops it only after a yes', async () => {
    work.isRunning.mockReturnValue(true)
    main.close()
    // Waits for the answer and not just for the call, since the state checked next depends on it.
    await expect.poll(() => dialog.showMessageBox).toHaveResolved()
    expect([main.isVisible(), work.stop.mock.calls.length, quitGuard.isCloseApp]).toEqual([true, 0, false])

    // Response 0 is the yes: only after it is the work stopped, and that before the application
    // quits.
    dialog.showMessageBox.mockResolvedValue({ response: 0 })
    main.close()
    await expect.poll(() => app.quit).toHaveBeenCalledOnce()
    expect(work.stop).toHaveBeenCalledBefore(app.quit)
  })

  test('is not held up by work that fails to stop', async () => {
    work.stop.mockRejectedValue(new Error('stuck'))
    expect(await quitGuard.confirmCloseApp()).toBe(true)
  })

  test('only hides it while the tray icon is really on show', async () => {
    configStore.setTrayEnabled(true)
    main.close()
    expect([main.isVisible(), main.isDestroyed()]).toEqual([false, false])
    // Hiding ends nothing, so nobody has to ask about running work.
    expect(work.isRunning).not.toHaveBeenCalled()

    // The setting is still on, but without an icon there would be no way back to a hidden window,
    // so closing means quitting again.
    tray.isShown.mockReturnValue(false)
    main.close()
    await expect.poll(() => app.quit).toHaveBeenCalledOnce()
  })

  test('asks while dictation is on, whose key would go as well', async () => {
    // The test's own work is not running, so the question can only come from dictation.
    await DictationWindowManager.shared.initialize()
    main.close()
    await expect.poll(() => dialog.showMessageBox).toHaveResolved()
    expect(dialog.showMessageBox.mock.lastCall![0].message).toMatch(
      /^Dictation is on.*instead\.\nAre you sure you want to quit\?$/,
    )
    expect(app.quit).not.toHaveBeenCalled()
  })
})

test.each([
  ['crashed', 1],
  ['clean-exit', 0],
])('a page that is gone as "%s" is reloaded %i times, in whichever window', async (reason, reloads) => {
  await windowsAction.showChildWindow(CaptionWindow)
  // Faked only once the caption window is open, so that opening it runs on real time and the
  // reload delay on the fake clock.
  vi.useFakeTimers()
  const pages = [main, memoryWindow(CaptionWindow)].map(({ page }) => page)
  for (const page of pages) page.emit('render-process-gone', { reason, exitCode: 1 })
  // Exactly the delay in reloadAfterCrash, after which a reload has to have happened.
  vi.advanceTimersByTime(1000)
  expect(pages.map((page) => page.reloads)).toEqual([reloads, reloads])
})

test('a child window opens once, with storage of its own, and its closing is reported', async () => {
  // Both caption requests start before either page has loaded. The first records its window before
  // it waits, so the second finds that one and also answers true; pages may not open dictation,
  // hence false.
  const answers = await Promise.all(
    [CaptionWindow, CaptionWindow, DictationWindow].map((id) =>
      windowsAction.openChildWindow(id, undefined, main.sender),
    ),
  )
  const caption = memoryWindow(CaptionWindow)
  expect(answers).toEqual([true, true, false])
  expect(windows.getAll()).toEqual([main, caption])
  expect(caption.options.partition).toBe('persist:CaptionWindow')
  expect(caption.page.url).toMatch(/\/caption\.html\?window=CaptionWindow$/)
  // The display's centre is at 960 and its work area ends at 1040: 960 - 900 / 2 = 510 and 1040 -
  // 180 = 860.
  expect(caption.state).toMatchObject({ visible: true, bounds: { x: 510, y: 860 } })

  // Refused with a warning, which is why the main window is still in the list afterwards.
  windowsAction.closeWindow(MainWindow)
  windowsAction.closeWindow(CaptionWindow)
  expect(windows.getAll()).toEqual([main])
  expect(receivedOn(main, 'window.closed')).toEqual([CaptionWindow])
})

test('a child window does not outlive the page that opened it', async () => {
  await windowsAction.openChildWindow(CaptionWindow, undefined, main.sender)
  // Ends the page and not the window: the callback given to onGone then closes the child.
  main.sender.end('reloaded')
  expect(windows.getAll()).toEqual([main])
})

test('a page opens only blank windows that are ours, and cannot choose their storage', () => {
  const ask = (features: string, url = 'about:blank') => main.page.windowOpenHandler!({ url, features })
  // Refused in turn for a missing id, an unknown id, a lone percent sign on which decoding throws,
  // and a URL other than about:blank.
  const denied = [ask(''), ask('winId=Other'), ask('winId=CaptionWindow,a=%'), ask('winId=CaptionWindow', 'file:///x')]
  expect(denied.map(({ action }) => action)).toEqual(['deny', 'deny', 'deny', 'deny'])

  const answer = ask('winId=CaptionWindow,width=900,alwaysOnTop=true,partition=other')
  if (answer.action !== 'allow') throw new Error('The window was denied')
  // `winId` and `partition` were taken out before the options were passed on, and the remaining
  // values have become a number and a boolean.
  expect(answer.options).toEqual({ width: 900, alwaysOnTop: true })
  const child = windows.create()
  // Binds the new window to its id, under which it can be found from then on.
  answer.onCreated?.(child)
  expect(memoryWindow(CaptionWindow)).toBe(child)
})

test('the values of a features text get their types', () => {
  // `=5` has no key and is dropped, `f` has no value and becomes empty text, `json:x%7B` is not
  // valid JSON and stays text, and of `1=2` only the part before the second equals sign counts.
  expect(strToObj('a=1,b=true,c=null,d=json:%7B%22x%22%3A1%7D,e=,=5,f,g=json:x%7B,h=1=2')).toEqual({
    a: 1,
    b: true,
    c: null,
    d: { x: 1 },
    e: '',
    f: '',
    g: 'x{',
    h: 1,
  })
})
