import { lengthOf, quietestPoint, SAMPLE_RATE, type Span, samplesIn } from '../common/samples'
import type { DecodedSegment, DecodeListener, Decoder } from '../whisper/library/decoder'
import type { DecodeParams } from '../whisper/library/structs'

/** So much speech without a word: the model has passed over it. */
const PASSED_OVER = 4 * SAMPLE_RATE
/** Nobody takes longer for a token, of which each word has one or more. */
const SLOW_TOKEN = SAMPLE_RATE / 2
const PAUSE = samplesIn(224)
/** The model tells of sounds in brackets: "[Music]". */
const NOTES = /\[[^\]]*\]|\([^)]*\)/g

type Listener = Pick<DecodeListener, 'shouldContinue' | 'onProgress'>

/** Decodes up to 30 s, in which somebody speaks at `speech`. What the model passes over, it hears once more by itself. */
export function hearWindow(
  decoder: Decoder,
  samples: Float32Array,
  speech: readonly Span[],
  params: DecodeParams,
  listener: Listener,
): DecodedSegment[] {
  const decode = (part: Span, chosen: DecodeParams) => {
    const heard: DecodedSegment[] = []
    const onSegment = (segment: DecodedSegment) => heard.push(placedIn(part, segment))
    decoder.decode(samples.subarray(part.start, part.end), chosen, { ...listener, onSegment })
    return heard
  }
  const fillIn = (heard: DecodedSegment[], span: Span): DecodedSegment[] => {
    const missed = passedOver(heard, span, speech)
    if (!missed || !listener.shouldContinue()) return heard
    const parts = lengthOf(missed) < lengthOf(span) - SAMPLE_RATE ? [missed] : inHalves(missed, samples)
    const again = parts.flatMap((part) => {
      const found = decode(part, { ...params, language: decoder.language })
      return wordsIn(found) > 0 ? fillIn(found, part) : []
    })
    const isMissed = (segment: Span) => segment.start >= missed.start && segment.end <= missed.end
    if (wordsIn(again) <= wordsIn(heard.filter(isMissed))) return heard
    return [...heard.filter((segment) => !isMissed(segment)), ...again].sort((a, b) => a.start - b.start)
  }
  const whole = { start: 0, end: samples.length }
  return fillIn(decode(whole, params), whole)
}

/** The library's times may pass the end of what it heard. */
function placedIn({ start, end }: Span, segment: DecodedSegment): DecodedSegment {
  const place = <T extends Span>(heard: T): T => ({
    ...heard,
    start: Math.min(start + heard.start, end),
    end: Math.min(start + heard.end, end),
  })
  return { ...place(segment), tokens: segment.tokens.map(place) }
}

function inHalves({ start, end }: Span, samples: Float32Array): Span[] {
  const third = Math.floor((end - start) / 3)
  const middle = start + third + quietestPoint(samples.subarray(start + third, end - third), PAUSE)
  return [
    { start, end: middle },
    { start: middle, end },
  ]
}

/** Without notes, and without what only repeats the segment before. */
function withNews(heard: readonly DecodedSegment[]): DecodedSegment[] {
  const texts = heard.map(({ tokens }) =>
    tokens
      .map(({ text }) => text)
      .join('')
      .replace(NOTES, ''),
  )
  return heard.filter((_, index) => /[\p{L}\p{N}]/u.test(texts[index] as string) && texts[index] !== texts[index - 1])
}

/** Where too little was heard for the time: nothing at all, or one sentence that seems to last as long as several. */
function passedOver(heard: readonly DecodedSegment[], { start, end }: Span, speech: readonly Span[]): Span | undefined {
  const spokenIn = (from: number, to: number) =>
    speech.reduce((sum, one) => sum + Math.max(0, Math.min(one.end, to) - Math.max(one.start, from)), 0)
  const pauses: (Span & { missed: number })[] = []
  let position = start
  for (const segment of withNews(heard)) {
    pauses.push({ start: position, end: segment.start, missed: spokenIn(position, segment.start) })
    pauses.push({ ...segment, missed: spokenIn(segment.start, segment.end) - segment.tokens.length * SLOW_TOKEN })
    position = Math.max(position, segment.end)
  }
  pauses.push({ start: position, end, missed: spokenIn(position, end) })
  const longest = pauses.reduce((most, pause) => (pause.missed > most.missed ? pause : most))
  return longest.missed >= PASSED_OVER ? longest : undefined
}

/** How much was heard, by how sure the model is of it. */
function wordsIn(heard: readonly DecodedSegment[]): number {
  return withNews(heard)
    .flatMap(({ tokens }) => tokens)
    .reduce((sum, { probability }) => sum + probability, 0)
}
