/*
 * Plays made-up sound to a live session whose recogniser answers scripted texts, and checks the
 * previews and commits that come out. A steady 0.5 counts as speech for the energy detector, and
 * zeros as a pause once they last 300 ms. Each decode that reaches the recogniser takes one entry
 * from `texts`, so what is left over shows which decodes were never made.
 */
import { expect, test } from 'vitest'
import { Flags } from '../../common/flags'
import type { Sherpa } from '../native/sherpa'
import type { Message } from '../output'
import { LiveRecognition } from './live-recognition'
import { createPauseDetector, LIVE_SWITCHES, readLiveOptions } from './options'

const sound = (seconds: number) => new Float32Array(seconds * 16_000).fill(0.5)
const silence = (seconds: number) => new Float32Array(seconds * 16_000)

/** A session whose model answers these texts in turn. */
function session(commandLine: string, texts: string[]) {
  const flags = new Flags(
    `--mode energy-vad-two-line --vad-min-silence-ms 300 ${commandLine}`.split(' '),
    LIVE_SWITCHES,
  )
  const options = readLiveOptions(flags)
  const sent: Message[] = []
  const detector = createPauseDetector({} as Sherpa, options.mode, flags)
  const live = new LiveRecognition(
    options,
    detector,
    async () => ({ text: texts.shift() ?? '' }),
    (line) => sent.push(line),
  )
  return { live, sent: (type: string) => sent.filter((line) => line.type === type) }
}

test('a text below the shortest commit is not lost: it joins the next, or goes out with the flush', async () => {
  const { live, sent } = session('--min-commit-chars 2', ['好', '谢谢', '啊'])
  for (let count = 0; count < 3; count++)
    for (const samples of [sound(0.4), silence(1)]) await live.hear(samples, false)
  // One character is below the minimum of 2 and is held; joined with the next text it makes three,
  // and the commit keeps the start of the first.
  expect(sent('commit')).toMatchObject([{ text: '好谢谢', start_sec: 0 }])
  expect(await live.flush()).toBe('好谢谢啊')
})

test.each([
  ['its own', false, ['Thank you', ''], [{ text: 'Thank you' }]],
  ['that of an engine that died', true, [''], []],
])('a preview that turns out to be no words is taken back: %s', async (_whose, isBehind, texts, previews) => {
  // Three seconds cannot fill a window of 20, so only the pause commits. The empty commit is
  // expected even when this session sent no preview, because an engine before it may have done so.
  const { live, sent } = session('--length-ms 20000', texts)
  for (const samples of [sound(2), silence(1)]) await live.hear(samples, isBehind)
  expect([sent('preview'), sent('commit')]).toMatchObject([previews, [{ text: '' }]])
  expect(await live.flush()).toBe('')
})

test('previews are held back when short, repeated, or the engine is behind', async () => {
  const texts = ['Hi', 'Hi there', 'hi, there.', 'Hi there you']
  const { live, sent } = session('--length-ms 20000 --preview-min-chars 3 --smart-preview-dedup', texts)
  await live.hear(sound(3), false)
  await live.hear(sound(3), true)
  // 'Hi' is shorter than three characters, and 'hi, there.' equals the preview before it once case
  // and punctuation are gone.
  expect(sent('preview')).toMatchObject([{ text: 'Hi there' }])
  // The last text is still there because being behind skips the decoding itself, not just the
  // message.
  expect(texts).toEqual(['Hi there you'])
})

test('a full window is cut at its quietest point, and dropped audio still counts in the times', async () => {
  const { live, sent } = session('--length-ms 5000', ['first', 'second'])
  // At 16 kHz this is 10 seconds, which is where the first commit starts.
  live.skip(160_000)
  // The gap of 0.1 seconds is too short for a pause, but it is the quietest stretch when the
  // window fills at 5 seconds. The cut falls in its middle, at 3.55.
  for (const samples of [sound(3.5), silence(0.1), sound(2)]) await live.hear(samples, true)
  await live.flush()
  expect(sent('commit')).toMatchObject([
    { start_sec: 10, end_sec: 13.55 },
    { start_sec: 13.55, end_sec: 15.6 },
  ])
})
