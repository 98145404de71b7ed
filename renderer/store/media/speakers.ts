import { mapSpeakerTurnsToSegments } from '@shared/speaker-turns'
import type { SpeakerDiarizationResult } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

/** A segment that no turn overlaps stays the same object, and so does a list of only such segments. */
export function applySpeakerDiarizationToSegments(
  segments: Segment[],
  result?: SpeakerDiarizationResult | null,
): Segment[] {
  if (!result?.turns?.length) return segments
  const speakers = mapSpeakerTurnsToSegments(segments, result.turns)
  if (speakers.size === 0) return segments
  return segments.map((segment, index) => {
    const speaker = speakers.get(index)
    return speaker ? { ...segment, speaker } : segment
  })
}

export function extractSpeakerIndex(speakerId: string): number | null {
  const digits = speakerId.match(/\d+/g)?.at(-1)
  return digits === undefined ? null : Number(digits)
}

/** Engines count speakers from 0, people from 1: "spk_00" is "S1". */
export function formatSpeakerBadgeLabel(speakerId: string): string {
  const index = extractSpeakerIndex(speakerId)
  return index === null ? speakerId : `S${index + 1}`
}
