import type { SpeakerDiarizationResult, SpeakerTurn } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

type Timed = Pick<Segment, 'start' | 'stop'>

/** Each segment's speaker by the segment's index: that of the turn which overlaps it most, the first among equals. */
export function mapSpeakerTurnsToSegments(
  segments: readonly Timed[],
  turns: readonly SpeakerTurn[],
): Map<number, string> {
  const speakers = new Map<number, string>()
  segments.forEach(({ start, stop }, index) => {
    let longest = 0
    for (const turn of turns) {
      // Segments count hundredths of a second.
      const overlap = Math.min(stop * 10, turn.endMs) - Math.max(start * 10, turn.startMs)
      if (overlap <= longest) continue
      longest = overlap
      speakers.set(index, turn.speaker)
    }
  })
  return speakers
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
