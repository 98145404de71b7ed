/*
 * Covers the translation of a note in two parts: first the pure rules for the button and its
 * notice, as a table, then the drawn component with a bridge double in place of the main process.
 * Before each test the store, the keys and the bridge are set anew and the component is rendered
 * once. The tests then work through the button, the store's actions or job events, and read the
 * outcome from the screen, the store and the recorded bridge calls.
 */
import '@renderer/testing/texts'
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun } from '@renderer/testing/records'
import * as notification from '@renderer/utils/notification'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { ManualTranslationJobSnapshot } from '@shared/translation/jobs'
import { TranslateService } from '@shared/translation/services'
import { IpcMainSendType } from '@shared/types/ipc'
import type { TranslationMeta } from '@shared/types/records'
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useServiceOptions } from '../service/use-service-options'
import { useManualTranslationJobEvents } from '../use-manual-translation-job-events'
import { resolveManualTranslationAction, resolveManualTranslationNotice } from './action-rules'
import { Translation } from './translation'

// Vitest lifts these calls above the imports, so the component already gets the mocks. No message
// or dialog appears, and a dialog's answer has to be set by the test.
vi.mock('@renderer/utils/notification')
vi.mock('@renderer/components/dialog/alert-dialog-provider')

const choice = { service: 'Google', sourceLang: 'auto', targetLang: 'de', modelKey: null }
const { actions, translate } = I18nKey.translation

// The columns are the stored lines, what differs in their meta, the expected action and the
// expected notice. The two rows with a corrected line differ only in writtenLines: with it the
// line may be renewed and the action is to resume, without it the line is left alone and the user
// gets the stale notice.
test.each<[string, (string | null)[] | null, Partial<TranslationMeta> | null, string, object | null]>([
  ['nothing stored', [' ', null], { status: 'failed' }, translate, null],
  [
    'some lines',
    ['Eins', null, 'Drei'],
    { status: 'partial' },
    actions.resumeRemaining,
    { kind: 'resume', progress: 67 },
  ],
  ['all lines but of a silent segment', ['Eins', 'Zwei', 'Drei', null], {}, actions.retranslate, null],
  ['a changed transcript', ['Eins'], { status: 'stale' }, actions.restartAll, { kind: 'stale', progress: 33 }],
  [
    'one corrected row',
    ['Eins', 'Zwei', 'Drei'],
    { status: 'stale', staleLines: [1], writtenLines: [0] },
    actions.resumeRemaining,
    { kind: 'resume', progress: 67 },
  ],
  [
    'a corrected row whose line may be the user’s',
    ['Eins', 'Zwei', 'Drei'],
    { status: 'stale', staleLines: [1] },
    actions.retranslate,
    { kind: 'stale', progress: 67 },
  ],
  ['another language', ['Eins'], { targetLang: 'fr' }, actions.restartAll, null],
  ['lines that nobody recorded', ['Eins'], null, actions.restartAll, null],
])('%s', (_case, translation, fields, action, notice) => {
  // The meta matches the choice and is completed unless a row says otherwise. Null fields stand
  // for lines without any meta.
  const translationMeta = fields && ({ ...choice, status: 'completed', ...fields } as TranslationMeta)
  // The fourth text is empty, so progress counts out of three: one line gives 33 and two give 67.
  const stored = { original: ['One', 'Two', 'Three', ''], translation, translationMeta }
  expect(resolveManualTranslationAction(stored, choice)).toBe(action)
  expect(resolveManualTranslationNotice(stored, choice)).toEqual(notice)
})

let bridge: BridgeDouble
/**
 * Plays the key store of the main process. The bridge answers read from it and write to it, so a
 * key stored in a test is found by later calls.
 */
const keys = new Map<string, string>()
const { setState, getState } = useTranslationStore
/**
 * Taken when the module loads, before a test has changed anything.
 */
const fresh = getState()

/**
 * The ids match the rendered note and its transcript, so a job without overrides belongs to the
 * component on screen.
 */
const job = (fields: Partial<ManualTranslationJobSnapshot> = {}): ManualTranslationJobSnapshot => ({
  id: 'job',
  scope: 'note',
  status: 'running',
  progress: 37,
  totalSegments: 1,
  completedSegments: 0,
  mode: 'restart',
  mediaId: 1,
  runHistoryId: 1,
  ...fields,
})

