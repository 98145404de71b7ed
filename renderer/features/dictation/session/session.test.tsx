/*
 * Drives the renderer's side of a dictation from outside: a test emits what the main process would
 * send over a bridge double, then looks at the calls that come back, at the dictation stores, and
 * at doubles of the microphone and the AI service. The hook that listens to these events is
 * rendered before each test, on fresh stores. Work goes on after an event has been emitted, so
 * results are polled for, or fake timers are moved on where a time limit matters.
 */
import { lateAnswer, refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { installMedia, media, preferMicrophone } from '@renderer/features/recording/testing/media-doubles'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import type { AiMessage } from '@shared/ai/records'
import type { DictationSound } from '@shared/dictation/system'
import { en } from '@shared/i18n/en'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useAiDictationProcessor } from '../ai/use-ai-dictation-processor'
import { useShortcutDictationTextInput } from './use-dictation-events'
import { useDictationSystem } from './use-dictation-system'

const ANNE = 4
const NO_SERVICE = en.settings.dictation.aiPromptUnused

let bridge: BridgeDouble
const sounds: DictationSound[] = []
const asked: AiMessage[][] = []

/**
 * These are functions because the stores replace their state on a change; a value kept from an
 * earlier read would be out of date.
 */
const config = () => useDictationConfigStore.getState()
const runtime = () => useDictationRuntimeStore.getState()
const typed = () => bridge.callsTo('dictationSystem.inputProcessedText').map(([text]) => text)
/**
 * Each call has the record as its one argument, so flattening the argument lists gives the records
 * themselves.
 */
const saved = () => bridge.callsTo('dictationHistory.addOne').flat()

/** Answers with these pieces, and then breaks off if there is an error. */
function serveAi(pieces: string[], error?: string): void {
  vi.spyOn(AiServiceProvider.shared, 'getProvider').mockReturnValue({
    async chatWithAbort(messages: AiMessage[], callbacks: { onMessage(text: string): void; onError(e: string): void }) {
      asked.push(messages)
      for (const piece of pieces) callbacks.onMessage(piece)
      // An error comes after the pieces, so whoever asked has already been given part of an answer
      // when it breaks off.
      if (error) callbacks.onError(error)
    },
  } as never)
}

/**
 * One press of the key brings two events with the same text, and just the second asks for it to be
 * typed. Tests that count one typed text and one record thereby also prove that the first event
 * delivers nothing.
 */
const stopByKey = (transcribeText: string, dictationId = 1) => {
  bridge.emit(Channel.DictationStateChanged, { type: 'stopped', state: { status: 'idle', transcribeText } })
  const state = { status: 'idle', transcribeText, requiresTextInput: true, dictationId }
  bridge.emit(Channel.DictationStateChanged, { type: 'stopped', state })
}

