/*
 * Checks how a stream of sound becomes lines of text without a real model: letters are turned into
 * sound, a LiveListener cuts it, and a fake decoder reads the letters back from the samples it
 * gets. An expected string thus shows which seconds reached the decoder. Tests of timing keep the
 * decoder's promises open in an array and answer them by hand, which fixes the order of previews,
 * lines and waiting callers.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { SAMPLE_RATE } from '../../common/samples'
import { FRAME_SAMPLES, type VoiceDetector } from '../voice/detectors'
import { withFullStop } from './full-stop'
import { type LineCutter, loudnessEar, PauseCutter, voiceEar, WindowCutter } from './line-cutters'
import { type Care, LiveListener } from './live-listener'
import { RecentSound } from './recent-sound'
import { Voices } from './voices'

/**
 * Speech is any sound above 0, and each second of it a letter: the n-th of the alphabet is sound of n hundredths. "~" is
 * noise, as loud as the fifth.
 */
const soundOf = (letters: string) =>
  new Float32Array(letters.length * SAMPLE_RATE).map((_, index) => {
    // A '-' falls below 0 and becomes silence. Noise is negative, so it is loud, but the detector,
    // which wants more than 0, hears no voice in it.
    const letter = letters[Math.floor(index / SAMPLE_RATE)] as string
    return letter === '~' ? -0.05 : Math.max(0, letter.charCodeAt(0) - 96) / 100
  })
/**
 * Each letter comes back once, where it first sounds, so 'xyzxyz' reads as 'xyz'. Silence and
 * noise leave nothing.
 */
const lettersOf = (samples: Float32Array) =>
  [...new Set(samples)]
    .flatMap((sample) => (sample > 0 ? String.fromCharCode(96 + Math.round(sample * 100)) : []))
    .join('')

const detector: VoiceDetector = {
  // Needs whole frames, for an array cannot have a broken length; the first sample speaks for its
  // frame.
  score: (samples) =>
    new Float32Array(samples.length / FRAME_SAMPLES).map((_, frame) =>
      (samples[frame * FRAME_SAMPLES] ?? 0) > 0 ? 1 : 0,
    ),
  free() {},
}

const USUAL = { minSilence: 0.5, maxSpeech: 30, padding: 0 }

const cutters = {
  pauses: (seconds: { minSilence: number; maxSpeech: number; padding: number; overlap?: number } = USUAL) => {
    const lengths = {
      minSilence: seconds.minSilence * SAMPLE_RATE,
      minSpeech: 4000,
      maxSpeech: seconds.maxSpeech * SAMPLE_RATE,
      padding: seconds.padding * SAMPLE_RATE,
      overlap: (seconds.overlap ?? 0) * SAMPLE_RATE,
    }
    const rules = { threshold: 0.5, releaseThreshold: 0.5, ...lengths }
    return new PauseCutter(rules, voiceEar(detector, FRAME_SAMPLES))
  },
  loudness: () => {
    const lengths = { minSilence: 8000, minSpeech: 0, maxSpeech: 10 * SAMPLE_RATE, padding: 3200, overlap: 0 }
    const rules = { threshold: 0.02, releaseThreshold: 0.01, ...lengths }
    return new PauseCutter(rules, loudnessEar(1600), new Voices(detector))
  },
  // The silence is given in samples, the length in seconds.
  windows: (resetSilence = 0, seconds = 5) => {
    const rules = { length: seconds * SAMPLE_RATE, keep: 0, lookahead: 0, resetSilence }
    return new WindowCutter(rules, new Voices(detector))
  },
}

type Decode = (text: string) => Promise<string | undefined>

/**
 * Previews and lines share one array, which keeps their order. Only the '?' tells them apart, so
 * no decoded line may end with one.
 */
function listen(cutter: LineCutter, decode: Decode = async (text) => text, interrupt = () => {}) {
  const told: string[] = []
  const rules = { step: SAMPLE_RATE, minPreview: SAMPLE_RATE, warmup: 0, linesOnly: false }
  const decoder = { decode: (samples: Float32Array) => decode(lettersOf(samples)), interrupt }
  const listener = new LiveListener(cutter, decoder, rules, {
    onPreview: (text) => told.push(`${text}?`),
    onLine: (text) => told.push(text),
  })
  return { listener, told, lines: () => told.filter((text) => !text.endsWith('?')) }
}

