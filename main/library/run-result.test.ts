/*
 * Writes made-up runner outputs to one file and checks what readWhisperOutput makes of them: the
 * cleaned segments, the summary with its anchors, and the warnings for files that can't be used.
 * Each case overwrites the file of the one before.
 */
import { truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { MAX_RUN_RESULT_JSON_BYTES, MAX_TIMING_ANCHOR_COUNT, readWhisperOutput } from './run-result'

const file = join(process.env.QM_APP_USER_DATA_DIR!, 'output.json')
const piece = (text: string, from: number, to: number, tokens?: unknown[]) => ({ text, offsets: { from, to }, tokens })

function read(output: object) {
  writeFileSync(file, JSON.stringify(output))
  return readWhisperOutput(file)
}

test('an output gives a summary and sorted, cleaned segments', async () => {
  // Two of these five become anchors: the blank text, the one from 9 to 9 and the null are
  // dropped, and 9.5 is rounded to 10.
  const tokens = [piece('[_BEG_]', 0, 5), piece(' ', 5, 9), piece('same', 9, 9), null, piece(' late', 9.5, 20)]
  const { summary, segments } = await read({
    model: { type: 7 },
    params: { translate: false },
    result: { language: 'de' },
    transcription: [
      'junk',
      piece('[_BEG_] late[_TT_5]', 1005, 2994, tokens),
      piece('[_BEG_]', 0, 9),
      piece('early', -9, -1),
    ],
  })
  // 1005 ms becomes 100.5 and is rounded to 101 hundredths, 2994 becomes 299, and negative offsets
  // are raised to 0.
  expect(segments).toEqual([
    { text: 'early', start: 0, stop: 0 },
    { text: 'late', start: 101, stop: 299 },
  ])
  // The count of 4 includes the junk entry. The numeric model type is not text, so no model is
  // expected.
  expect(summary).toEqual({
    schema: 'quillmere-whisper-run-result-v1',
    source: 'output-json-full',
    rawSizeBytes: expect.any(Number),
    transcription: { segmentCount: 4, durationMs: 2994 },
    params: { translate: false },
    result: { language: 'de' },
    timingAnchors: {
      granularity: 'token',
      anchorCount: 2,
      anchors: [
        { segmentIndex: 1, startMs: 0, stopMs: 5, text: '[_BEG_]' },
        { segmentIndex: 1, startMs: 10, stopMs: 20, text: ' late' },
      ],
    },
  })
})

test('the walk ends at the last anchor that is kept', async () => {
  const tokens = Array(MAX_TIMING_ANCHOR_COUNT + 1).fill(piece('a', 0, 1))
  const { summary, segments } = await read({ transcription: [piece('a', 0, 10, tokens), piece('b', 10, 99)] })
  expect(summary?.timingAnchors?.anchorCount).toBe(120_000)
  // The first entry alone reaches the limit, so the 99 of the second does not count here, while
  // its segment is still read.
  expect(summary?.transcription).toEqual({ segmentCount: 2, durationMs: 10 })
  expect(summary?.warnings).toEqual(['timingAnchors truncated at 120000 entries'])
  expect(segments).toHaveLength(2)
})

test.each([
  ['[]', 2, 'run-json root is not object'],
  ['{', MAX_RUN_RESULT_JSON_BYTES, 'run-json parse failed'],
  ['{', MAX_RUN_RESULT_JSON_BYTES + 1, 'run-json is too large (33554433 bytes > 33554432 bytes)'],
])('%s of %i bytes: %s', async (text, size, warning) => {
  writeFileSync(file, text)
  // This also lengthens a file, filling it with zero bytes, so a lone brace can reach the size
  // limit exactly or pass it by one.
  truncateSync(file, size)
  expect(await readWhisperOutput(file)).toMatchObject({
    summary: { source: 'unavailable', rawSizeBytes: size, warnings: [warning] },
    segments: null,
  })
})
