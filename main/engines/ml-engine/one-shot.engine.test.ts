/*
 * Runs the real engine with small models over recorded and computed sound, and measures what comes
 * out: words, times, progress and, for vocal separation, the samples themselves. The engine and
 * the shared recording are prepared once. The transducer is installed again before each test,
 * because some tests swap its kind or cut off one of its files. The sentences behind the
 * recordings are known, so the recognized words can be held against them.
 */
import { readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { defaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import type { Segment } from '@shared/types/segment'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { recordSpeech, SENTENCES, wordErrorRate } from '../../../tests/support/librivox'
import {
  installMlEngine,
  installSmallModel,
  recordEvents,
  TEST_TRANSDUCER,
  transducerParams,
} from '../../../tests/support/ml-engine'
import { noise, READING, reading, readSamples, sentence, writeSamples } from '../../../tests/support/samples'
import { HalfHeard } from '../half-heard'
import { mlEngineTranscribeAction as action } from './ml-engine-transcribe.action'
import { vocalSeparationBridge } from './vocal-separation-bridge'

const textOf = (segments: { text: string }[]) => segments.map(({ text }) => text).join(' ')
/**
 * Changes are laid over the defaults, so a test names only the setting it is about.
 */
const withAdvances = (changes: object) => transducerParams({ advances: { ...defaultAsrFileAdvances, ...changes } })
let speech: string

beforeAll(async () => {
  await installMlEngine()
  speech = writeSamples('reading.wav', reading())
})
beforeEach(() => void installSmallModel(TEST_TRANSDUCER))

test.each([
  ['offline', 'silero'],
  ['offline', 'energy'],
  ['streaming', 'silero'],
] as const)('the %s transducer with %s detection reports the words in order, then one end', async (kind, vadMode) => {
  installSmallModel(TEST_TRANSDUCER, kind)
  const events = recordEvents()
  await action.run(1, withAdvances({ vadMode }), speech)
  await expect
    .poll(() => events('whisper.run.close', 'whisper.run.error'))
    .toEqual([{ runId: 1, code: 0, signal: null }])

  const segments = events<Segment[]>('whisper.run.data').flat()
  expect(textOf(segments)).toBe(textOf(READING))
  const times = segments.flatMap(({ start, stop }) => [start, stop])
  // Starts and stops in one ascending row mean that no segment runs backwards or overlaps the
  // next. Times count in units of 10 ms, so 1.75 s would be 175; the check below accepts what lies
  // between 135 and 195.
  expect(times).toEqual(times.toSorted((first, second) => first - second))
  // The first word begins 1.75 s into the file.
  expect(Math.abs(times[0]! - 165)).toBeLessThan(30)
  const progress = events<{ progress: number; stage?: string }>('whisper.run.progress')
  const percents = progress.map((event) => event.progress)
  // Progress may repeat a value but must not fall, not even where detection hands over to
  // recognition.
  expect(percents).toEqual(percents.toSorted((first, second) => first - second))
  expect(progress.map(({ stage }) => stage)).toContain('model_loading')
})

test('long speech is cut to the longest segment, between words', async () => {
  const { segments, detectedLanguage } = await action.transcribeWithMeta(
    withAdvances({ vadMaxSegmentMs: 2500 }),
    speech,
  )
  // The 2500 ms of the setting are 250 in the units of 10 ms that segments use.
  expect(Math.max(...segments.map(({ start, stop }) => stop - start))).toBeLessThanOrEqual(250)
  expect(wordErrorRate(segments, READING)).toBeLessThan(0.15)
  expect(detectedLanguage).toBe('en')
})

test('the rest of a file that was half heard is the same as if it had been heard in one go', async () => {
  const params = withAdvances({ vadMaxSegmentMs: 2500 })
  const segments = await action.transcribe(params, speech)
  // Hearing resumes at the end of the second segment, so the third and later ones are expected.
  // Both calls have the same audio and settings and thus share one cached detection.
  const heard = Object.assign(new HalfHeard('run 1', ''), { from: segments[1]!.stop })
  const rest = await action.transcribeWithMeta(params, speech, undefined, undefined, heard)
  expect(rest.segments).toEqual(segments.slice(2))
})

test('no word is lost where speech without a pause is cut', async () => {
  const said = [...SENTENCES, ...SENTENCES.toReversed()]
  const path = await recordSpeech(join(CONFIG.dirs.appDir, 'breathless.wav'), said, '-ar', '16000')
  const segments = await action.transcribe(withAdvances({}), path)
  // With more segments than sentences, at least one cut must fall inside a sentence; without that
  // the test would say nothing about such cuts.
  expect(segments.length).toBeGreaterThan(said.length)
  // Zero also rules out a word that is heard twice, once on each side of a cut.
  expect(wordErrorRate(segments, said)).toBe(0)
})

test('a raised shortest segment leaves out what is short and stands alone', async () => {
  const segments = await action.transcribe(withAdvances({ vadMode: 'silero', vadMinSegmentMs: 5000 }), speech)
  // Of the whole reading, only the second entry reaches the 5 s.
  expect(textOf(segments)).toBe(READING[1]!.text)
})

test('sound at another rate is resampled', async () => {
  const source = sentence(0)
  // Even places take a source sample, odd ones the mean of two neighbours: [a, b] becomes [a,
  // (a+b)/2, b, b/2]. The very last place reads past the end, where 0 is used. Twice the samples
  // at 32,000 a second last as long as the source at 16,000.
  const doubled = new Float32Array(source.length * 2).map(
    (_, at) => (source[at >> 1]! + (source[(at + 1) >> 1] ?? 0)) / 2,
  )
  const segments = await action.transcribe(withAdvances({}), writeSamples('fast.wav', doubled, 32_000))
  expect(textOf(segments)).toBe(READING[0]!.text)
})

// At 16,000 samples a second, 960,000 are the minute.
test.each([
  ['no sound', new Float32Array()],
  ['a minute of noise', noise(960_000, 0.1)],
])('%s gives no words', async (_case, samples) => {
  expect(await action.transcribe(withAdvances({}), writeSamples('wordless.wav', samples))).toEqual([])
})

test('a damaged model and a file that is no WAV fail, and say so', async () => {
  const text = join(CONFIG.dirs.appDir, 'text.wav')
  writeFileSync(text, 'These are not the sounds of speech.')
  await expect(action.transcribe(withAdvances({}), text)).rejects.toThrow('Not a WAV file')

  // The file is cut short but still there, so the failure comes from reading the model and not
  // from a missing one, and the message must name the broken part.
  truncateSync(join(installSmallModel(TEST_TRANSDUCER), 'encoder.onnx'), 500_000)
  await expect(action.transcribe(withAdvances({}), speech)).rejects.toThrow(/damaged: .*encoder\.onnx/)
})

test.each(['with', 'without'])(
  'separation keeps the voice and its length, %s metadata in the model',
  async (metadata) => {
    const model = join(installSmallModel('vocal-separation-mdx'), 'vocal-separation-mdx-fp16.onnx')
    // The entries close the file; the first has a tag and a length, and so has its key.
    if (metadata === 'without') truncateSync(model, readFileSync(model).indexOf('model_type') - 4)
    // One sample of a pure tone with a peak of 0.3, at 44,100 samples a second.
    const tone = (hertz: number, at: number) => 0.3 * Math.sin((2 * Math.PI * hertz * at) / 44_100)
    // Long enough for two pieces, so that their seam is measured too.
    const mixture = new Float32Array(44_100 * 22 + 7).map((_, at) => tone(443.3, at) + tone(6000, at))
    const output = join(CONFIG.dirs.appDir, 'voice.wav')
    await vocalSeparationBridge.run(writeSamples('song.wav', mixture, 44_100), output)

    const voice = readSamples(output)
    // 22 s and 7 samples are 970,207; the odd remainder shows that the length is not rounded to
    // whole blocks.
    expect(voice).toHaveLength(mixture.length)
    // Leaves out 0.1 s at each end, where no exactness is asked. The offset of 4410 below lines
    // the sample numbers up again.
    const inner = voice.subarray(4410, -4410)
    // Takes the greatest deviation from the 443.3 Hz tone alone. A remainder of the 6000 Hz tone
    // raises it, and so does a weakened voice: silence would score about 0.3.
    expect(
      inner.reduce((worst, sample, at) => Math.max(worst, Math.abs(sample - tone(443.3, at + 4410))), 0),
    ).toBeLessThan(0.02)
  },
)
