/*
 * Runs a typing session and its rate estimate on a faked clock, with typing, copying and notifying
 * replaced by spies. What the spied typing call receives lands in `typed`, so a test can compare
 * what reached the program with what the session reports. Sessions are fed through addText() and
 * finished through end(), and the clock is moved by hand in between to let batch timers fire or
 * prove that they do not.
 */
import { CliAction } from '@main/dictation/cli/cli.action'
import { clipboard, notification } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { RateController } from './rate-controller'
import { StreamingTextInputManager } from './streaming-text-input-manager'

const LONG = 'x'.repeat(100)
const typed: string[] = []
const inputText = vi.spyOn(CliAction.shared, 'inputText')
const copy = vi.spyOn(clipboard, 'writeText')
const notify = vi.spyOn(notification, 'show')

beforeEach(() => {
  vi.useFakeTimers()
  typed.length = 0
  // Set anew before each test, because some tests put in a slow or failing version and clearing
  // the calls does not undo that.
  inputText.mockImplementation(async (text) => void typed.push(text))
  copy.mockResolvedValue()
  notify.mockResolvedValue(true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
})

/** Lets the time of the last wait pass. */
async function end(session: StreamingTextInputManager) {
  // Started but not awaited, so that its final delay, 50 by default, is under way when the clock
  // moves.
  const result = session.end()
  await vi.advanceTimersByTimeAsync(50)
  return await result
}

test('pieces gather until they are worth typing, and the end types the rest', async () => {
  const session = new StreamingTextInputManager('one')
  await session.addText('nineteen characters')
  await vi.advanceTimersByTimeAsync(1000)
  expect(typed).toEqual([])
  // Two pieces a second apart make for a slow text, which gathers longer.
  await session.addText('.')
  // Two arrivals in one second give a rate of 2, so 20 characters wait 20 / (2 * 0.9) = 11.1
  // seconds: not over after 10, but after 12.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(typed).toEqual([])
  await vi.advanceTimersByTimeAsync(2000)
  // 100 characters fill the buffer, which is typed without a timer.
  await session.addText(LONG)
  await session.addText('rest')
  const inputtedText = `nineteen characters.${LONG}rest`
  expect(await end(session)).toEqual({ success: true, inputtedText, fallbackToClipboard: false })
  expect(typed).toEqual(['nineteen characters.', LONG, 'rest'])
})

test('a slow program gets one batch at a time, in order', async () => {
  let running = 0
  inputText.mockImplementation(async (text) => {
    running += 1
    // A failed check rejects the typing call, which the session takes for a failure, so the text
    // would be missing from the result below.
    expect(running).toBe(1)
    // The first takes longest.
    await new Promise((resolve) => setTimeout(resolve, typed.length === 0 ? 900 : 100))
    typed.push(text)
    running -= 1
  })
  const session = new StreamingTextInputManager('one')
  const pieces = ['a', 'b', 'c'].map((letter) => letter.repeat(100))
  const added = pieces.map((piece) => session.addText(piece))
  const result = session.end()
  // The clock has to move before anything is awaited, as the typing above waits on a faked
  // timeout.
  await vi.advanceTimersByTimeAsync(5000)
  await Promise.all(added)
  expect((await result).inputtedText).toBe(pieces.join(''))
  expect(typed.join('')).toBe(pieces.join(''))
})

test('after a failure the whole text is on the clipboard, and the user hears of it once', async () => {
  const onError = vi.fn()
  const session = new StreamingTextInputManager('one', { typingMethod: 'clipboard' })
  session.setCallbacks({ onError })
  await session.addText(LONG)
  inputText.mockRejectedValue(new Error('The window has been closed'))
  await session.addText(`${LONG}2`)
  expect(copy).toHaveBeenLastCalledWith(`${LONG}${LONG}2`)
  // Once failed, the session only collects. This piece reaches the clipboard when end() copies
  // again.
  await session.addText(`${LONG}3`)
  expect(await end(session)).toEqual({
    success: false,
    inputtedText: LONG,
    failedText: `${LONG}2${LONG}3`,
    fallbackToClipboard: true,
  })
  expect(copy).toHaveBeenLastCalledWith(`${LONG}${LONG}2${LONG}3`)
  expect(inputText.mock.calls).toEqual([
    [LONG, false],
    [`${LONG}2`, false],
  ])
  expect(onError.mock.calls).toEqual([[I18nKey.backend.errors.textNotTyped]])
  expect(notify).toHaveBeenCalledOnce()

  copy.mockRejectedValue(new Error('No window is open'))
  expect(await end(session)).toMatchObject({ success: false, fallbackToClipboard: false })
})

test('an abort drops what waits, and tells so once', async () => {
  const onAbort = vi.fn()
  const session = new StreamingTextInputManager('one')
  session.setCallbacks({ onAbort })
  await session.addText(LONG)
  // Its 31 characters exceed the minimum of 20, so a timer is pending when the abort comes.
  await session.addText('this is never typed, nor copied')
  session.abort()
  session.abort()
  await session.addText(LONG)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await end(session)).toEqual({ success: false, inputtedText: LONG, fallbackToClipboard: false })
  expect(typed).toEqual([LONG])
  expect([onAbort.mock.calls.length, copy.mock.calls.length]).toEqual([1, 0])
})

test('the faster a text arrives, the shorter it gathers', () => {
  const controller = new RateController()
  // Without arrivals the rate is infinite, which makes the delay 0.
  expect(controller.getSuggestedDelay(50)).toBe(0)
  // Ten arrivals over 900 ms. Those in between are too close to count.
  for (let piece = 0; piece < 10; piece++) {
    if (piece > 0) vi.advanceTimersByTime(99)
    controller.recordAiOutput()
    vi.advanceTimersByTime(1)
    controller.recordAiOutput()
  }
  // Ten arrivals in 0.9 seconds are 11.1 a second. Nine tenths of that is 10, so 50 characters may
  // wait 5 seconds.
  expect(controller.getAiOutputRate()).toBeCloseTo(11.1, 1)
  expect(controller.getSuggestedDelay(50)).toBeCloseTo(5000)
})
