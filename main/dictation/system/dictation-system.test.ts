/*
 * Runs the real dictation manager, its actions and the key handling against windows and a
 * clipboard in memory, with stubs in place of the engine and of the calls that reach other
 * programs. A test drives a dictation by calls or by key states, then reads the outcome from the
 * messages that the windows received, the bytes the engine was given and the text passed to
 * `cli.inputText`. The manager is one instance for the whole run, so `beforeEach` configures it
 * anew and `afterEach` takes that back. Where timing matters, a test holds the engine back with a
 * pending promise, acts meanwhile, and then lets it go on.
 */
import { configStore } from '@main/core/config-store'
import { CliAction } from '@main/dictation/cli/cli.action'
import type { HttpCliClient } from '@main/dictation/cli/http-cli-client'
import { DictationSystemAction } from '@main/dictation/dictation-system.action'
import type { DictationEngineEvents } from '@main/dictation/engine/dictation-engine'
import { EngineLifecycleManager } from '@main/dictation/engine/engine-lifecycle-manager'
import { ShortcutDefaultActions } from '@main/dictation/shortcuts/shortcut-default-actions'
import { createWindow } from '@main/shell/main-window'
import { clipboard, type MemoryWindow } from '@platform/testing'
import type { DictationStateChange } from '@shared/dictation/events'
import { NO_TIME_TO_PASTE } from '@shared/dictation/helper-protocol'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { destroyAllWindows, memoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { DictationSystemManager } from './dictation-system-manager'
import { toOneLine } from './type-text'

// Vitest lifts this call above the imports, so the modules imported above already get the platform
// in memory when they load.
vi.mock('@platform', () => import('@platform/testing'))

const manager = DictationSystemManager.getInstance()
const action = DictationSystemAction.shared
const cli = CliAction.shared
const lifecycle = EngineLifecycleManager.shared

let main: MemoryWindow
/**
 * Set again whenever the manager borrows the engine. Through it a test speaks as the engine would:
 * with `text` for words that were recognised, and with `failed` for a breakdown. Before the first
 * start of a test it isn't the listener of a current dictation.
 */
let engineEvents: DictationEngineEvents
/**
 * The bytes that reached the engine, in order and across the dictations of one test. It is emptied
 * in place, since `write` below pushes into this same array.
 */
const heard: number[] = []
/**
 * Its text has a line break on purpose. Tests that have the manager type it expect `Hello world`,
 * so they also cover the joining of lines.
 */
const engine = {
  start: vi.fn(async () => {}),
  write: (pcm: Uint8Array) => void heard.push(...pcm),
  pause: vi.fn(async () => 'Hello\nworld'),
  resume: vi.fn(async () => {}),
  dispose: vi.fn(async () => {}),
}

/**
 * Reads the messages afresh on every call. A result that was kept from before a step doesn't show
 * what that step has sent.
 */
const changes = () =>
  receivedOn(main, Channel.DictationStateChanged).map((change) => change as unknown as DictationStateChange)
const changeTypes = () => changes().map(({ type }) => type)
const pill = () => memoryWindow(Windows.DictationWindow)

/** Plays the main window: it sends what it still has, and says that this was all. */
function playMicrophone(): void {
  const send = main.page.send
  vi.spyOn(main.page, 'send').mockImplementation((channel, ...args) => {
    send(channel, ...args)
    if (channel !== Channel.DictationMicrophone) return
    const { dictationId, isOn } = args[0] as { dictationId: number; isOn: boolean }
    // Opening is answered with a 1 and closing with a 2, so `[1, 2]` in `heard` means that the
    // engine got one whole dictation from beginning to end.
    const pcm = new Uint8Array([isOn ? 1 : 2])
    // The answer comes after `send` has returned, as it would from another process. `isLast` goes
    // with the closing answer alone, and it is what a stop waits for. Tests that silence the page
    // therefore have to deal with that wait.
    queueMicrotask(() => action.sendSound({ dictationId, pcm, isLast: !isOn }, main.sender))
  })
}

// The order counts. The main window has to exist before its page can be spied on, and the stubs of
// the lifecycle have to be in place before `createDictationWindow`, which configures the manager
// and would otherwise reach the real engine. Unless a test says otherwise, the user is in window
// 42 with the text cursor at 500, 400.
beforeEach(async () => {
  heard.length = 0
  configStore.init()
  vi.spyOn(configStore, 'isFeatureEnabled').mockReturnValue(true)
  await createWindow()
  main = memoryWindow(Windows.MainWindow)
  playMicrophone()
  vi.spyOn(cli, 'findObstacle').mockReturnValue(undefined)
  vi.spyOn(cli, 'restoreFocus').mockResolvedValue({ success: true, retryCount: 0 })
  vi.spyOn(cli, 'inputText').mockResolvedValue()
  vi.spyOn(cli, 'execDictationStart').mockResolvedValue({
    isInInputArea: true,
    focusedWindow: { appId: '42', appName: 'Editor', winTitle: 'Letter' },
    cursorPosition: { x: 500, y: 400 },
  })
  vi.spyOn(lifecycle, 'initialize').mockResolvedValue()
  vi.spyOn(lifecycle, 'handleEvent').mockResolvedValue()
  vi.spyOn(lifecycle, 'lendEngine').mockImplementation(async (events) => {
    engineEvents = events
    return engine
  })
  await action.createDictationWindow({ model: 'Tiny' })
})
// Cleanup comes first, while the stubs still stand, because it cancels what is under way and sends
// an event to the lifecycle. `clearAllMocks` also empties the call records of the functions in
// `engine`, which outlive a single test.
afterEach(async () => {
  await manager.cleanup()
  destroyAllWindows()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

// The pill ends 10 pixels left of the text cursor and 10 above it: 500 - 10 - 36 = 454 and 400 -
// 10 - 36 = 354. The second start is turned down because it comes without `mayFollow` while the
// line is occupied. The last one succeeds, which shows that the stop has emptied the line.
test('what was said is typed where the cursor was, from the first sound to the last', async () => {
  expect(await manager.start()).toEqual({ success: true })
  expect(pill().isVisible()).toBe(true)
  expect(pill().getBounds()).toEqual({ x: 454, y: 354, width: 36, height: 36 })
  expect(await manager.start()).toMatchObject({ success: false })

  expect(await manager.stop()).toEqual({ success: true, text: 'Hello world', fallbackToClipboard: false })
  expect(heard).toEqual([1, 2])
  expect(cli.restoreFocus).toHaveBeenCalledWith('42')
  expect(cli.inputText).toHaveBeenCalledWith('Hello world', true, true)
  expect(pill().isVisible()).toBe(false)
  expect(changeTypes()).toEqual(['started', 'stopped'])
  expect((await manager.start()).success).toBe(true)
})

test('the last words are waited for while the page that hears them is busy', async () => {
  await manager.start()
  const [{ dictationId }] = receivedOn(main, Channel.DictationMicrophone) as unknown as [{ dictationId: number }]
  // From here on the page no longer answers by itself, so closing the microphone brings no 2 and
  // no `isLast`.
  vi.mocked(main.page.send).mockImplementation(() => {})
  // Only these two are faked. Promises and microtasks run as usual, and the clock moves when the
  // test says so.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const stopping = manager.stop()
  // The stop has to be waiting still after nine seconds. Had it given up, the 3 that is sent
  // afterwards would be lacking in `heard`.
  await vi.advanceTimersByTimeAsync(9000)
  vi.useRealTimers()
  action.sendSound({ dictationId, pcm: new Uint8Array([3]), isLast: true }, main.sender)
  await stopping
  expect(heard).toEqual([1, 3])
})

// The page answers neither the opening nor the closing, so no last sound ever comes. Three seconds
// after `stopHearing` the start has to be through all the same, because `stop` refuses a dictation
// that hasn't reached `dictating`. The start isn't awaited, since the clock is moved by hand
// further down.
test('whoever ends a dictation that no page has heard, as after a crash, soon has the next one', async () => {
  vi.mocked(main.page.send).mockImplementation(() => {})
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void manager.start()
  manager.stopHearing()
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  expect(manager.getStatus()).toBe('dictating')
})

// The notice takes over the lower right corner of the pill: 454 + 36 and 78 + 412 are both 490,
// 354 + 36 and 338 + 52 are both 390. It grows to the left and upwards, away from the text cursor.
// The next start has to bring the small size back.
test('text that cannot be typed is on the clipboard, and never in another window', async () => {
  vi.mocked(cli.restoreFocus).mockResolvedValue({ success: false, retryCount: 9 })
  await manager.start()
  expect(await manager.stop()).toMatchObject({ success: true, fallbackToClipboard: true })
  expect(cli.inputText).not.toHaveBeenCalled()
  expect(await clipboard.readText()).toBe('Hello world')
  // Where the pill was, in words.
  expect(pill().getBounds()).toEqual({ x: 78, y: 338, width: 412, height: 52 })
  expect(receivedOn(pill(), Channel.DictationStatusChange).at(-1)).toEqual({ status: 'copied' })
  await manager.start()
  expect(pill().getBounds()).toMatchObject({ width: 36, height: 36 })
})

test('a text that comes back late is typed where it was dictated, and the next dictation goes on', async () => {
  await manager.start()
  const first = await manager.stop({ inputText: false })
  expect(pill().isVisible()).toBe(true)
  const focusedWindow = { appId: '43', appName: 'Chat', winTitle: 'Ada' }
  const probe = { isInInputArea: true, focusedWindow, cursorPosition: { x: 900, y: 400 } }
  // For the next probe only, so the second dictation belongs to window 43 while the first keeps
  // 42.
  vi.mocked(cli.execDictationStart).mockResolvedValueOnce(probe)
  await manager.start()
  await manager.inputProcessedText('One', first.dictationId)
  // The first text has been typed, but the pill speaks of the second dictation by now. Hiding it
  // at that moment would take it from someone who is still speaking.
  expect([manager.getStatus(), pill().isVisible()]).toEqual(['dictating', true])
  const second = await manager.stop({ inputText: false })
  await manager.inputProcessedText('Two', second.dictationId)
  // First 42 to type `One`, then 43 to go back to where the second dictation is under way, then 43
  // again to type `Two`. Nobody dictates after that, so there is no fourth call.
  expect(vi.mocked(cli.restoreFocus).mock.calls).toEqual([['42'], ['43'], ['43']])
  expect(vi.mocked(cli.inputText).mock.calls.map(([text]) => text)).toEqual(['One', 'Two'])
  expect(pill().isVisible()).toBe(false)
})

test('texts come in the order in which they were dictated, whichever is rewritten first', async () => {
  const dictate = async () => {
    await manager.start()
    return (await manager.stop({ inputText: false })).dictationId
  }
  const [first, second] = [await dictate(), await dictate()]
  // Not awaited yet, because this text waits for the turn of the one before it, and that turn ends
  // with the next call.
  const later = manager.inputProcessedText('Two', second)
  await manager.inputProcessedText('One', first)
  await later
  expect(vi.mocked(cli.inputText).mock.calls.map(([text]) => text)).toEqual(['One', 'Two'])
})

// `finish` meets two kinds of text here: one that was stopped earlier and is out for rewriting,
// and one that is still being spoken. It doesn't wait for the rewriting, so the first is typed in
// its plain words. The second it stops itself, without typing, and then types both in the order in
// which they were spoken.
test('whoever quits in the middle finds what was said where it was dictated', async () => {
  await manager.start()
  const { dictationId = 0 } = await manager.stop({ inputText: false })
  manager.showRewriting(dictationId)
  vi.mocked(engine.pause).mockResolvedValueOnce('And more')
  await manager.start()
  await manager.finish()
  expect(vi.mocked(cli.inputText).mock.calls.map(([text]) => text)).toEqual(['Hello world', 'And more'])
  expect([manager.isRewriting(), manager.isBusy()]).toEqual([false, false])
  // The page has the first one in hand, and keeps this one in the history.
  const delivered = changes().filter(({ state }) => state?.isDelivered)
  expect(delivered).toMatchObject([{ type: 'stopped', state: { transcribeText: 'And more' } }])
})

// The second column runs between the start and `finish`. In the second case nobody has closed the
// microphone, so `finish` has to do it.
test.each([
  ['said all', () => manager.stopHearing()],
  ['not ended yet', () => {}],
])('whoever quits before the engine has taken up what was said finds it too, having %s', async (_case, end) => {
  const { open, opened } = gate()
  vi.mocked(lifecycle.lendEngine).mockImplementationOnce(() => opened.then(() => engine))
  const starting = manager.start({ isHeld: true })
  end()
  const finishing = manager.finish()
  // Checked without awaiting anything, while the engine is still held back: `finish` closes the
  // microphone before its first wait. After that it waits for the work of the dictation, so the
  // gate has to open before either promise is awaited.
  expect(receivedOn(main, Channel.DictationMicrophone).at(-1)).toMatchObject({ isOn: false })
  open()
  await Promise.all([starting, finishing])
  expect(vi.mocked(cli.inputText).mock.calls.map(([text]) => text)).toEqual(['Hello world'])
})

test('a start without a text field changes nothing, and one that fails shows that beside the text cursor', async () => {
  vi.mocked(cli.execDictationStart).mockResolvedValueOnce({ isInInputArea: false })
  expect(await manager.start()).toMatchObject({ success: false, error: expect.stringMatching(/^Cursor not in/) })
  expect([manager.getStatus(), pill().isVisible(), changeTypes()]).toEqual(['ready', false, []])
  // It had been opened, since people speak as soon as they have pressed the key.
  expect(receivedOn(main, Channel.DictationMicrophone)).toMatchObject([{ isOn: true }, { isOn: false }])

  const { helperUnavailable } = I18nKey.dictation.errors
  // The message of this error is passed on unchanged, as the answer of `start` and as what the
  // pill shows. Unlike a start without a text field, this one leaves the status at `error` and
  // tells the main window.
  vi.mocked(lifecycle.lendEngine).mockRejectedValueOnce(new Error(helperUnavailable))
  expect(await manager.start()).toEqual({ success: false, error: helperUnavailable })
  expect([manager.getStatus(), pill().isVisible(), changeTypes()]).toEqual(['error', true, ['start-failed']])
  expect(receivedOn(pill(), Channel.DictationError)).toEqual([{ error: helperUnavailable }])
  expect(receivedOn(main, Channel.DictationMicrophone).at(-1)).toMatchObject({ isOn: false })
  expect(lifecycle.handleEvent).toHaveBeenLastCalledWith('dictation_deactivated')
})

// The start falls into the wait inside `initialize`, after it has found the line empty. The
// earlier configuration is still set at that point, so the start isn't refused. `initialize` then
// sets the new one and a status for rest, but the dictation stays in the line, where `stop` finds
// it.
test('a dictation that begins while other settings come into effect can be ended', async () => {
  vi.mocked(lifecycle.initialize).mockImplementationOnce(async () => void (await manager.start()))
  await action.createDictationWindow({ model: 'Base' })
  expect(await manager.stop()).toMatchObject({ success: true, text: 'Hello world' })
})

test('cancelling during a start leaves no window and no open microphone', async () => {
  let load = () => {}
  vi.mocked(lifecycle.lendEngine).mockImplementation(async () => {
    await new Promise<void>((resolve) => {
      load = resolve
    })
    return engine
  })
  const starting = manager.start()
  // `load` does nothing until the engine has been asked for, since it gets its real function in
  // there. Called sooner, it would let nobody go on and the start would hang.
  await expect.poll(() => lifecycle.lendEngine).toHaveBeenCalled()
  const cancelling = manager.cancel()
  load()
  expect(await starting).toMatchObject({ success: false })
  await cancelling
  // The one change told is `cancelled`. The start that was overtaken reports neither a beginning
  // nor a failure.
  expect([manager.getStatus(), pill().isVisible(), changeTypes()]).toEqual(['idle', false, ['cancelled']])
  expect(receivedOn(main, Channel.DictationMicrophone).at(-1)).toMatchObject({ isOn: false })
})

test('a stop can be cancelled, even when its engine never answers', async () => {
  await manager.start()
  vi.mocked(engine.pause).mockImplementationOnce(() => new Promise(() => {}))
  const stopping = manager.stop()
  // Makes sure that the stop is past the last sound and waiting for the engine, which is the wait
  // that `cancel` has to break off.
  await expect.poll(() => engine.pause).toHaveBeenCalled()
  await manager.cancel()
  expect(await stopping).toMatchObject({ success: false })
  expect([manager.getStatus(), changeTypes()]).toEqual(['idle', ['started', 'cancelled']])
  expect(cli.inputText).not.toHaveBeenCalled()
})

test('when the engine or the microphone fails, the dictation ends and what was heard is kept', async () => {
  await manager.start()
  engineEvents.text({ text: 'Dear Ada', isNew: true })
  // The failure comes from outside any call of the test, so there is nothing to await and the last
  // change is polled for. What was recognised up to then goes to the clipboard.
  engineEvents.failed(new Error('gone'))
  await expect.poll(() => changes().at(-1)).toMatchObject({ type: 'error', state: { error: 'gone' } })
  expect([manager.getStatus(), await clipboard.readText()]).toEqual(['error', 'Dear Ada'])

  await manager.start()
  vi.mocked(engine.pause).mockImplementationOnce(() => new Promise(() => {}))
  const stopping = manager.stop()
  await expect.poll(() => engine.pause).toHaveBeenCalled()
  // The second start has borrowed the engine again, so this reaches the second dictation. Its stop
  // is waiting for an answer that won't come, and the failure has to end that wait.
  engineEvents.failed(new Error('gone again'))
  expect(await stopping).toMatchObject({ success: false, error: expect.stringMatching(/gone again/) })
})

// Here the microphone is gone but the engine still works, so it is asked for the rest. The words
// arrive during `pause`, after the error, and have to be kept although the dictation ends as
// failed.
test('what was said before the microphone went is heard to its end, and kept', async () => {
  await manager.start()
  vi.mocked(engine.pause).mockImplementationOnce(async () => {
    engineEvents.text({ text: 'Dear Ada', isNew: true })
    return 'Dear Ada'
  })
  const [{ dictationId }] = receivedOn(main, Channel.DictationMicrophone) as unknown as [{ dictationId: number }]
  action.sendSound({ dictationId, error: 'lost' }, main.sender)
  await expect.poll(() => changes().at(-1)).toMatchObject({ type: 'error', state: { error: 'lost' } })
  expect([manager.getStatus(), await clipboard.readText()]).toEqual(['error', 'Dear Ada'])
})

// Two ways of being in the middle: still speaking, and waiting for a text that is being rewritten.
// The second adds one more call, hence two in total, and the page is told to end its rewriting.
test('whoever switches dictation off in the middle finds what was said where it was dictated', async () => {
  await manager.start()
  await action.closeDictationWindow()
  expect(cli.inputText).toHaveBeenCalledWith('Hello world', true, true)
  expect(manager.isBusy()).toBe(false)

  await action.createDictationWindow({ model: 'Tiny' })
  await manager.start()
  manager.showRewriting((await manager.stop({ inputText: false })).dictationId ?? 0)
  await action.closeDictationWindow()
  expect(cli.inputText).toHaveBeenCalledTimes(2)
  expect(receivedOn(main, Channel.DictationRewritingEnd)).not.toEqual([])
})

test('when the page that hears it goes, a dictation ends: what was said is typed, and the next page can begin', async () => {
  await manager.start()
  // The next page asks for dictation while the old text is still being fetched. `initialize` keeps
  // the running dictation then, because the configuration is the same and nothing was cancelled.
  // Were it replaced here, the text would be lost.
  vi.mocked(engine.pause).mockImplementationOnce(async () => {
    await action.createDictationWindow({ model: 'Tiny' })
    return 'Hello world'
  })
  main.sender.end('crashed')
  await expect.poll(() => changes().at(-1)).toMatchObject({ type: 'stopped', state: { isDelivered: true } })
  expect(vi.mocked(cli.inputText).mock.calls).toEqual([['Hello world', true, true]])
  expect((await manager.start()).success).toBe(true)
})

// The cases differ in when the page goes: while the engine still works on the text, after the text
// was handed over, or after its rewriting has begun. In the first there may be no number to hand
// in later, hence the checks of `dictationId`.
test.each(['is not there yet', 'waits for the page', 'is being rewritten'])(
  'a text that %s outlives its page, and is typed once',
  async (moment) => {
    await manager.start()
    if (moment === 'is not there yet') {
      vi.mocked(engine.pause).mockImplementationOnce(async () => {
        main.sender.end('reloaded')
        return 'Hello world'
      })
    }
    const { text = '', dictationId } = await manager.stop({ inputText: false })
    if (dictationId && moment === 'is being rewritten') {
      manager.showRewriting(dictationId)
      expect([manager.isRewriting(), pill().isVisible()]).toEqual([true, true])
    }
    // `handOver` watches for this and types the plain words itself. The number is used up by that,
    // so when the same text is handed in once more, it counts as typed and is answered with
    // success. Without that, the words would appear twice.
    main.sender.end('reloaded')
    // The next page may have been told of it.
    if (dictationId) await manager.inputProcessedText(text, dictationId)
    await expect.poll(() => pill().isVisible()).toBe(false)
    expect(vi.mocked(cli.inputText).mock.calls).toEqual([['Hello world', true, true]])
    expect(manager.isRewriting()).toBe(false)
  },
)

test('a stop by key leaves the text to the main window, which types it where it belongs', async () => {
  const keys = new ShortcutDefaultActions()
  const press = (state: string) => keys.handleDictationToggle({ id: 'dictation.toggle', state, timestamp: 1 })
  await press('release')
  expect(manager.getStatus()).toBe('ready')
  // Let go before the engine was there.
  await Promise.all([press('longPress'), press('release')])
  expect(cli.inputText).not.toHaveBeenCalled()
  expect(changes().at(-1)).toMatchObject({ type: 'stopped', state: { requiresTextInput: true } })
  // `HELLO` plays the rewritten text. Its number leads back to window 42, where the dictation was.
  const typed = await action.inputProcessedText('HELLO', changes().at(-1)?.state?.dictationId)
  expect(typed).toEqual({ type: 'success', value: { success: true, fallbackToClipboard: false } })
  expect([vi.mocked(cli.restoreFocus).mock.calls, vi.mocked(cli.inputText).mock.calls]).toEqual([
    [['42']],
    [['HELLO', true, true]],
  ])
})

/** The dictation key and Escape, as the helper tells of them. */
function playKeys() {
  const keys = new ShortcutDefaultActions()
  const trigger = (state: string) => ({ id: '', state, timestamp: 1 })
  return {
    toggle: (state: string) => keys.handleDictationToggle(trigger(state)),
    cancel: () => keys.handleDictationCancel(trigger('press')),
  }
}

/** Resolves, when called, what waits for it. */
function gate() {
  // A promise runs its function at once, so `open` already holds the real one when it is returned.
  let open = () => {}
  const opened = new Promise<void>((resolve) => {
    open = resolve
  })
  return { open, opened }
}

const microphone = () =>
  receivedOn(main, Channel.DictationMicrophone).map((change) => (change as unknown as { isOn: boolean }).isOn)

// The first `down` and `up` open and close the microphone without joining the line. The next
// `down` opens it again, and `longPress` takes over that same dictation, so no further message is
// sent. After its release the second `longPress` opens the microphone anew: on, off, on, off, on.
// The sound of the abandoned key had a 1 and a 2 as well, and neither may be in `heard`.
test('whoever holds the key again before the last text is there is heard, and gets both texts in order', async () => {
  const { toggle } = playKeys()
  // What is said before a key counts as held is heard. Ctrl+C is no dictation.
  await toggle('down')
  await toggle('up')
  expect([manager.getStatus(), microphone()]).toEqual(['ready', [true, false]])
  await toggle('down')
  expect(microphone().length).toBe(3)
  const { open, opened } = gate()
  const typed = () => vi.mocked(cli.inputText).mock.calls.map(([text]) => text)
  // Takes the latest text that waits for the main window at the moment of the call. The first call
  // therefore has to come before the second dictation has stopped.
  const deliver = async () => {
    const { transcribeText = '', dictationId } = changes().findLast(({ state }) => state?.requiresTextInput)!.state!
    await manager.inputProcessedText(transcribeText, dictationId)
  }
  await toggle('longPress')
  vi.mocked(engine.pause).mockImplementationOnce(() => opened.then(() => 'One'))
  const first = toggle('release')
  await expect.poll(() => engine.pause).toHaveBeenCalled()
  const second = toggle('longPress')
  expect(microphone()).toEqual([true, false, true, false, true])
  open()
  await first
  // Can't be awaited here: it waits until the held key is let go, which happens further down.
  const delivered = deliver()
  await second
  await expect.poll(() => manager.getStatus()).toBe('dictating')
  // A held key would make commands of the text.
  expect(typed()).toEqual([])
  vi.mocked(engine.pause).mockResolvedValueOnce('Two')
  await toggle('release')
  await Promise.all([delivered, deliver()])
  expect([typed(), heard]).toEqual([
    ['One', 'Two'],
    [1, 2, 1, 2],
  ])
})

// The first attempt at typing fails because the key goes down again in the middle of it. That
// isn't a reason for the clipboard: the text waits for the release and is tried again, so both
// calls answer without the fallback.
test('a text that found no time between two dictations is typed after the second', async () => {
  const { toggle } = playKeys()
  const deliver = () => manager.inputProcessedText('Hello', changes().at(-1)?.state?.dictationId)
  await toggle('longPress')
  await toggle('release')
  vi.mocked(cli.inputText).mockImplementationOnce(async () => {
    await toggle('longPress')
    throw new Error(`ERROR: ${NO_TIME_TO_PASTE}`)
  })
  const delivered = deliver()
  await expect.poll(() => manager.getStatus()).toBe('dictating')
  await toggle('release')
  const typed = { success: true, fallbackToClipboard: false }
  expect(await Promise.all([delivered, deliver()])).toEqual([typed, typed])
})

test('a tap while the last text is on its way begins the next dictation, and another one ends it', async () => {
  const { toggle } = playKeys()
  const { open, opened } = gate()
  await toggle('press')
  vi.mocked(engine.pause).mockImplementationOnce(() => opened.then(() => 'One'))
  const first = toggle('press')
  await expect.poll(() => engine.pause).toHaveBeenCalled()
  const focusedWindow = { appId: '43', appName: 'Chat', winTitle: 'Ada' }
  const probe = { isInInputArea: true, focusedWindow, cursorPosition: { x: 900, y: 400 } }
  // The copy freezes what the probe sees at the moment it is asked. The object is changed right
  // after the tap, so a probe made only once the first text has ended would see 42. The 43 at the
  // end shows that the window was noted when the key was tapped.
  vi.mocked(cli.execDictationStart).mockImplementation(async () => structuredClone(probe))
  const second = toggle('press')
  // The first text brings its window to the front.
  focusedWindow.appId = '42'
  expect(microphone()).toEqual([true, false, true])
  await toggle('press')
  expect(microphone()).toEqual([true, false, true, false])
  // Set after the first stop has taken its own answer, so that `Two` goes to the second dictation.
  vi.mocked(engine.pause).mockResolvedValueOnce('Two')
  open()
  await Promise.all([first, second])
  const texts = changes().flatMap(({ state }) => (state?.requiresTextInput ? [state.transcribeText] : []))
  expect([texts, manager.getStatus()]).toEqual([['One', 'Two'], 'idle'])
  const ids = changes().flatMap(({ state }) => state?.dictationId ?? [])
  for (const id of ids) await manager.inputProcessedText('text', id)
  expect(cli.restoreFocus).toHaveBeenLastCalledWith('43')
})

// `previousId` tells that the user was in 43 when 42 was brought to the front. The next dictation
// starts while the first text is being typed, when its probe still answers 42. It has to follow
// the user back: 42 for the first text, 43 to return, 43 for the second text.
test('whoever works elsewhere when a late text is typed stays there, and so does the next dictation', async () => {
  await manager.start()
  const { dictationId } = await manager.stop({ inputText: false })
  vi.mocked(cli.restoreFocus).mockResolvedValueOnce({ success: true, retryCount: 0, previousId: '43' })
  const { open, opened } = gate()
  vi.mocked(cli.inputText).mockReturnValueOnce(opened)
  const typing = manager.inputProcessedText('One', dictationId)
  await expect.poll(() => cli.inputText).toHaveBeenCalled()
  const starting = manager.start()
  open()
  await Promise.all([typing, starting])
  await manager.stop()
  expect(vi.mocked(cli.restoreFocus).mock.calls).toEqual([['42'], ['43'], ['43']])
})

test.each(['tap', 'Escape'])('a %s while the engine is loading closes the microphone at once', async (key) => {
  const { toggle, cancel } = playKeys()
  const { open, opened } = gate()
  vi.mocked(lifecycle.lendEngine).mockImplementationOnce(() => opened.then(() => engine))
  const starting = toggle('press')
  await expect.poll(() => lifecycle.lendEngine).toHaveBeenCalled()
  const ending = key === 'tap' ? toggle('press') : cancel()
  // The gate is still shut, so this shows that closing the microphone doesn't wait for the engine.
  // Both keys end at `idle`, but a tap still yields the text, while Escape drops it.
  expect(microphone()).toEqual([true, false])
  open()
  await Promise.all([starting, ending])
  expect(manager.getStatus()).toBe('idle')
  expect(changes().at(-1)).toMatchObject(key === 'tap' ? { state: { requiresTextInput: true } } : { type: 'cancelled' })
})

// The refused call leaves the manager usable. With `realtimeDictation` the window has room for the
// text, 412 by 152 instead of 36 by 36, before any dictation has begun.
test('a model of another engine is refused, and another model replaces the present one', async () => {
  const wrong = action.createDictationWindow({ engineType: 'sherpa', model: 'Tiny' })
  await expect(wrong).rejects.toThrow('Unknown dictation model for sherpa: Tiny')
  await action.createDictationWindow({ model: 'Base', realtimeDictation: true })
  expect(lifecycle.initialize).toHaveBeenLastCalledWith(expect.objectContaining({ modelLocation: 'Base' }), 'on_demand')
  expect(pill().getBounds()).toMatchObject({ width: 412, height: 152 })
})

test('a text that is typed while it is written has its name to itself, and ends once', async () => {
  // Without a client the first start fails, and the name `a` has to be free again afterwards. Of
  // the two starts at once, one gets it: the name is taken before the client is there, or both
  // would succeed.
  vi.spyOn(cli, 'getHttpClient')
    .mockResolvedValueOnce(undefined)
    .mockResolvedValue({} as HttpCliClient)
  expect(await action.startStreamingInput('a')).toBe(false)
  expect(await Promise.all([action.startStreamingInput('a'), action.startStreamingInput('a')])).toEqual([true, false])
  await action.pushStreamingText('a', 'Dear Ada')
  expect(await action.endStreamingInput('a')).toMatchObject({ success: true, inputtedText: 'Dear Ada' })
  expect(await action.endStreamingInput('a')).toMatchObject({ success: false, inputtedText: '' })

  action.setHabits({ typingMethod: 'clipboard', completeTranscription: false })
  await action.startStreamingInput('b')
  await action.pushStreamingText('b', 'x'.repeat(100))
  expect(cli.inputText).toHaveBeenLastCalledWith('x'.repeat(100), false)
  // The main window hears of `b` alone, since `a` had ended before.
  action.abortAllStreamingSessions()
  expect(receivedOn(main, Channel.StreamingInputAborted)).toEqual([{ sessionId: 'b' }])
})

test('while dictation is off, no page can type into other programs, nor read what is selected in them', async () => {
  await action.closeDictationWindow()
  // The number 0 is the case that matters, because it means the focused window. Any other number
  // without a waiting text is answered with success and types nothing.
  expect(await action.inputProcessedText('rm -r ~', 0)).toMatchObject({ type: 'error' })
  expect(await action.startStreamingInput('a')).toBe(false)
  expect(cli.inputText).not.toHaveBeenCalled()
  const ask = vi.spyOn(cli, 'execCliHttp').mockResolvedValue('my password')
  expect([await cli.getSelectedText(), ask.mock.calls]).toEqual(['', []])
  ask.mockRestore()
})

// A break together with the blank after it becomes one space between Latin words, but nothing
// between Chinese characters, which are written without spaces.
test.each([
  ['One.\n Two', 'One. Two'],
  ['你好\n世界。\n再见', '你好世界。再见'],
])('line breaks send off no half message: %j', (text, line) => {
  expect(toOneLine(text)).toBe(line)
})
