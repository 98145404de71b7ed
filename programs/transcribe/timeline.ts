import { clamp } from '../common/number-flags'
import { lengthOf, SAMPLE_RATE, type Span } from '../common/samples'
import type { DecodedSegment, Token } from '../whisper/library/decoder'
import { totalLength } from './audio'
import type { Piece } from './pieces'

/** No segment reaches across more removed silence than this. */
const MAX_PAUSE_IN_SEGMENT = SAMPLE_RATE
/** The model's times are rough: a segment that seems to begin or end this near to a pause does so there. */
const PAUSE_PULL = 0.75 * SAMPLE_RATE
/** Token times are rough, so a punctuation mark wins against a word that seems this much nearer to a pause. */
const PUNCTUATION_PULL = 0.8 * SAMPLE_RATE
const ENDS_WITH_PUNCTUATION = /\p{P}$/u
export const BEGINS_WORD = /^[\s\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]/u

/** A span of the file, and where it begins in what the decoder heard. */
interface Region extends Span {
  heardAt: number
}

/** Translates times in a piece, whose spans were played without their gaps, back into times of the file. */
export class Timeline {
  /** Where somebody speaks in what the decoder heard. */
  readonly speech: Span[]
  private readonly regions: Region[]
  /** Also what lies before the speech, and after it. */
  private readonly pauses: Span[]

  constructor(
    { spans, speech }: Pick<Piece, 'spans' | 'speech'>,
    private readonly maxSegment = Number.POSITIVE_INFINITY,
  ) {
    this.regions = spans.map((span, index) => ({ ...span, heardAt: totalLength(spans.slice(0, index)) }))
    this.speech = speech.map((span, index) => {
      const { heardAt } = this.regions[index] as Region
      return { start: heardAt, end: heardAt + lengthOf(span) }
    })
    this.pauses = [...speech, undefined]
      .map((span, index) => ({ start: speech[index - 1]?.end ?? -Infinity, end: span?.start ?? Infinity }))
      .filter((pause) => lengthOf(pause) > 0)
  }

  /** A segment that reaches across a long pause, or is too long, falls apart at the borders of its regions. */
  place(segment: DecodedSegment): DecodedSegment[] {
    const groups = this.groupRegions(segment)
    const placed: DecodedSegment[] = []
    let rest = segment.tokens
    groups.forEach((group, index) => {
      const next = groups[index + 1]?.[0]
      const tokens = rest.slice(0, next ? nearestBreak(rest, next.heardAt) : rest.length)
      rest = rest.slice(tokens.length)
      if (tokens.length === 0) return
      const span = this.betweenPauses(inFile(group, segment))
      placed.push({
        ...segment,
        ...span,
        tokens: tokens.map((token) => ({ ...token, ...within(span, inFile(group, token)) })),
      })
    })
    return placed
  }

  private betweenPauses({ start, end }: Span): Span {
    const first = this.nearestPause(start)?.end ?? start
    // It is never drawn out: a short segment may follow before the pause.
    const last = Math.min(this.nearestPause(end)?.start ?? end, end)
    return first < last ? { start: first, end: last } : { start, end }
  }

  private nearestPause(time: number): Span | undefined {
    const distance = ({ start, end }: Span) => Math.max(start - time, time - end, 0)
    const near = this.pauses.filter((pause) => distance(pause) <= PAUSE_PULL)
    return near.sort((a, b) => distance(a) - distance(b))[0]
  }

  private groupRegions(segment: Span): Region[][] {
    const touched = this.regions.filter(
      (region) => region.heardAt + lengthOf(region) > segment.start && region.heardAt <= segment.end,
    )
    const groups: Region[][] = []
    // The library's times may pass the end of what it heard.
    for (const region of touched.length > 0 ? touched : this.regions.slice(-1)) {
      const group = groups.at(-1)
      const previous = group?.at(-1)
      const isNear = previous && region.start - previous.end <= MAX_PAUSE_IN_SEGMENT
      if (group && isNear && lengthOf(inFile([...group, region], segment)) <= this.maxSegment) group.push(region)
      else groups.push([region])
    }
    return groups
  }
}

/** Times outside the regions move to their edge. */
function inFile(regions: readonly Region[], heard: Span): Span {
  const at = (region: Region, time: number) => region.start + clamp(time - region.heardAt, 0, lengthOf(region))
  const first = regions[0] as Region
  const start = at(regions.findLast((region) => region.heardAt <= heard.start) ?? first, heard.start)
  const end = at(regions.findLast((region) => region.heardAt < heard.end) ?? first, heard.end)
  return { start, end: Math.max(start, end) }
}

function within({ start, end }: Span, token: Span): Span {
  return { start: clamp(token.start, start, end), end: clamp(token.end, start, end) }
}

/** How many of the tokens were spoken before `time`, never parting a word. */
function nearestBreak(tokens: readonly Token[], time: number): number {
  let best = { count: 0, distance: Number.POSITIVE_INFINITY }
  for (let count = 0; count <= tokens.length; count++) {
    const before = tokens[count - 1]
    const after = tokens[count]
    if (before && after && !BEGINS_WORD.test(after.text)) continue
    const isNatural = !before || !after || ENDS_WITH_PUNCTUATION.test(before.text)
    const distance = Math.abs((after?.start ?? before?.end ?? 0) - time) - (isNatural ? PUNCTUATION_PULL : 0)
    if (distance < best.distance) best = { count, distance }
  }
  return best.count
}
