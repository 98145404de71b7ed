/*
 * Checks which segments `Output` prints as rows, by catching what it writes to standard output.
 */
import { expect, test, vi } from 'vitest'
import type { Options } from './options'
import { Output } from './output'

test('notes of silence are no rows, and notes of sounds are', () => {
  const written = vi.spyOn(process.stdout, 'write').mockReturnValue(true)
  // Without a `jsonPath` the segments go to standard output only.
  const output = new Output({} as Options)
  for (const text of [' ', ' [BLANK_AUDIO]', ' [Music]', ' Hello.']) {
    const tokens = [{ text, start: 0, end: 16_000, id: 1, probability: 1 }]
    output.segment({ start: 0, end: 16_000, tokens, language: 'en' })
  }
  // Strips the times and the blanks after them, leaving the bare text.
  const lines = written.mock.calls.map(([line]) => String(line).replace(/^.*?\] +/, ''))
  written.mockRestore()
  expect(lines).toEqual(['[Music]\n', 'Hello.\n'])
})
