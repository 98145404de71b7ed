import type { SpeakerDiarizationResult, SpeakerTurn } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

type Timed = Pick<Segment, 'start' | 'stop'>

/** Each segment's speaker by the segment's index: that of the turn which overlaps it most, the first among equals. */
export function mapSpeakerTurnsToSegments(
  segments: readonly Timed[],
  turns: readonly SpeakerTurn[],
): Map<number, string> {
  const byStart = turns.map((turn, order) => ({ ...turn, order, reachMs: 0 })).sort((a, b) => a.startMs - b.startMs)
  let reachMs = Number.NEGATIVE_INFINITY
  for (const turn of byStart) {
    reachMs = Math.max(reachMs, turn.endMs)
    turn.reachMs = reachMs
  }

  const speakers = new Map<number, string>()
  segments.forEach(({ start, stop }, index) => {
    // Segments count hundredths of a second.
    const [startMs, stopMs] = [start * 10, stop * 10]
    let best = { overlap: 0, order: -1 }
    for (let at = firstReaching(byStart, startMs); ; at++) {
      const turn = byStart[at]
      if (!turn || turn.startMs >= stopMs) break
      const overlap = Math.min(stopMs, turn.endMs) - Math.max(startMs, turn.startMs)
      if (overlap < best.overlap || (overlap === best.overlap && turn.order > best.order)) continue
      best = { overlap, order: turn.order }
      speakers.set(index, turn.speaker)
    }
  })
  return speakers
}

/** Every turn before the answered index has ended by `timeMs`. A ten-hour note has too many turns to try them all. */
function firstReaching(turns: readonly { reachMs: number }[], timeMs: number): number {
  let [low, high] = [0, turns.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if ((turns[middle]?.reachMs ?? 0) > timeMs) high = middle
    else low = middle + 1
  }
  return low
}

/** Leaves out the speakers who own no segment, such as a cough that was taken for a voice. */
export function normalizeSpeakerDiarizationResultForSegments(
  segments: readonly Timed[],
  result: SpeakerDiarizationResult,
): SpeakerDiarizationResult {
  const ids = [...new Set(mapSpeakerTurnsToSegments(segments, result.turns).values())].sort()
  if (ids.length === 0) return result
  return {
    ...result,
    speakers: ids.map((id) => result.speakers.find((speaker) => speaker.id === id) ?? { id, label: id }),
    turns: result.turns.filter((turn) => ids.includes(turn.speaker)),
    meta: { ...result.meta, speakerCount: ids.length },
  }
}