beforeEach(() => {
  keys.clear()
  bridge = installBridge({
    'translator.getServiceKeyFingerprint': (service: string) => keys.get(service) ?? '',
    'translator.storeServiceKey': (service: string, key: string) => void keys.set(service, key),
    'translator.readServiceKey': (service: string) => keys.get(service) ?? '',
    'translator.deepl': () => ['Hallo'],
    'translation.getManualJobSnapshot': () => null,
    'translation.startManualNoteJob': () => job(),
    'translation.cancelManualJob': () => job({ status: 'canceled' }),
    'runHistory.getOne': () => useMediaStore.getState().media?.currentRunHistory,
  })
  // The second argument replaces the state instead of merging it, which also removes jobs that an
  // earlier test left behind.
  setState(fresh, true)
  const currentRunHistory = aRun(1, { transcripts: [{ text: 'Hello', start: 0, stop: 1 }] })
  // The run must be the current one of the media, since the bridge answers runHistory.getOne with
  // it.
  useMediaStore.setState({ media: aMedia(1, { currentRunHistory, currentRunHistoryId: 1 }) })
  render(<Translation original={['Hello']} mediaId={1} runHistoryId={1} />)
})

const trigger = () => screen.getByTestId('note-translation')
/**
 * Finds the button by its accessible name and throws if there is none, so a press also checks the
 * label.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
/**
 * Goes to the store directly instead of through the service list, and act lets the component
 * follow before the next step.
 */
const choose = (service: TranslateService) => act(() => getState().actions.setTranslateService(service))

test('a note is translated and stopped, and a failure is told where it is looked for', async () => {
  fireEvent.click(trigger())
  press('Translate')
  // The 37 comes from the progress of the job that the bridge returned.
  await screen.findByRole('button', { name: 'Stop 37%' })
  expect(bridge.callsTo('translation.startManualNoteJob')[0]?.[0]).toMatchObject({
    sourceTexts: ['Hello'],
    service: 'Google',
    timeoutMs: 30_000,
  })
  press('Stop 37%')
  await screen.findByRole('button', { name: 'Translate' })

  const { applyManualJobUpdate } = getState().actions
  // The failure is put into the store by hand, as no listener for job events is mounted in this
  // test.
  act(() =>
    applyManualJobUpdate(job({ id: 'next', status: 'failed', errorMessage: I18nKey.translation.errors.timeout })),
  )
  expect((await screen.findByRole('alert')).textContent).toMatch(/took too long/)
  // The panel is open, so the failure counts as read and its job is gone, while the message itself
  // stays until another service is chosen.
  expect(getState().activeJobs.next).toBeUndefined()
  choose(TranslateService.Bing)
  expect(screen.queryByRole('alert')).toBeNull()
})

test('lines that are hidden while more come in stay hidden', async () => {
  // Mounts the listener, without which the event emitted below would reach nobody.
  renderHook(useManualTranslationJobEvents)
  const { toggleTranslationDisplay } = getState().actions
  toggleTranslationDisplay(false)
  fireEvent.click(trigger())
  press('Translate')
  // Starting shows the translation again. The test must wait for that before hiding it, or the
  // late change would undo the second hiding.
  await waitFor(() => expect(getState().translationDisplay).toBe(true))
  toggleTranslationDisplay(false)
  const readBefore = bridge.callsTo('runHistory.getOne').length
  await act(async () => bridge.emit(IpcMainSendType.TranslationManualJobUpdated, { job: job(), didPersist: true }))
  // One more read proves that the event was handled. Without this check the next line would also
  // pass if nothing had happened at all.
  expect(bridge.callsTo('runHistory.getOne')).toHaveLength(readBefore + 1)
  expect(getState().translationDisplay).toBe(false)
})

test('of two transcripts of the note that are translated at once, only the one on screen is stopped here', () => {
  const { applyManualJobUpdate } = getState().actions
  // The same note but its second transcript, while the component shows the first.
  const other = job({ id: 'other', runHistoryId: 2 })
  act(() => applyManualJobUpdate(other))
  fireEvent.click(trigger())
  // The other job is running, and yet the button offers a start.
  screen.getByRole('button', { name: 'Translate' })
  act(() => [job({ id: 'own' }), other].forEach(applyManualJobUpdate))
  screen.getByRole('button', { name: 'Stop 37%' })
})

test.each([
  ['a note', false],
  ['live sessions', true],
])('a service that takes the place of a local model for %s: what is said goes there: %s', (_case, isLive) => {
  // Live translation has to be on beforehand, or its ending could not be seen.
  useRealtimeMicrophoneStore.setState({ isEnableTranslation: true })
  choose(TranslateService.OpusMT)
  // The function is already a mock, so calls from earlier tests are cleared to make the count
  // below exact.
  const tell = vi.spyOn(notification, 'sendInfo').mockClear()
  const { result } = renderHook(() => useServiceOptions(isLive))
  act(() => result.current.choose(TranslateService.Google))
  // Chosen for a note, the new service ends live translation and the user is told. Chosen in the
  // live session itself, it leaves live translation on and says nothing.
  expect(useRealtimeMicrophoneStore.getState().isEnableTranslation).toBe(isLive)
  expect(tell.mock.calls).toEqual(isLive ? [] : [[I18nKey.translation.messages.liveEnded]])
})

