/*
 * Exercises the session authority with a hand-driven clock, numbered session ids and outlets that
 * only record. `beforeEach` builds a new authority for each test, so sessions, policies and deltas
 * don't carry over. The session clock moves only through `pass`, which makes the expected times
 * exact. `pass` counts milliseconds, while a segment's start and stop are a tenth of that number,
 * so 1234 ms appears as 123.4.
 */
import type { RealtimeSessionContentDelta } from '@shared/live/session-content'
import { TranslateService } from '@shared/translation/services'
import { beforeEach, expect, test, vi } from 'vitest'
import { RealtimeSessionAuthorityService } from './session-authority.service'

let now: number
let deltas: RealtimeSessionContentDelta[]
const requestTranslation = vi.fn()
let authority: RealtimeSessionAuthorityService

const POLICY = {
  enabled: true,
  config: { service: TranslateService.Google, sourceLang: 'en', targetLang: 'de', timeoutMs: 1 },
  configKey: 'k',
}

beforeEach(() => {
  // Not zero, so a segment that starts at 0 shows that times count from the session's clock and
  // not from `now`.
  now = 1000
  deltas = []
  requestTranslation.mockClear()
  let count = 0
  authority = new RealtimeSessionAuthorityService({
    emitDelta: (delta) => deltas.push(delta),
    requestTranslation,
    now: () => now,
    createSessionId: () => `s${++count}`,
  })
})

/**
 * `commitId` becomes the segment's id. Without it the id is made of the session id and the next
 * version.
 */
const commit = (text: string, commitId?: string) => authority.applyRealtimeData('app', { text, isNew: true, commitId })
const pass = (milliseconds: number) => {
  now += milliseconds
}

test('segments touch, and count only the time in which the session ran and heard something', () => {
  authority.startSession('app')
  pass(5000)
  // The clock is not active yet and reads 0 despite the 5000 ms, so this segment lies at [0, 0].
  commit('before any sound')
  authority.activateClock('app')
  pass(1234)
  commit('one')
  // Pausing stores the 1234 ms run so far. The next 9000 ms count for nothing, and 1000 more after
  // resuming put the stop of "two" at 2234 ms, which is 223.4.
  authority.updateStatus('app', 'paused')
  pass(9000)
  authority.updateStatus('app', 'running')
  pass(1000)
  expect(commit('two').segments.map(({ start, stop }) => [start, stop])).toEqual([
    [0, 0],
    [0, 123.4],
    [123.4, 223.4],
  ])
  // One start, three commits and two status changes make six deltas. Activating the clock makes
  // none.
  expect(deltas.map(({ version }) => version)).toEqual([1, 2, 3, 4, 5, 6])
  expect(authority.getSnapshot('microphone')).toMatchObject({ sessionId: '', version: 0 })
})

test('a segment after a long silence begins with its words, not with the silence', () => {
  authority.startSession('app')
  authority.activateClock('app')
  pass(3000)
  commit('one')
  pass(60_000)
  // The blank preview at 63 000 ms doesn't count as a beginning. "tw" at 64 000 does, and less the
  // 2000 ms preview delay the segment starts at 62 000, which is 6200.
  for (const text of [' ', 'tw', 'two']) {
    authority.applyRealtimeData('app', { text, isNew: false })
    pass(1000)
  }
  commit('two')
  // Its preview shows at 66 000 ms. Going back 2000 from there would overlap "two", so the start
  // is held at that segment's stop, 6600.
  authority.applyRealtimeData('app', { text: 'three', isNew: false })
  pass(500)
  expect(commit('three').segments.map(({ start, stop }) => [start, stop])).toEqual([
    [0, 300],
    [6200, 6600],
    [6600, 6650],
  ])
})

test('a segment lies where its engine heard it, however late that tells', () => {
  authority.startSession('app')
  authority.activateClock('app')
  pass(20_000)
  const say = (startMs: number, endMs: number) =>
    authority.applyRealtimeData('app', { text: 'one', isNew: true, span: { startMs, endMs } })
  say(1000, 3000)
  // The span starts at 2900 ms, before the last stop at 3000, so the start is moved up to 300. The
  // stops come from the spans, not from the clock at 20 000.
  expect(say(2900, 5000).segments.map(({ start, stop }) => [start, stop])).toEqual([
    [100, 300],
    [300, 500],
  ])
})

test('the last preview becomes a segment, unless it was one already', () => {
  // No session was started: the first data for a scope starts one by itself.
  authority.applyRealtimeData('app', { text: 'to be', isNew: false })
  expect(authority.finalizeTerminalText('app', { text: ' to be ', isNew: false }).segments).toMatchObject([
    { text: 'to be' },
  ])
  // The preview is empty by now and the last segment has this text, so nothing is added.
  expect(authority.finalizeTerminalText('app', { text: 'to be', isNew: false }).segments).toHaveLength(1)
  authority.applyRealtimeData('app', { text: 'or', isNew: false })
  authority.reportError('app', 'gone')
  expect(authority.getSnapshot('app')).toMatchObject({ status: 'error', lastError: 'gone', previewText: '' })
  // An error clears the line in progress with a delta of its own before it is told.
  expect(deltas.slice(-2).map(({ type }) => type)).toEqual(['preview', 'error'])
})

test('committed text is translated while that is wanted, and a late translation changes no other session', async () => {
  commit('not asked for', 'a')
  authority.updateTranslationPolicy('app', POLICY)
  commit('hello', 'b')
  commit('world', 'c')
  expect(requestTranslation.mock.calls.map(([scope, tasks]) => [scope, tasks[0].id])).toEqual([
    ['app', 'b'],
    ['app', 'c'],
  ])
  const items = [{ id: 'b', text: 'hello', translation: 'Hallo' }]
  authority.applyTranslationResult('app', { items, failedIds: [] })
  expect(authority.applyTranslationError('app', { items: [{ id: 'c' }] })).toMatchObject({
    translationMap: { b: 'Hallo', c: '' },
    pendingTranslationIds: [],
  })
  expect(await authority.waitForTranslationsSettled('app')).toBe(true)

  authority.startSession('app')
  const before = deltas.length
  // "b" belongs to the replaced session and matches no segment of this one, so no delta goes out.
  authority.applyTranslationResult('app', { items, failedIds: [] })
  expect(deltas).toHaveLength(before)
  commit('again', 'd')
  // "d" is still awaited and the deadline is already reached at the first look, so this answers
  // without sleeping.
  expect(await authority.waitForTranslationsSettled('app', { timeoutMs: 0 })).toBe(false)
  // Switching translation off empties the pending set, so nothing is left to wait for.
  authority.updateTranslationPolicy('app', { ...POLICY, enabled: false })
  expect(await authority.waitForTranslationsSettled('app')).toBe(true)
})
