import { lengthOf, quietestPoint, type Span, samplesIn } from '../../common/samples'
import type { Audio } from '../audio'

/** A short piece is joined to a neighbour only across a pause below this. */
const LONGEST_BRIDGED_PAUSE = samplesIn(1000)
/** How long a quiet stretch is looked for when cutting. */
const PAUSE = samplesIn(60)

/** Cuts every span above `longest` at the quietest point of the `searchWindow` before the limit. */
export function splitLong(spans: Span[], audio: Audio, longest: number, searchWindow: number, shortest = 0): Span[] {
  return spans.flatMap(({ start, end }) => {
    const pieces: Span[] = []
    while (end - start > longest) {
      const half = start + Math.ceil(longest / 2)
      const latest = Math.max(half, Math.min(start + longest, end - shortest))
      const earliest = Math.max(half, latest - searchWindow)
      const cut = earliest + quietestPoint(audio.read({ start: earliest, end: latest }), PAUSE)
      pieces.push({ start, end: cut })
      start = cut
    }
    return [...pieces, { start, end }]
  })
}

/** A span below `shortest` joins a close neighbour. */
export function joinShort(spans: Span[], shortest: number, longest: number): Span[] {
  const joined: Span[] = []
  for (const span of spans) {
    const last = joined.at(-1)
    const fits = last && span.start - last.end < LONGEST_BRIDGED_PAUSE && span.end - last.start <= longest
    if (fits && Math.min(lengthOf(last), lengthOf(span)) < shortest) last.end = span.end
    else joined.push({ ...span })
  }
  return joined
}

/** Leaves out the spans below `shortest` that stand alone. One near other speech is part of it. */
export function withoutNoises(spans: Span[], shortest: number): Span[] {
  const areNear = (before?: Span, after?: Span) => before && after && after.start - before.end < LONGEST_BRIDGED_PAUSE
  return spans.filter(
    (span, index) => lengthOf(span) >= shortest || areNear(spans[index - 1], span) || areNear(span, spans[index + 1]),
  )
}

export function startEarlier(spans: Span[], by: number): Span[] {
  return spans.map(({ start, end }, index) => ({ start: Math.max(start - by, spans[index - 1]?.end ?? 0), end }))
}

/** Widens a span at most to the middle of the pauses around it, so that no word is heard twice. */
export function padded(spans: Span[], index: number, padding: number, audioLength: number): Span {
  const { start, end } = spans[index] as Span
  const before = spans[index - 1]
  const after = spans[index + 1]
  return {
    start: Math.max(start - padding, before ? Math.floor((before.end + start) / 2) : 0),
    end: Math.min(end + padding, after ? Math.floor((end + after.start) / 2) : audioLength),
  }
}
