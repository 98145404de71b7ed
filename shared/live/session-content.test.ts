/*
 * Checks the pure functions that keep a reader's copy of a live session up to date. The first test
 * sends a chain of deltas through the reducer, each applied to the result of the one before, so
 * their order matters. The second checks, for pairs of held and offered content, when a snapshot
 * or a reset may replace what is held.
 */
import { expect, test } from 'vitest'
import {
  applyRealtimeSessionContentDelta,
  createEmptyRealtimeSessionContentSnapshot,
  type RealtimeSessionContentDelta,
  shouldAcceptRealtimeSessionReset,
  shouldHydrateRealtimeSessionContentSnapshot,
} from './session-content'

const segment = (id: string) => ({ id, text: `Text ${id}`, start: 0, stop: 123.4 })

test('each change leads to the next content, and a new session keeps nothing of the old one', () => {
  const empty = createEmptyRealtimeSessionContentSnapshot('app')
  const first = { ...empty, sessionId: 's', version: 1, status: 'running' as const }
  let version = 1
  let content = empty
  const apply = (change: object) => {
    const delta = { scope: 'app', sessionId: 's', version: version++, ...change } as RealtimeSessionContentDelta
    // A deep copy taken beforehand shows whether the reducer changed its input, nested lists and
    // maps included.
    const before = structuredClone(content)
    const next = applyRealtimeSessionContentDelta(content, delta)
    expect(content).toEqual(before)
    content = next
  }
  apply({ type: 'reset', snapshot: first })
  apply({ type: 'preview', previewText: 'hel' })
  apply({ type: 'commit', segment: segment('1'), translationPending: true })
  apply({ type: 'commit', segment: segment('2'), translationPending: true })
  // An empty translation marks a failure but still counts as an answer, so "1" stops pending while
  // "2" stays.
  apply({ type: 'translations', translationMap: { 1: '', other: 'Anderes' } })
  expect(content).toMatchObject({
    version: 5,
    previewText: '',
    segments: [segment('1'), segment('2')],
    translationMap: { 1: '', other: 'Anderes' },
    pendingTranslationIds: ['2'],
  })
  // Turning translation off drops the pending "2", as no answer is expected any more.
  apply({ type: 'policy', translationEnabled: false, activeTranslationConfigKey: null })
  apply({ type: 'error', status: 'error', lastError: 'gone' })
  expect(content).toMatchObject({ status: 'error', lastError: 'gone', pendingTranslationIds: [] })
  // This delta carries version 8, yet the content returns to version 1, because a reset takes the
  // snapshot's own version.
  apply({ type: 'reset', snapshot: first })
  expect(content).toEqual(first)
})

// The last two columns are the expected answers for a snapshot and for a reset. They differ only
// for another session, where a reset is accepted although its version 1 is below 5.
test.each([
  ['nothing is held', { sessionId: '', version: 0 }, { sessionId: 'b', version: 1 }, true, true],
  ['it is newer', { sessionId: 'a', version: 5 }, { sessionId: 'a', version: 7 }, true, true],
  ['it repeats', { sessionId: 'a', version: 5 }, { sessionId: 'a', version: 5 }, false, false],
  ['it is of another session', { sessionId: 'a', version: 5 }, { sessionId: 'b', version: 1 }, false, true],
])('when %s, a reader takes a snapshot or a reset only as it should', (_case, held, incoming, hydrates, resets) => {
  expect(shouldHydrateRealtimeSessionContentSnapshot(held, incoming)).toBe(hydrates)
  expect(shouldAcceptRealtimeSessionReset(held, incoming)).toBe(resets)
})
