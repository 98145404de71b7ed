/*
 * Pins down how a model's reply becomes a patch: which values are limited, dropped or named, how
 * JSON is found in surrounding text, and how a patch is laid over existing values.
 */
import { expect, test } from 'vitest'
import { normalizePatch, rulesOf } from './patch-rules'
import { extractAssistantJsonPayload } from './request'
import { withPatch } from './with-patch'

test.each([
  [
    'clamps, then rounds',
    { threads: 9.6, vadMaxSpeechDurationS: 2, vadSpeechPadMs: 149.5 },
    { threads: 4, vadMaxSpeechDurationS: 5, vadSpeechPadMs: 150 },
    [],
  ],
  ['takes no text for a number', { vadThreshold: '0.5', noSpeechThreshold: 1.7 }, { noSpeechThreshold: 1 }, []],
  [
    'names what it drops',
    { model: 'x', strategy: { type: 'Fast', beamSize: 5.5, temperature: 1 } },
    { strategy: { beamSize: 5.5 } },
    ['model', 'strategy.temperature'],
  ],
  ['keeps texts', { prompts: [' a ', '', 3, 'b'], segment: { x: 1 } }, { prompts: ['a', 'b'] }, ['segment.x']],
])('a proposal for whisper: it %s', (_rule, reply, patch, droppedKeys) => {
  // With 4 as the highest thread count, 9.6 becomes 4, while 149.5 lies within its range and
  // rounds to 150. Only unknown keys are named in droppedKeys: 'Fast' and '0.5' belong to known
  // keys, so they vanish unnamed.
  expect(normalizePatch(rulesOf('whisper', 4), reply)).toEqual({ patch, droppedKeys })
})

test('a proposal is found in fences and between words, and changes only what it names', () => {
  expect(extractAssistantJsonPayload('```json\n{"patch": {}}\n```')).toEqual({ patch: {} })
  expect(extractAssistantJsonPayload('Here: {"threads": 2} Good luck!')).toEqual({ threads: 2 })
  // The braces are found here too, but `{yet}` does not parse.
  expect(extractAssistantJsonPayload('No idea {yet}')).toBeUndefined()
  const values = { threads: 1, strategy: { type: 'Greedy', bestOf: 5 } }
  expect(withPatch(values, { strategy: { bestOf: 2 } })).toEqual({
    threads: 1,
    strategy: { type: 'Greedy', bestOf: 2 },
  })
})
