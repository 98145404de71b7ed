import { expect, test } from 'vitest'
import { SAMPLE_RATE } from '../common/samples'
import type { DecoderThread } from './decoder-thread'
import type { Options } from './options'
import type { Piece } from './pieces'
import { Transcription } from './transcription'

test('a recording is in the language of most of its speech, though each piece begins in that of the one before', async () => {
  const spoken = ['en', 'fr', 'fr', 'en']
  const asked: unknown[] = []
  const decode: DecoderThread['decode'] = async ({ params, followsSpeaker }, onEvent) => {
    asked.push(followsSpeaker && params.language)
    onEvent({ type: 'language', language: spoken[asked.length - 1] as string })
  }
  async function* pieces(): AsyncGenerator<Piece> {
    for (const [index, seconds] of [4, 9, 9, 11].entries()) {
      const span = { start: 30 * index * SAMPLE_RATE, end: (30 * index + seconds) * SAMPLE_RATE }
      yield { spans: [span], speech: [span], covers: span }
    }
  }
  const options = { decode: { language: 'auto' }, languageBefore: 'de', range: { offset: 5 * SAMPLE_RATE } } as Options
  const transcription = new Transcription(0n, options, { onSegment() {}, onProgress() {} })
  await transcription.run(pieces(), [{ decode } as DecoderThread], () => {})
  expect([asked, transcription.mainLanguage]).toEqual([['de', 'en', 'fr', 'fr'], 'fr'])
})