// In the second row the pause of 1 s is shorter than 1.5 s, so only the limit of 4 s can cut.
// Padding of 0.6 s from the middle of that pause, at 2.5 s, would reach 3.1 s and thus 'c', which
// the expected 'ab' forbids.
test.each([
  ['at pauses', cutters.pauses(), 'abc-de-f', ['abc', 'de', 'f']],
  [
    'at the last breath when they get too long, and nothing is heard twice',
    cutters.pauses({ minSilence: 1.5, maxSpeech: 4, padding: 0.6 }),
    'ab-cd--',
    ['ab', 'cd'],
  ],
  ['never within silence', cutters.windows(), '---ab-----------c', ['ab', 'c']],
  ['early when asked to', cutters.windows(SAMPLE_RATE), 'ab--cd', ['ab', 'cd']],
  ['in a late pause, which a full line waits for', cutters.windows(), 'xyzxyz-xyz', ['xyz', 'xyz']],
  ['in a pause that is full of noise', cutters.windows(), 'abcd~efghi', ['abcd', 'efghi']],
  ['after a while without any pause', cutters.windows(), 'abcdefghijkl', ['abcdef', 'fghijkl']],
  ['by loudness, also of a quiet voice in noise', cutters.loudness(), '~~~a~~~~-a-~~b~', ['a', 'a', 'b']],
])('lines are cut %s', async (_rule, cutter, letters, expected) => {
  const { listener, lines } = listen(cutter)
  for (const letter of letters) await listener.hear(soundOf(letter))
  await listener.finish()
  expect(lines()).toEqual(expected)
})

test('no line is longer than what whisper hears at once', () => {
  const cutter = cutters.windows(0, 30)
  const sound = new RecentSound()
  for (const letter of 'abcdefghijklmnopqrstuvwxyz'.repeat(3)) {
    sound.append(soundOf(letter))
    for (const { start, end } of cutter.push(sound)) expect(end - start).toBeLessThanOrEqual(30 * SAMPLE_RATE)
  }
  // Without this, a cutter that never cuts would pass, too. After 78 s of speech the open line
  // must have begun later than 50 s.
  expect(cutter.open?.start).toBeGreaterThan(50 * SAMPLE_RATE)
})

test('words that were heard twice are told once, and words that were said twice are told twice', async () => {
  // The limit of 4 s cuts after 'd', and the overlap of 1 s lets the next line hear 'd e f', of
  // which 'd' is trimmed. The last 'f' stays, because a line after a pause does not begin before
  // the end of the one before.
  const cutter = cutters.pauses({ ...USUAL, maxSpeech: 4, overlap: 1 })
  const { listener, lines } = listen(cutter, async (text) => [...text].join(' '))
  for (const letter of 'abcdef-fg-') await listener.hear(soundOf(letter))
  await listener.finish()
  expect(lines()).toEqual(['a b c d', 'e f', 'f g'])
})

test('while the decoder is slow, finished lines go first, and sound waits once it is 30 s ahead', async () => {
  const jobs: (() => void)[] = []
  const { listener, told } = listen(
    cutters.pauses(),
    (text) => new Promise((resolve) => jobs.push(() => resolve(text))),
  )
  await listener.hear(soundOf('abcdefghijklmnop-'))
  let isWaiting = true
  // The 16 s that are being decoded and these 17 s make 33 s, more than the backlog of 30 s. The
  // open 'xy' does not count.
  const more = listener.hear(soundOf('abcdefghijklmnopq-xy')).then(() => (isWaiting = false))
  await new Promise(setImmediate)
  expect([isWaiting, jobs.length]).toEqual([true, 1])
  jobs[0]?.()
  await more
  expect(told).toEqual(['abcdefghijklmnop'])
  jobs[1]?.()
  await expect.poll(() => jobs.length).toBe(3)
  jobs[2]?.()
  await expect.poll(() => told.slice(1)).toEqual(['abcdefghijklmnopq', 'xy?'])
})

