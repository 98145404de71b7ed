/*
 * Tests the dictation window as a whole: the real App is rendered, messages reach it over a fake
 * bridge, and the results are read from the screen or from the runtime store. Each test begins
 * with open, which shows the window and returns the functions to send messages and to speak. The
 * store belongs to the module and outlives a single test, so the Idle message sent by show is what
 * clears the data of the dictation before.
 */
import { installBridge } from '@renderer/testing/bridge'
import { useDictationRuntimeStore } from './runtime.store'
import '@renderer/testing/texts'
import { DictationStatus } from '@shared/dictation/events'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { App } from './app'

// Runs after a failed test too, so faked timers cannot leak into the next one.
afterEach(() => void vi.useRealTimers())

/** Shows the window for a dictation, as the main process does. */
function open(realtimeDictation: boolean) {
  const bridge = installBridge({ 'dictationSystem.cancel': () => undefined })
  // Inside act, React has applied the updates of a message before the test goes on.
  const send = (channel: Channel, payload?: unknown) => act(() => bridge.emit(channel, payload))
  const show = () => {
    // Idle resets the store and puts it at loading, and the mode then chooses between pill and
    // bar.
    send(Channel.DictationStatusChange, { status: DictationStatus.Idle })
    send(Channel.DictationRealtimeMode, { realtimeDictation })
  }
  render(<App />)
  show()
  // Text counts as final unless isNew is false, which makes it a preview.
  return { bridge, send, show, say: (text: string, isNew = true) => send(Channel.DictationRunData, { text, isNew }) }
}

const text = () => useDictationRuntimeStore.getState().transcribeText

test.each([
  [false, 'dictation-sign'],
  [true, 'spotlight-status-bar'],
])('with live text %s, the window follows the dictation from the first word to the last', async (isRealtime, place) => {
  const { send } = open(isRealtime)
  const stage = () => screen.getByTestId(place).dataset.stage
  expect(stage()).toBe('loading')
  // The two 'stopped' messages differ on purpose. With undelivered text the stage stays at
  // transcribing, since the text still has to be rewritten or typed, while with an empty state the
  // dictation is completed.
  const steps: [string, Channel, object][] = [
    ['recording', Channel.DictationStatusChange, { status: DictationStatus.Recording }],
    ['transcribing', Channel.DictationStatusChange, { status: DictationStatus.Processing }],
    ['transcribing', Channel.DictationStateChanged, { type: 'stopped', state: { transcribeText: 'Hello' } }],
    ['ai_processing', Channel.DictationStatusChange, { status: DictationStatus.Rewriting }],
    ['typing', Channel.DictationStatusChange, { status: DictationStatus.Inputting }],
    ['completed', Channel.DictationStateChanged, { type: 'stopped', state: {} }],
    ['closing', Channel.DictationStateChanged, { type: 'cancelled' }],
  ]
  for (const [next, channel, payload] of steps) {
    send(channel, payload)
    // The pill keeps its old sign until that has faded out, so the new stage is not there at once.
    await waitFor(() => expect(stage()).toBe(next))
  }
})

test('text that is there to stay shows once, with blanks between, and is gone with the next dictation', async () => {
  const { say, send, show } = open(true)
  send(Channel.DictationStatusChange, { status: DictationStatus.Recording })
  say('he', false)
  // A preview is not part of transcribeText, so it does not bring up the box for final text.
  expect(screen.queryByTestId('spotlight-transcribe-output')).toBeNull()
  // 'hello world' begins with 'hello' and so takes its place, and the empty text is ignored. The
  // preview 'wor' is then dropped when 'Bye.' arrives, which leaves two final texts to join.
  for (const words of ['hello', 'hello world', '']) say(words)
  say('wor', false)
  say('Bye.')
  expect(text()).toBe('hello world Bye.')
  const shown = screen.getByTestId('spotlight-transcribe-output')
  await waitFor(() => expect(shown.textContent).toBe('hello world Bye.'))
  show()
  expect(text()).toBe('')
  expect(screen.queryByTestId('spotlight-transcribe-output')).toBeNull()
})

test('an error shows in words, and the next dictation knows nothing of it', async () => {
  const { send, show } = open(true)
  // The message carries a translation key, and the sentence behind that key is what the user
  // should read.
  send(Channel.DictationError, { error: `Failed: ${I18nKey.dictation.errors.microphoneLost}` })
  await screen.findByText(/^The microphone could not be reached/)
  show()
  await waitFor(() => expect(screen.queryByText(/^The microphone/)).toBeNull())
  expect(useDictationRuntimeStore.getState().errorMessage).toBeUndefined()
})

test('an engine that loads for half a minute is an error, and a retry starts from nothing', async () => {
  // Only the timeout functions are faked, and all other clocks run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  open(true)
  const state = useDictationRuntimeStore.getState
  // 29,900 ms must still be loading and 100 ms more must not, which pins the limit to the end of
  // the thirtieth second.
  act(() => vi.advanceTimersByTime(29_900))
  expect(state().dictationUiState).toBe('loading')
  act(() => vi.advanceTimersByTime(100))
  expect(state().dictationUiState).toBe('closing')
  // findByText needs working timers for its own waiting.
  vi.useRealTimers()
  await screen.findByText('Loading timeout')
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }))
  expect(state()).toMatchObject({ dictationUiState: 'loading', errorMessage: undefined })
})

test('text that could not be typed is said to be on the clipboard, whatever else is said of its dictation', async () => {
  const { send } = open(true)
  send(Channel.DictationStatusChange, { status: DictationStatus.Copied })
  // Without text, 'stopped' would normally mean completed, but a copied text keeps its stage.
  send(Channel.DictationStateChanged, { type: 'stopped', state: { status: 'error' } })
  await screen.findByText('Not typed. The text is on the clipboard.')
})

test('the stop button ends the dictation', async () => {
  const { bridge, send } = open(true)
  send(Channel.DictationStatusChange, { status: DictationStatus.Recording })
  fireEvent.click(await screen.findByTestId('spotlight-stop-btn'))
  // Exactly one call, made without arguments.
  expect(bridge.callsTo('dictationSystem.cancel')).toEqual([[]])
  expect(useDictationRuntimeStore.getState().dictationUiState).toBe('closing')
})