beforeEach(() => {
  sounds.length = 0
  asked.length = 0
  installMedia(['desk'])
  useDictationRuntimeStore.setState(useDictationRuntimeStore.getInitialState())
  useDictationConfigStore.setState(useDictationConfigStore.getInitialState())
  // Read after the stores have been reset, so that the spread below starts from the initial
  // settings and not from those of the previous test.
  const { general, system } = config()
  useDictationConfigStore.setState({
    general: { ...general, saveOption: 'SAVE', aiServiceId: 2, aiPromptId: ANNE },
    system: { ...system, isEnabled: true },
  })
  bridge = installBridge({
    'dictationSystem.sendSound': (sound: DictationSound) => void sounds.push(sound),
    'dictationSystem.inputProcessedText': () => ({ type: 'success', value: { success: true } }),
    'dictationSystem.showRewriting': () => {},
    'dictationPrompt.getAll': () => [{ id: ANNE, content: 'Write as Anne does.' }],
    'dictationHistory.addOne': () => ({}),
  })
  // Comes last, since the hook needs the bridge to listen on and should find the settings already
  // in place.
  renderHook(useShortcutDictationTextInput)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('a dictated text is rewritten, typed and kept once, also when the settings change meanwhile', async () => {
  serveAi(['<think>hm</think>', ' Dear ', 'Ada '])
  stopByKey('deer ada')
  // The settings change straight after the event, while the rewriting is under way. deliverText
  // describes the dictation before it first waits, so the record still carries the prompt '4'.
  runtime().actions.setAiPrompts([])
  config().actions.updateConfig({ aiPromptId: undefined })
  await expect.poll(saved).toHaveLength(1)
  expect(typed()).toEqual(['Dear Ada'])
  expect(asked[0]?.[0]?.content).toBe('Write as Anne does.\n\n---\n\nPlease process the following text:\ndeer ada')
  expect(saved()[0]).toMatchObject({
    content: 'deer ada',
    aiOutput: 'Dear Ada',
    aiPromptId: `${ANNE}`,
    model: 'Base',
    language: 'en',
  })
  // At rest the status follows from isEnabled, which beforeEach has set to true: Paused, where a
  // dictation that is switched off would be Closed.
  await expect.poll(() => [runtime().isProcessing, runtime().status]).toEqual([false, RunningStatus.Paused])
})

test.each([
  ['error.diskFull', 'later', () => vi.advanceTimersByTimeAsync(60_000)],
  ['database is locked', 'at the latest when the application quits', flushPendingSaves],
])('a dictation that "%s" keeps out comes in %s', async (trouble, _when, pass) => {
  // The fake clock must be in place before the save fails, or the timer for saving again would be
  // a real one that the test cannot move on.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  bridge.answers['dictationHistory.addOne'] = refuse(trouble)
  serveAi(['Dear Ada'])
  stopByKey('deer ada')
  await vi.waitFor(() => expect(saved()).toHaveLength(1))
  bridge.answers['dictationHistory.addOne'] = () => ({})
  await pass()
  // The second attempt repeats the first record whole, with its start and end times, because
  // saveDictation hands on the description it already had instead of making a new one.
  expect(saved()).toEqual([saved()[0], saved()[0]])
})

test('a text that its AI service answers late names its dictation, and leaves the next one alone', async () => {
  // Holding back the prompts keeps the first dictation in the middle of its rewriting while the
  // second one begins.
  const prompts = lateAnswer<object[]>()
  serveAi(['Dear Ada'])
  bridge.answers['dictationPrompt.getAll'] = () => prompts.promise
  bridge.emit(Channel.DictationHearing, { isOn: true })
  const { startTime } = runtime()
  stopByKey('deer ada')
  await expect.poll(() => bridge.callsTo('dictationSystem.showRewriting')).toEqual([[1]])
  // Start times count in milliseconds. Without this pause both dictations could start at the same
  // one, and a record with the wrong start time would go unnoticed.
  await new Promise((resolve) => setTimeout(resolve, 2))
  bridge.emit(Channel.DictationMicrophone, { dictationId: 2, isOn: true })
  bridge.emit(Channel.DictationHearing, { isOn: true })
  prompts.resolve([{ id: ANNE, content: 'Write as Anne does.' }])
  await expect.poll(saved).toMatchObject([{ startTime }])
  expect(bridge.callsTo('dictationSystem.inputProcessedText')).toEqual([['Dear Ada', 1]])
  // The first dictation ends after the second has begun, so deliverText finds that it is no longer
  // the latest and leaves status and screen to the other.
  expect(runtime()).toMatchObject({ status: RunningStatus.Running, dictationUiState: 'loading' })
  bridge.emit(Channel.DictationMicrophone, { dictationId: 2, isOn: false })
  await expect.poll(() => sounds.at(-1)).toEqual({ dictationId: 2, isLast: true })
})

test('a prompt can say where the dictated text stands in it', async () => {
  bridge.answers['dictationPrompt.getAll'] = () => [{ id: ANNE, content: 'Say "{{transcription}}" in French.' }]
  serveAi(['Chère Ada'])
  // In a replacement string, `$&` stands for the matched text. A plain replace would put the
  // placeholder back into the prompt at that point, so the dictated text has to go in literally.
  stopByKey('dear $& Ada')
  await expect.poll(typed).toEqual(['Chère Ada'])
  expect(asked[0]?.[0]?.content).toBe('Say "dear $& Ada" in French.')
})

// Each case gives the reason that the notification must carry. In the first, 'Dear' has already
// come when the error does, and the partial answer is dropped in favour of the dictated text.
test.each([
  ['breaks off', () => serveAi(['Dear'], 'Out of tokens'), 'Out of tokens'],
  ['says nothing', () => serveAi([' ']), 'Empty AI response'],
  ['only thinks', () => serveAi(['<think>\n', 'so']), 'Empty AI response'],
  ['has gone', () => vi.spyOn(AiServiceProvider.shared, 'getProvider').mockReturnValue(undefined), NO_SERVICE],
])('when the AI service %s, the dictated text is typed, and the desktop says why', async (_case, prepare, reason) => {
  bridge.answers['utils.systemNotification'] = () => {}
  prepare()
  stopByKey('deer ada')
  await expect.poll(typed).toEqual(['deer ada'])
  expect(bridge.callsTo('utils.systemNotification')).toEqual([[expect.objectContaining({ body: reason })]])
})

test.each([
  ['falls silent', () => void vi.advanceTimersByTime(30_000)],
  ['is too slow for the user', () => bridge.emit(Channel.DictationRewritingEnd)],
])('when the AI service %s, the dictated text is typed and kept', async (_case, wait) => {
  // Says one word and then never settles, so nothing but the time limit or the user's own signal
  // can bring the dictation to its end.
  const asking = vi.fn((_messages: AiMessage[], { onMessage }: { onMessage(text: string): void }) => {
    onMessage('Dear')
    return new Promise(() => {})
  })
  vi.spyOn(AiServiceProvider.shared, 'getProvider').mockReturnValue({ chatWithAbort: asking } as never)
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  stopByKey('deer ada')
  await vi.advanceTimersByTimeAsync(1)
  // Makes sure that the service has been asked and nothing typed before the wait begins; otherwise
  // the text could have been typed for some other reason.
  expect([asking.mock.calls.length, typed()]).toEqual([1, []])
  wait()
  await vi.advanceTimersByTimeAsync(1)
  expect([typed(), saved()]).toEqual([['deer ada'], [expect.objectContaining({ content: 'deer ada' })]])
})

test('a server of the user’s own may load its model for a minute before it says a word', async () => {
  const chatWithAbort = async (_messages: AiMessage[], { onMessage }: { onMessage(text: string): void }) => {
    await new Promise((resolve) => setTimeout(resolve, 60_000))
    onMessage('Dear Ada')
  }
  // With mayLoadFirst the first word may take 60 seconds, twice the silence of 30 after which the
  // test above sees a service given up.
  vi.spyOn(AiServiceProvider.shared, 'getProvider').mockReturnValue({ mayLoadFirst: true, chatWithAbort } as never)
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  stopByKey('deer ada')
  await vi.advanceTimersByTimeAsync(60_100)
  expect(typed()).toEqual(['Dear Ada'])
})

test('text that the main process has typed itself is only kept, and silence is not', async () => {
  const stopped = (state: object) =>
    bridge.emit(Channel.DictationStateChanged, { type: 'stopped', state: { status: 'idle', ...state } })
  // The blank text asks to be typed and the second says that it has been delivered. One record and
  // no typing show that the blank one is dropped and the other merely saved.
  stopped({ transcribeText: ' ', requiresTextInput: true })
  stopped({ transcribeText: 'Done', isDelivered: true })
  await expect.poll(saved).toHaveLength(1)
  expect(typed()).toEqual([])
})

test('the microphone sends all that was said before the end, however late it comes, and then says so', async () => {
  bridge.emit(Channel.DictationMicrophone, { dictationId: 7, isOn: true })
  await expect.poll(() => media.processors).toHaveLength(1)
  const [microphone] = media.processors
  const now = performance.now()
  microphone!.hear(0, now - 100)
  await expect.poll(() => sounds).toHaveLength(1)
  bridge.emit(Channel.DictationMicrophone, { dictationId: 7, isOn: false })
  // These blocks arrive after the microphone was told to stop, but are stamped 50 ms before `now`,
  // so they were spoken in time and must still be sent. Waiting for each one keeps them in order.
  for (const level of [0.5, 0.5, 0]) {
    const { length } = sounds
    microphone!.hear(level, now - 50)
    await expect.poll(() => sounds).toHaveLength(length + 1)
  }
  // A block from after the end is what shows that nothing earlier is still to come. It is sent
  // too, as the fifth sound, and the closing message without pcm or volume follows as the sixth.
  microphone!.hear(0, now + 1000)
  await expect.poll(() => sounds.at(-1)).toEqual({ dictationId: 7, isLast: true })
  const [silent, loud] = [
    [3200, 0],
    [3200, 100],
  ]
  expect(sounds.map(({ pcm, volume }) => [pcm?.length, volume])).toEqual([
    ...[silent, loud, loud, silent, silent],
    [undefined, undefined],
  ])
  expect(media.opened[0]?.readyState).toBe('ended')
})

test('a dictation stays with the chosen microphone when the system prefers another one', async () => {
  preferMicrophone('desk')
  bridge.emit(Channel.DictationMicrophone, { dictationId: 1, isOn: true })
  await expect.poll(() => media.processors).toHaveLength(1)
  // A change of the preferred microphone makes the renderer open its track again. It must ask for
  // 'desk' by choice, as following the system would now give it the headset.
  preferMicrophone('headset')
  await expect.poll(() => media.processors).toHaveLength(2)
  expect(media.opened.map(({ label, readyState }) => [label, readyState])).toEqual([
    ['desk', 'ended'],
    ['desk', 'live'],
  ])
  bridge.emit(Channel.DictationMicrophone, { dictationId: 1, isOn: false })
})

test('a microphone that is refused or pulled out ends the dictation as an error', async () => {
  bridge.emit(Channel.DictationMicrophone, { dictationId: 1, isOn: true })
  await expect.poll(() => media.opened).toHaveLength(1)
  media.opened[0]!.end()
  await expect.poll(() => sounds).toEqual([{ dictationId: 1, error: 'dictation.errors.microphoneLost' }])
  // Replaces the opening itself, so this dictation fails before there is a track, whereas the one
  // above loses a track that was already live.
  media.open = async () => {
    throw new Error('Permission denied')
  }
  bridge.emit(Channel.DictationMicrophone, { dictationId: 2, isOn: true })
  await expect.poll(() => sounds.at(-1)).toMatchObject({ dictationId: 2, error: expect.any(String) })

  const state = { status: 'error', error: 'dictation.errors.microphoneLost' }
  bridge.emit(Channel.DictationStateChanged, { type: 'error', state })
  // This notice has no status, so followState returns early and the lost microphone stays as the
  // message.
  bridge.emit(Channel.DictationStateChanged, { type: 'start-failed', state: { error: 'Not in a text field' } })
  expect(runtime()).toMatchObject({ status: RunningStatus.Error, errorMessage: 'dictation.errors.microphoneLost' })
})

test('the key tells what kept dictation from being switched on, and the settings go on saying it', async () => {
  bridge.answers['utils.systemNotification'] = () => {}
  // Both presses send the same state, so the difference lies in the store alone. During the first
  // the engine is still starting, and nothing is said; by the second it is not, and an error is
  // known, which becomes the one notification.
  const press = () => {
    const state = { status: 'error', error: 'System not initialized' }
    bridge.emit(Channel.DictationStateChanged, { type: 'start-failed', state })
  }
  const { typingRefused } = I18nKey.dictation.errors
  runtime().actions.setEngineStarting(true)
  press()
  runtime().actions.setEngineStarting(false)
  runtime().actions.setError(typingRefused)
  press()
  const body = expect.stringMatching(/^Quillmere may not type yet/)
  await expect.poll(() => bridge.callsTo('utils.systemNotification')).toEqual([[{ title: 'Dictation', body }]])
  expect(runtime().errorMessage).toBe(typingRefused)
})

test('an answer is typed in order while it is written, without the thoughts before it', async () => {
  const pushed: string[] = []
  Object.assign(bridge.answers, {
    'dictationSystem.startStreamingInput': () => true,
    'dictationSystem.pushStreamingText': (_id: string, text: string) => void pushed.push(text),
    'dictationSystem.endStreamingInput': () => ({ success: true, inputtedText: pushed.join('') }),
    'dictationSystem.abortStreamingInput': () => {},
  })
  const { processTextStreaming } = renderHook(useAiDictationProcessor).result.current
  const answer = () => act(() => processTextStreaming('deer ada', 2, ANNE))
  // The opening tag is split over two pieces, so it can't be recognised from either alone. The
  // space after 'Dear' is held back until more text follows, which is why ' Ada' is pushed with it
  // and an answer that ends in a space loses it.
  serveAi(['<thi', 'nk>hm</think>', 'Dear ', 'Ada', ', hello.'])
  expect(await answer()).toEqual({ text: 'Dear Ada, hello.', usedAi: true, fallbackToOriginal: false })
  expect(pushed).toEqual(['Dear', ' Ada', ', hello.'])

  serveAi(['Dear '], 'Out of tokens')
  expect(await answer()).toEqual({ text: 'Dear', usedAi: true, fallbackToOriginal: true, error: 'Out of tokens' })
  expect(bridge.callsTo('dictationSystem.abortStreamingInput')).toHaveLength(1)

  // When the main process declines to take the text piece by piece, the whole answer must still be
  // returned.
  bridge.answers['dictationSystem.startStreamingInput'] = () => false
  serveAi(['Dear Ada'])
  expect((await answer()).text).toBe('Dear Ada')
})

test('a screen that ends a dictation itself gets the text that was typed', async () => {
  const stopped = { success: true, text: 'deer ada', fallbackToClipboard: false }
  bridge.answers['dictationSystem.stop'] = () => stopped
  const { stop } = renderHook(useDictationSystem).result.current
  serveAi(['Dear Ada'])
  expect(await act(stop)).toMatchObject({ success: true, text: 'Dear Ada', usedAi: true })
  expect(typed()).toEqual(['Dear Ada'])
  config().actions.updateConfig({ aiServiceId: undefined })
  expect(await act(stop)).toEqual(stopped)
  // With an AI service the main process is told not to type, since the rewritten text will follow.
  // Without one it types by itself, and its answer is passed on unchanged.
  expect(bridge.callsTo('dictationSystem.stop')).toEqual([[{ inputText: false }], [{ inputText: true }]])
})