test('lines that wait for a slow decoder are heard together, up to 15 s of them and never over a long pause', async () => {
  const jobs: (() => void)[] = []
  const decode: Decode = (text) => new Promise((resolve) => jobs.push(() => resolve(text)))
  const { listener, told } = listen(cutters.pauses(), decode)
  await listener.hear(soundOf('ab-'))
  // 'ab' is already being decoded, so it stays alone. 'cd' and 'ef' are joined, 12 s more would
  // exceed the 15 s, and 'st' stays apart behind 4 s of silence.
  await listener.hear(soundOf('cd---ef-ghijklmnopqr----st-'))
  for (const count of [1, 2, 3, 4]) {
    await expect.poll(() => jobs.length).toBe(count)
    jobs.at(-1)?.()
  }
  await expect.poll(() => told).toEqual(['ab', 'cdef', 'ghijklmnopqr', 'st'])
})

test('lines are decoded with care while the computer has the time for it', async () => {
  let now = 0
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  onTestFinished(() => void vi.restoreAllMocks())
  const cares: string[] = []
  const decoder = {
    async decode(samples: Float32Array, care: Care) {
      now += speed * (care === 'line' ? 2 : 1) * (samples.length / 16)
      cares.push(care)
      return 'text'
    },
    interrupt() {},
  }
  let speed = 0.1
  const rules = { step: 100 * SAMPLE_RATE, minPreview: 0, warmup: 0, linesOnly: false }
  const listener = new LiveListener(cutters.pauses(), decoder, rules, { onPreview() {}, onLine() {} })
  // At 0.4 a careful decode takes 0.8 of the time spoken, more than the 0.5 allowed, so the third
  // is hasty. That one takes 0.4, still over 0.25, so the fourth is hasty as well, and its 0.1
  // lets the fifth be careful again.
  for (speed of [0.1, 0.4, 0.4, 0.1, 0.1]) {
    await listener.hear(soundOf('abcd-'))
    await new Promise(setImmediate)
  }
  expect(cares).toEqual(['line', 'line', 'late line', 'late line', 'line'])
})

test('a finished line interrupts a preview of its beginning, and waits for one that heard all of it', async () => {
  const jobs: ((text?: string) => void)[] = []
  const decode = () => new Promise<string | undefined>((resolve) => jobs.push(resolve))
  const { listener, told } = listen(cutters.pauses(), decode, () => jobs.at(-1)?.())
  await listener.hear(soundOf('ab'))
  await listener.hear(soundOf('-'))
  await expect.poll(() => jobs.length).toBe(2)
  jobs[1]?.('ab')
  await expect.poll(() => told).toEqual(['ab'])

  await listener.hear(soundOf('cd'))
  await expect.poll(() => jobs.length).toBe(3)
  jobs[2]?.('cd')
  // A pause of 0.25 s is over the 150 ms that make it promising, but below the 0.5 s that end the
  // line. So this preview hears all of the line, and finish takes its text without a fifth decode.
  await listener.hear(soundOf('-').subarray(0, SAMPLE_RATE / 4))
  await expect.poll(() => jobs.length).toBe(4)
  const finished = listener.finish()
  jobs[3]?.('cd.')
  await finished
  expect([told.at(-1), jobs.length]).toEqual(['cd.', 4])
})

test('a decode that fails is told', async () => {
  const { listener } = listen(cutters.pauses(), () => Promise.reject(new Error('out of memory')))
  // This resolves although the decode fails, as 2 s stay within the backlog; the error reaches
  // only the failure promise.
  await listener.hear(soundOf('ab-'))
  await expect(listener.failure).rejects.toThrow('out of memory')
})

test.each([
  ['how are you', 'how are you.'],
  ['how are you?', 'how are you?'],
  ['你好', '你好。'],
  ['สวัสดี', 'สวัสดี'],
  ['', ''],
])('the sentence "%s" ends as "%s"', (line, ended) => {
  expect(withFullStop(line)).toBe(ended)
})
