/*
 * Drives the caption store through its actions and checks the lines, the preview and the saved
 * settings that result. All tests share one store, and only its session data is reset between
 * them, so a test that changes the settings has to put them back itself.
 */
import { createEmptyRealtimeSessionContentSnapshot } from '@shared/live/session-content'
import { beforeEach, expect, test } from 'vitest'
import { useCaptionStore } from './caption.store'
import { normalizeCaptionConfig } from './caption-config'

const { actions } = useCaptionStore.getState()
const segment = (id: string) => ({ id, text: `Text ${id}`, start: 0, stop: 100 })
/**
 * The given content is spread last and so overrides the defaults, the segments included.
 */
const snapshot = (ids: string[], content = {}) => ({
  ...createEmptyRealtimeSessionContentSnapshot('app'),
  sessionId: 's',
  translationEnabled: true,
  segments: ids.map(segment),
  ...content,
})
/** Of each line its text, its translation and whether one is awaited. */
const lines = () =>
  useCaptionStore
    .getState()
    .finalLines.map(({ text, secondaryText, isTranslationPending }) =>
      [text, secondaryText, isTranslationPending && '…'].filter(Boolean).join(' / '),
    )

beforeEach(() => actions.clearAuthorityState())

test('whatever was saved becomes a usable configuration', () => {
  // Each value is unusable in its own way: 80 is above the limit of 56, null and 'abc' are no
  // numbers, and the text 'false' is no boolean, so it does not switch anything off. 'Karaoke'
  // fails on its capital letter.
  const saved = { fontSize: 80, fontWeight: null, lineHeight: 'abc', windowOpacity: 0, alwaysOnTop: 'false' }
  expect(normalizeCaptionConfig({ ...saved, visualStyle: 'Karaoke' })).toEqual({
    fontSize: 56,
    fontWeight: 500,
    lineHeight: 1.2,
    maxLines: 3,
    backgroundOpacity: 0.2,
    windowOpacity: 0.5,
    alwaysOnTop: true,
    visualStyle: 'focus',
  })
})

test('only the settings are saved, and a damaged one comes back whole', async () => {
  actions.updateConfig({ visualStyle: 'karaoke' })
  // The preview stands for the session's words, which must not reach the storage; toEqual would
  // fail on any further key there.
  actions.setPreviewLine('secret')
  const saved = JSON.parse(localStorage.getItem('caption-window-storage')!)
  expect(saved.state).toEqual({ config: expect.objectContaining({ visualStyle: 'karaoke' }) })
  // Only one field is damaged, so the visual style next to it has to survive the loading.
  saved.state.config.fontSize = null
  localStorage.setItem('caption-window-storage', JSON.stringify(saved))
  await useCaptionStore.persist.rehydrate()
  expect(useCaptionStore.getState().config).toMatchObject({ fontSize: 20, visualStyle: 'karaoke' })
  // The reset before each test leaves the settings alone, so they are put back here.
  actions.resetConfig()
})

test('a snapshot gives the newest 200 lines, with its own translations only', () => {
  // A session that is stopping still shows as running, and an empty translation counts as none.
  actions.setAuthoritySnapshot('app', snapshot(['a', 'b'], { status: 'stopping', translationMap: { a: 'A!', b: '' } }))
  expect(useCaptionStore.getState()).toMatchObject({ sessionStatus: 'running', activeSessionScope: 'app' })
  expect(lines()).toEqual(['Text a / A!', 'Text b'])
  // What was said before the translation was switched on has none, and gets none.
  actions.setAuthoritySnapshot('app', snapshot(['a', 'b', 'c'], { pendingTranslationIds: ['c'] }))
  // The earlier "A!" is gone because a snapshot replaces the lines and does not merge with them.
  expect(lines()).toEqual(['Text a', 'Text b', 'Text c / …'])
  actions.setAuthoritySnapshot('app', snapshot(['a'], { translationEnabled: false, translationMap: { a: 'A!' } }))
  expect(lines()).toEqual(['Text a'])
  const many = Array.from({ length: 250 }, (_, index) => String(index))
  actions.setAuthoritySnapshot('app', snapshot(many))
  // Of 250 lines the oldest 50, numbered 0 to 49, are dropped.
  expect([lines().length, lines()[0]]).toEqual([200, 'Text 50'])
})

test('translations find their line by id or by text, and go when they are switched off', () => {
  actions.setTranslationEnabled(true)
  actions.applyAuthoritySegments('app', ['a', 'b', 'c'].map(segment), { a: 'A!' })
  // An empty batch changes nothing, not even the scope.
  actions.applyAuthoritySegments('microphone', [])
  expect(useCaptionStore.getState().activeSessionScope).toBe('app')
  // A line that has its translation keeps it, so "again" has no effect, and the empty one leaves b
  // waiting.
  actions.applyAuthorityTranslations({ a: 'again', b: '' })
  actions.applyTranslation([
    { text: ' Text c ', translation: 'C!' },
    { id: 'nobody', text: 'Text b', translation: 'B!' },
  ])
  // The text of c is compared without its outer spaces. The item for b names an unknown id, so its
  // matching text is not tried.
  expect(lines()).toEqual(['Text a / A!', 'Text b / …', 'Text c / C!'])
  actions.clearTranslations()
  expect(lines()).toEqual(['Text a / …', 'Text b / …', 'Text c / …'])
  actions.setTranslationEnabled(false)
  actions.setTranslationEnabled(true)
  // Switching off also takes away the waiting marks, and switching on does not bring them back for
  // lines that already exist.
  expect(lines()).toEqual(['Text a', 'Text b', 'Text c'])
})

test('payloads become a preview or a line, and no line twice', () => {
  const shown = () => [useCaptionStore.getState().previewLine, ...lines()]
  const apply = (text: string, isNew: boolean) => actions.applyRealtimePayload({ text, isNew }, 'whisper')
  apply(' hel ', false)
  // A finished payload without text leaves the preview standing; an unfinished one, as at the end
  // of this test, clears it.
  apply(' ', true)
  expect(shown()).toEqual(['hel'])
  apply('hello', true)
  // A late preview of the line just finished must not show the same words a second time.
  apply('hello ', false)
  apply('hello', true)
  expect(shown()).toEqual(['', 'hello'])
  apply('more', false)
  apply('', false)
  expect(shown()).toEqual(['', 'hello'])
})
