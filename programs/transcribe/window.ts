import { lengthOf, quietestPoint, SAMPLE_RATE, type Span, samplesIn } from '../common/samples'
import {
  CLEAR,
  type DecodedSegment,
  type DecodeListener,
  type Decoder,
  MIXED,
  TELLING,
} from '../whisper/library/decoder'
import type { DecodeParams } from '../whisper/library/structs'

/** So much speech without a word: the model has passed over it. */
const PASSED_OVER = 4 * SAMPLE_RATE
/** Nobody takes longer for a token, of which each word has one or more. */
const SLOW_TOKEN = SAMPLE_RATE / 2
const PAUSE = samplesIn(224)
/** The model tells of sounds in brackets: "[Music]". */
const NOTES = /\[[^\]]*\]|\([^)]*\)/g

/** Takes the place of "clear" for a sentence or two: in a large hall, they alone reach 0.82 in a wrong language. */
const CLEAR_IN_SHORT = 0.9
/** What two languages together have of the probability when both are spoken. An accent alone resembles many. */
const BOTH = 0.95

type Listener = Pick<DecodeListener, 'shouldContinue' | 'onProgress'>

/**
 * Decodes up to 30 s, in which somebody speaks at `speech`. What the model passes over, it hears once more by itself. With
 * `mainLanguage`, that of the recording so far, what is clearly spoken in another language than that of `params` is heard
 * in its own.
 */
export function hearWindow(
  decoder: Decoder,
  samples: Float32Array,
  speech: readonly Span[],
  params: DecodeParams,
  listener: Listener,
  mainLanguage?: string,
): DecodedSegment[] {
  /** A quotation must not claim the speech after it that is less clear, as in a large hall. */
  const isMainAgain = () => {
    if (!mainLanguage || mainLanguage === decoder.language) return false
    const [likelier] = decoder.recognizeLanguages([mainLanguage, decoder.language])
    return likelier?.language === mainLanguage && likelier.probability >= CLEAR
  }
  const decode = (
    part: Span,
    language = params.language,
    isSure = !mainLanguage,
    among?: readonly string[],
  ): DecodedSegment[] => {
    const heard: DecodedSegment[] = []
    const spoken = spokenIn(speech, part.start, part.end)
    let mayTell = !isSure && spoken >= TELLING
    let hearAnew: (() => DecodedSegment[]) | undefined
    const onSegment = (segment: DecodedSegment) => heard.push(placedIn(part, segment))
    const shouldContinue = () => !hearAnew && listener.shouldContinue()
    const onProgress = (percent: number) => {
      listener.onProgress(percent)
      if (percent === 0 || !mayTell) return
      // The model has looked at the whole part by now. Where it goes on, it looks at the rest alone.
      mayTell = false
      const [first, second] = decoder.recognizeLanguages(among)
      if (!first || !second) return
      if (first.probability >= (spoken < MIXED ? CLEAR_IN_SHORT : CLEAR)) {
        const { language } = decoder
        const from = heard.at(-1)?.end ?? part.start
        // The model breaks off where somebody goes on in another language, which alone it recognises then.
        const isBrokenOff = Math.min(spokenIn(speech, part.start, from), spokenIn(speech, from, part.end)) >= TELLING
        if (first.language !== language)
          hearAnew = () =>
            isBrokenOff
              ? [...decode({ ...part, end: from }, language), ...decode({ ...part, start: from }, first.language)]
              : decode(part, first.language, true)
      } else if (isMainAgain()) {
        hearAnew = () => decode(part, mainLanguage)
      } else if (spoken >= MIXED && first.probability + second.probability >= BOTH) {
        const both = [first.language, second.language]
        hearAnew = () => {
          const anew = inHalves(part, samples).flatMap((half) => decode(half, decoder.language, false, both))
          return withMissing(anew, heard, speech)
        }
      }
    }
    const sound = samples.subarray(part.start, part.end)
    decoder.decode(sound, { ...params, language }, { onSegment, shouldContinue, onProgress })
    return hearAnew ? hearAnew() : heard
  }
  const fillIn = (heard: DecodedSegment[], span: Span): DecodedSegment[] => {
    const missed = passedOver(heard, span, speech)
    if (!missed || !listener.shouldContinue()) return heard
    const parts = lengthOf(missed) < lengthOf(span) - SAMPLE_RATE ? [missed] : inHalves(missed, samples)
    const again = parts.flatMap((part) => {
      const found = decode(part, decoder.language)
      return wordsIn(found) > 0 ? fillIn(found, part) : []
    })
    const isMissed = (segment: Span) => segment.start >= missed.start && segment.end <= missed.end
    if (wordsIn(again) <= wordsIn(heard.filter(isMissed))) return heard
    return [...heard.filter((segment) => !isMissed(segment)), ...again].sort((a, b) => a.start - b.start)
  }
  const whole = { start: 0, end: samples.length }
  return fillIn(decode(whole), whole)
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

/** Beside a longer sentence in another language, the model passes over a short one that it had heard before. */
function withMissing(heard: DecodedSegment[], before: DecodedSegment[], speech: readonly Span[]): DecodedSegment[] {
  const isMissing = ({ start, end }: Span) =>
    spokenIn(heard, start, end) < (end - start) / 4 && spokenIn(speech, start, end) >= SAMPLE_RATE
  return [...heard, ...withNews(before).filter(isMissing)].sort((a, b) => a.start - b.start)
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

const spokenIn = (speech: readonly Span[], from: number, to: number) =>
  speech.reduce((sum, one) => sum + Math.max(0, Math.min(one.end, to) - Math.max(one.start, from)), 0)

/** Where too little was heard for the time: nothing at all, or one sentence that seems to last as long as several. */
function passedOver(heard: readonly DecodedSegment[], { start, end }: Span, speech: readonly Span[]): Span | undefined {
  const pauses: (Span & { missed: number })[] = []
  let position = start
  for (const segment of withNews(heard)) {
    const missed = spokenIn(speech, segment.start, segment.end) - segment.tokens.length * SLOW_TOKEN
    pauses.push({ start: position, end: segment.start, missed: spokenIn(speech, position, segment.start) })
    pauses.push({ ...segment, missed })
    position = Math.max(position, segment.end)
  }
  pauses.push({ start: position, end, missed: spokenIn(speech, position, end) })
  const longest = pauses.reduce((most, pause) => (pause.missed > most.missed ? pause : most))
  return longest.missed >= PASSED_OVER ? longest : undefined
}

/** How much was heard, by how sure the model is of it. */
function wordsIn(heard: readonly DecodedSegment[]): number {
  return withNews(heard)
    .flatMap(({ tokens }) => tokens)
    .reduce((sum, { probability }) => sum + probability, 0)
}
