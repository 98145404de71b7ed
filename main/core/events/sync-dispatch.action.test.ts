/*
 * Checks who receives an event, using windows that exist only in memory. Each case opens some
 * windows, sends once or more through the real dispatcher, and compares the windows whose pages
 * received something with those expected. The methods' own answers are checked inside the `send`
 * callbacks, because `reachedBy` ignores what these return.
 */
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { afterEach, expect, test, vi } from 'vitest'
import { destroyAllWindows, memoryWindow, openMemoryWindow } from '../../../tests/support/memory-windows'
import { syncDispatchAction } from './sync-dispatch.action'

vi.mock('@platform', () => import('@platform/testing'))
// Open windows are shared state: one left over from an earlier case could receive the event and
// change whether a fallback happens.
afterEach(destroyAllWindows)

const { MainWindow: Main, CaptionWindow: Caption, DictationWindow: Dictation, GlobalRealtimeWindow: Global } = Windows

function reachedBy(open: Windows[], send: () => unknown): Windows[] {
  for (const id of open) openMemoryWindow(id)
  send()
  // Keeps the order of `open`, so the expected lists must follow it too.
  return open.filter((id) => memoryWindow(id).page.received.length > 0)
}

// In the fourth row, the defaults are Caption and Global but only Main and Dictation are open, so
// both get the event. In the third, one open default is enough to prevent that.
test.each([
  ['only the default window', Channel.WhisperRunProgress, [Main, Caption], [Main]],
  ['every default window', Channel.GlobalRealtimeData, [Main, Caption, Global], [Main, Global]],
  ['the one default that is open', Channel.RealtimeAppData, [Caption, Global], [Caption]],
  ['everybody when no default is open', Channel.TranslationStateChanged, [Main, Dictation], [Main, Dictation]],
  ['everybody without defaults', Channel.SpeakerDiarizationProgress, [Main, Global], [Main, Global]],
  ['nobody, and says so', Channel.WhisperRunData, [], []],
])('an event reaches %s', (_rule, channel, open, reached) => {
  const send = () => expect(syncDispatchAction.dispatch(channel as never)).toBe(reached.length > 0)
  expect(reachedBy(open, send)).toEqual(reached)
})

// The second call adds Caption to the default, Main. Neither is open, and Global still gets
// nothing.
test('named windows get no fallback', () => {
  const send = () => {
    expect(syncDispatchAction.dispatchToWindows(Channel.TranscriptionSlotAvailable, [Caption])).toBe(false)
    expect(syncDispatchAction.dispatchWithAdditional(Channel.TranscriptionSlotAvailable, [Caption])).toBe(false)
  }
  expect(reachedBy([Global], send)).toEqual([])
})

// With Caption as the only target and also the sender, the list ends up empty. That means nobody
// here, whereas `dispatchToWindows` takes an empty list for the defaults.
test.each([
  [undefined, [Main, Global]],
  [Caption, []],
])('a state that leaves out its sender, for %s', (windows, reached) => {
  const send = () =>
    syncDispatchAction.broadcastStoreState('config', {}, { windows, includeSelf: false }, memoryWindow(Caption).sender)
  expect(reachedBy([Main, Caption, Global], send)).toEqual(reached)
})