test('a translation that has ended a moment ago is replaced only after a yes', async () => {
  // The stored record has a line that the page's copy lacks, as when a job has finished but the
  // page has not caught up. The question can therefore come only from a fresh read.
  bridge.answers['runHistory.getOne'] = () => ({
    ...useMediaStore.getState().media?.currentRunHistory,
    translation: ['Hallo'],
  })
  vi.mocked(showConfirm).mockResolvedValue(false)
  fireEvent.click(trigger())
  press('Translate')
  await waitFor(() => expect(showConfirm).toHaveBeenCalledOnce())
  // Checked after the dialog was asked and refused, so an empty list means that the no was
  // respected.
  expect(bridge.callsTo('translation.startManualNoteJob')).toEqual([])
})

test('a key is typed, tested with the stored one, and never kept by the page', async () => {
  fireEvent.click(trigger())
  choose(TranslateService.DeepL)
  const field = await screen.findByLabelText('API key')
  // The service needs a key and none is stored, so a start must not be possible yet.
  expect((screen.getByRole('button', { name: 'Translate' }) as HTMLButtonElement).disabled).toBe(true)
  fireEvent.change(field, { target: { value: 'secret' } })
  // Leaving the field is what hands the key over; a change alone is still typing.
  fireEvent.blur(field)
  expect((screen.getByRole('button', { name: 'Translate' }) as HTMLButtonElement).disabled).toBe(false)
  press('Test')
  await screen.findByText('The key works')
  // Exactly one call: the blur and the test together must not store the key twice.
  expect(bridge.callsTo('translator.storeServiceKey')).toEqual([['DeepL', 'secret']])
  // The test request, the browser's storage and the jobs in the store are searched as one text, so
  // the key would be found at any depth.
  expect(JSON.stringify([bridge.callsTo('translator.deepl'), localStorage, getState().activeJobs])).not.toContain(
    'secret',
  )
  // Once it is stored, the key also leaves the field.
  expect((field as HTMLInputElement).value).toBe('')

  press('Translate')
  await waitFor(() => expect(bridge.callsTo('translation.startManualNoteJob')).toHaveLength(1))
  // The job request must do without the key as well.
  expect(JSON.stringify(bridge.callsTo('translation.startManualNoteJob'))).not.toContain('secret')
})

test('a key whose field goes while it is typed is stored, and a failure of that is told', async () => {
  bridge.answers['translator.storeServiceKey'] = () => Promise.reject(new Error('disk full'))
  fireEvent.click(trigger())
  choose(TranslateService.DeepL)
  fireEvent.change(await screen.findByLabelText('API key'), { target: { value: 'secret' } })
  // Unmounts the component while the field still has focus, so no blur comes to store the key.
  cleanup()
  // The field is gone by now, so the failure has to be told by a notification.
  await waitFor(() => expect(sendError).toHaveBeenCalledWith('disk full'))
  expect(bridge.callsTo('translator.storeServiceKey')).toEqual([['DeepL', 'secret']])
})

test('a stored key is removed where it can be seen, and not by a slip of the finger', async () => {
  keys.set('DeepL', 'stored')
  fireEvent.click(trigger())
  choose(TranslateService.DeepL)
  const field = await screen.findByLabelText('API key')
  const type = (value: string) => fireEvent.change(field, { target: { value } })
  // Something typed and deleted again while the stored key is not shown. The empty field then says
  // nothing about that key, and leaving it must not remove it.
  type('x')
  type('')
  fireEvent.blur(field)
  press('Show')
  // Waits for the key to be read. Emptying the field earlier would repeat the case above instead
  // of testing removal.
  await waitFor(() => expect((field as HTMLInputElement).value).toBe('stored'))
  expect(bridge.callsTo('translator.storeServiceKey')).toEqual([])
  type('')
  fireEvent.blur(field)
  // Now the user saw what was deleted, and an empty text is stored, which is how a key is removed.
  await waitFor(() => expect(bridge.callsTo('translator.storeServiceKey')).toEqual([['DeepL', '']]))
})

test('a service that was chosen without its key is left again', async () => {
  fireEvent.click(trigger())
  choose(TranslateService.DeepL)
  // The second click closes the panel, and closing is the moment at which the service is put back.
  fireEvent.click(trigger())
  // Google was the service when the panel opened.
  await waitFor(() => expect(getState().translateService).toBe('Google'))
})
