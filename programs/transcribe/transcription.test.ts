/*
 * Follows the language through a run with a stubbed decoder, which notes the languages it is given
 * and answers each piece with one segment in a language fixed beforehand. With a single decoder
 * the pieces go strictly one after another, so each request shows what the pieces before it left
 * behind.
 */
import { expect, test } from 'vitest'
import { SAMPLE_RATE } from '../common/samples'
import type { DecoderThread } from './decoder-thread'
import type { Options } from './options'
import type { Piece } from './pieces'
import { Transcription } from './transcription'

test('a recording is in the language of most of its speech, though each piece begins in that of the one before', async () => {
  const spoken = ['en', 'fr', 'fr', 'en']
  const asked: unknown[] = []
  const logged: string[] = []
  const decode: DecoderThread['decode'] = async ({ params, spans, mainLanguage }, onEvent) => {
    asked.push(`${params.language} in ${mainLanguage}`)
    const { start, end } = spans[0] as Piece['covers']
    const heard = { start: 0, end: end - start }
    const tokens = [{ ...heard, id: 1, text: ' Oui', probability: 1 }]
    // The segment fills its piece, so the piece's whole length counts for that language.
    onEvent({ type: 'segment', segment: { ...heard, tokens, language: spoken[asked.length - 1] as string } })
  }
  async function* pieces(): AsyncGenerator<Piece> {
    for (const [index, seconds] of [4, 9, 9, 11].entries()) {
      const span = { start: 30 * index * SAMPLE_RATE, end: (30 * index + seconds) * SAMPLE_RATE }
      yield { spans: [span], speech: [span], covers: span }
    }
  }
  // The 5 s before the range count as German.
  const options = { decode: { language: 'auto' }, languageBefore: 'de', range: { offset: 5 * SAMPLE_RATE } } as Options
  const listener = { onSegment() {}, onProgress() {}, onLanguage: (language: string) => logged.push(language) }
  const transcription = new Transcription(0n, options, listener)
  await transcription.run(pieces(), [{ decode } as DecoderThread], () => {})
  // German leads with 5 s against 4 of English, until the second piece brings 9 of French, the one
  // change that is logged. At the end French has 18 s and English 4 + 11 = 15.
  expect([asked, transcription.mainLanguage, logged]).toEqual([
    ['de in de', 'en in de', 'fr in fr', 'fr in fr'],
    'fr',
    ['fr'],
  ])
})
