import { expect, test } from 'vitest'
import type { CaptionLine } from './caption-lines'
import {
  buildCaptionStageState,
  calculateCaptionViewportLayout,
  getAutoFontSize,
  getCaptionContentViewportSize,
  getCaptionFocusPoint,
  getCaptionStageLineRows,
  getVisibleHistoryLineCount,
  getWholeLinesHeight,
} from './stage-layout'

const config = { fontSize: 26, lineHeight: 1.2 }

test('viewport and type follow the window, within limits', () => {
  expect(getCaptionContentViewportSize({ width: 900, height: 180 })).toEqual({ width: 860, height: 154 })
  // Less the padding, 60 by 24 would be left, so both least sizes apply.
  expect(getCaptionContentViewportSize({ width: 100, height: 50 })).toEqual({ width: 120, height: 60 })
  // The heights give 17, 26, 47 and 57 after rounding; the first and the last are brought to the
  // limits of 20 and 56.
  expect([60, 154, 394, 500].map(getAutoFontSize)).toEqual([20, 26, 47, 56])
})

// For one line the centre is at 0.75 of 154, that is 115.5. Less 12, half of 31.2 and 6, this
// leaves 81.9, room for three lines of 21.16. Three active lines push the centre up to 99.2. A
// height of 268 is halved to the 134 available, and one history line is still allowed.
test.each([
  ['one line', 31.2, { activeScale: 1, focusCenterY: 115.5, historyMaxHeight: 81.9, maxVisibleHistoryLines: 3 }],
  ['three lines', 93.6, { activeScale: 1, focusCenterY: 99.2, historyMaxHeight: 34.4, maxVisibleHistoryLines: 1 }],
  ['more than fits', 268, { activeScale: 0.5, activeHeight: 134, historyMaxHeight: 0, maxVisibleHistoryLines: 1 }],
])('an active text of %s leaves the rest to the history', (_what, height, expected) => {
  const layout = calculateCaptionViewportLayout(154, height, config)
  for (const [key, value] of Object.entries(expected)) expect(layout).toHaveProperty(key, expect.closeTo(value))
})

// A line without height ends the count, even with older ones behind it. Two lines of 30 and their
// gap need 63, which half a pixel of tolerance lets into 62.5 but not into 62.
test.each([
  [[20, 0, 20], 100, 3, 1],
  [[40], 30, 3, 1],
  [[30, 30], 62, 3, 1],
  [[30, 30], 62.5, 3, 2],
  [[20, 20, 20], 100, 2, 2],
  [[], 100, 3, 0],
  [[20], 100, 0, 0],
])('of lines %j high, %d px of room and at most %d show %d', (heights, room, most, count) => {
  expect(getVisibleHistoryLineCount(heights, 3, room, most)).toBe(count)
})

// In a room of 40 the translation takes 15 and the gap 4. Of the 21 left, one line of 17 is used,
// which makes 36.
test.each([
  ['its last line', [34], 28, 17],
  ['nothing', [34], 16, 0],
  ['its translation and a line of the text', [34, 15], 40, 36],
  ['its translation', [34, 15], 17, 15],
  ['all', [17], 17, 17],
])('of an earlier text that is too high, %s shows', (_part, heights, room, expected) => {
  const rows = heights.map((height) => ({ height, lineHeight: height === 15 ? 15 : 17 }))
  expect(getWholeLinesHeight(rows, 4, room)).toBe(expected)
})

test('history and active line stand in the middle together, until the active line reaches the focus', () => {
  const layout = calculateCaptionViewportLayout(154, 31.2, config)
  // Without history the centre is 79, between the insets of 12 and 8. Five lines would put it at
  // 131.4, so the focus of 115.5 holds it.
  const focus = [0, 1, 3, 5].map((lines) => getCaptionFocusPoint(154, layout, Array(lines).fill(17.16)))
  expect(focus).toEqual([79, 90.58, 110.74, 115.5].map((value) => expect.closeTo(value)))
})

test('what is being said is active, else the newest line', () => {
  const lines = ['1', '2'].map((id): CaptionLine => ({ id, commitId: id, text: `Text ${id}`, source: 'whisper' }))
  // While there is a preview, all finished lines belong to the history; without one, the newest
  // leaves it to become active.
  expect(buildCaptionStageState(lines, ' now ')).toMatchObject({
    activeLine: { text: 'now', kind: 'preview' },
    historyLines: lines,
  })
  expect(buildCaptionStageState(lines, ' ')).toMatchObject({
    activeLine: { id: '2', text: 'Text 2', kind: 'final' },
    historyLines: [lines[0]],
  })
  expect(buildCaptionStageState([], '')).toEqual({ historyLines: [], hasAnyText: false })
})

test('a translation follows its text, and takes the stronger tone where it is emphasised', () => {
  const rows = (line: object, options = {}) =>
    getCaptionStageLineRows({ id: 'a', text: 'Text', ...line }, options).map(({ text, tone, translationLoading }) =>
      [text, tone, translationLoading && 'loading'].filter(Boolean).join(' '),
    )
  expect(rows({ secondaryText: ' Satz ' })).toEqual(['Text primary', 'Satz secondary'])
  expect(rows({ secondaryText: 'Satz' }, { emphasizeTranslation: true })).toEqual(['Text secondary', 'Satz primary'])
  // A blank translation counts as none, so the text keeps the stronger tone.
  expect(rows({ secondaryText: ' ' }, { emphasizeTranslation: true })).toEqual(['Text primary'])
  expect(rows({ isTranslationPending: true })).toEqual(['Text primary loading'])
  expect(rows({}, { showTranslationPlaceholder: true })).toEqual(['Text primary loading'])
  // A line that says it is not waiting overrules the placeholder option, which speaks only for
  // lines that leave this open.
  expect(rows({ isTranslationPending: false }, { showTranslationPlaceholder: true })).toEqual(['Text primary'])
})
