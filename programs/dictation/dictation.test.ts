/*
 * Feeds a Dictation two lines and a pause, a second decode and another pause, with plain stubs for
 * the listener and decoder, and checks what each pause answers.
 */
import { expect, test } from 'vitest'
import type { LiveParts } from '../whisper/live/listen-live'
import { Dictation } from './dictation'

// 36800 is two lines of 16000 samples with a gap of 4800 between them. The second answer is empty
// without a new decode, since the first pause has told the text already.
test.each([
  ['that may be decoded anew', true, false, ['COMMIT_DONE:hello world', 'COMMIT_DONE:all 36800 samples']],
  ['whose sound was not kept', false, false, ['COMMIT_DONE:hello world', 'COMMIT_DONE:']],
  ['in two languages', true, true, ['COMMIT_DONE:hello world', 'COMMIT_DONE:']],
])(
  'a dictation %s answers its text, and then a better one if there is any',
  async (_case, keepsSound, isMixed, answers) => {
    const told: string[] = []
    const dictation = new Dictation(keepsSound, (line) => told.push(line), console.warn)
    const parts = {
      input: { drained: async () => {} },
      listener: { finish: async () => {}, failure: new Promise(() => {}) },
      decoder: { isMixed, decodeAnew: async (samples: Float32Array) => `all ${samples.length} samples` },
    } as unknown as LiveParts
    for (const word of ['hello', 'world']) dictation.addLine(word, { samples: new Float32Array(16_000), heard: 0 })
    for (const command of ['PAUSE 1', 'BATCH_DONE', 'PAUSE 1']) dictation.obey(command, parts)
    await dictation.settled
    expect(told.filter((line) => line.startsWith('COMMIT_DONE'))).toEqual(answers)
  },
)
