/*
 * Pins down rules of the transcript view that are easy to break unnoticed: which row is current,
 * when a list becomes virtualised, how row keys, following, search marks and copied text behave.
 * Pure functions are called directly with small tables of cases, and hooks are run through
 * renderHook without drawing a list.
 */
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { highlighter } from './editing/highlighter'
import { followingAfter } from './follow/use-transcription-auto-follow'
import { findHighlightIndexBinary, useProgressWithDebounce } from './highlight'
import { useRenderMode } from './list/list-config'
import { rowKey } from './list/row-elements'
import { withoutTimesAndBlankLines } from './selection/copy-text'

// Runs after failing tests as well, so fake timers cannot leak into the next one.
afterEach(() => void vi.useRealTimers())

const spans = (...times: [number, number][]) => times.map(([start, stop]) => ({ text: '', start, stop }))

test('the current row holds the time, or is the last that ended before it', () => {
  const segments = spans([100, 200], [300, 500], [500, 900])
  // The gap at 250 stays with row 0, which ended at 200. At 500 rows 1 and 2 touch, and the later
  // one wins. A time before the first row, and an empty list, both give 0.
  const rows = [50, 250, 499, 500, 900].map((time) => findHighlightIndexBinary(segments, time))
  expect([rows, findHighlightIndexBinary([], 5)]).toEqual([[0, 0, 1, 2, 2], 0])
})

test('playing is followed after a moment, a seek at once', () => {
  vi.useFakeTimers()
  const { result, rerender } = renderHook((seconds) => useProgressWithDebounce(seconds), { initialProps: 10 })
  // A step of 0.3 counts as playing and shows only after the 50 ms have passed. The later jump
  // from 10.3 to 60 must arrive in the same render.
  rerender(10.3)
  expect(result.current).toBe(10)
  act(() => vi.advanceTimersByTime(50))
  expect(result.current).toBe(10.3)
  rerender(60)
  expect(result.current).toBe(60)
})

test.each([
  ['preview', false, 100],
  ['preview', true, 50],
  ['editing', false, 50],
  ['editing', true, 25],
] as const)('in %s, with translations %s, %i rows are the most of a simple list', (mode, translations, most) => {
  const { result } = renderHook(() =>
    [most, most + 1].map((count) => useRenderMode(count, translations, mode).renderMode),
  )
  expect(result.current).toEqual(['simple', 'virtualized'])
})

test('a row keeps its key when rows above it go, and rows of one time have keys of their own', () => {
  // The two rows at [5, 5] are equal in every field, so a key made from the times alone would
  // collide and the set would hold 3 keys.
  const segments = spans([0, 1], [5, 5], [5, 5], [9, 10])
  expect(new Set(segments.map((_, index) => rowKey(segments, index))).size).toBe(4)
  // Without the first two rows, [9, 10] moves from index 3 to index 1 and must keep its key, or
  // React would mount it afresh.
  expect(rowKey(segments.slice(2), 1)).toBe(rowKey(segments, 3))
})

test.each([
  ['playing, the user at the bottom', { isUserInitiated: true, isAtBottom: true }, true, false],
  ['playing, anything else', { isAtBottom: true }, true, undefined],
  ['transcribing, the user at the bottom', { isUserInitiated: true, isAtBottom: true }, false, true],
  ['transcribing, the list on its way down', { isProgrammatic: true, isAtBottom: false }, false, undefined],
  ['transcribing, a scroll of nobody that ends above', { isAtBottom: false }, false, false],
])('following, %s', (_case, report, isPlaying, follows) => {
  // The scrollTop of 0 only fills in the report. Expecting undefined is distinct from false: toBe
  // would not accept one for the other.
  expect(followingAfter({ scrollTop: 0, ...report }, isPlaying)).toBe(follows)
})

test.each<[string, string | string[], boolean, string]>([
  ['a+b aab', 'a+b', false, '[a+b] aab'],
  ['The the', ' the ', false, '[The] [the]'],
  ['The the', 'the', true, 'The [the]'],
  ['a b', '  ', false, 'a b'],
  ['catalog cat', ['cat', '', 'catalog'], false, '[catalog] [cat]'],
])('in "%s", %j is marked', (text, terms, caseSensitive, marked) => {
  const chunks = highlighter(text, terms, caseSensitive)
  // Marked chunks are put in brackets and all chunks joined, so text lost or doubled between the
  // marks fails the test too. The cases cover a plus sign taken literally, spaces around a term,
  // blank terms, and a longer term winning over a shorter one inside it.
  expect(chunks.map(({ chunk, highlighted }) => (highlighted ? `[${chunk}]` : chunk)).join('')).toBe(marked)
})

test('copied text leaves out blank lines and lines of times alone', () => {
  // The last line holds the same times but has a word before them, so it must stay.
  expect(withoutTimesAndBlankLines('a\n\n00:00:01 - 00:00:04\nat 00:00:01 - 00:00:04')).toBe(
    'a\nat 00:00:01 - 00:00:04',
  )
})
