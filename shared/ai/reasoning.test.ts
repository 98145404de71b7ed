/*
 * Checks how tagged answers are split, through parseAiResponse for the joined result and
 * parseReasoning for the running flag.
 */
import { expect, test } from 'vitest'
import { parseAiResponse, parseReasoning } from './reasoning'

// In the third row </reason> closes <think>; the later </think> stays, since by then only an
// opening tag is looked for.
test.each([
  ['<think>plan</think>Answer', 'plan', 'Answer'],
  ['<THINK>plan', 'plan', undefined],
  ['<think>one</reason> Answer </think>', 'one', 'Answer </think>'],
  ['Hello <think>plan</think> World', 'plan', 'Hello\n\nWorld'],
  ['<think> </think>Answer', undefined, 'Answer'],
  ['', undefined, undefined],
])('%j splits into reasoning and answer', (answer, reasoning, text) => {
  const parsed = parseAiResponse(answer)
  expect([parsed.reasoning?.content, parsed.text?.content]).toEqual([reasoning, text])
})

test('reasoning that goes on is told from reasoning that has ended', () => {
  expect(parseReasoning('<think>a').at(-1)?.reasoning_running).toBe(true)
  expect(parseReasoning('<think>a</think>b').at(-1)?.reasoning_running).toBe(false)
})
