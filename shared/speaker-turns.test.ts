/*
 * Checks both functions of speaker-turns against one set of turns. Segments count hundredths of a
 * second and turns milliseconds, so 100 to 200 here means 1000 to 2000 there.
 */
import { expect, test } from 'vitest'
import { mapSpeakerTurnsToSegments, normalizeSpeakerDiarizationResultForSegments } from './speaker-turns'

const turns = [
  { speaker: 'B', startMs: 0, endMs: 1500 },
  { speaker: 'A', startMs: 1500, endMs: 3000 },
  { speaker: 'cough', startMs: 2900, endMs: 3000 },
]
const result = {
  speakers: ['cough', 'B'].map((id) => ({ id, label: `Voice ${id}` })),
  turns,
  meta: { speakerCount: 3 },
}
/**
 * Overlaps B and A by 500 ms each; B comes first in the list and wins.
 */
const tied = { start: 100, stop: 200 }
/**
 * Overlaps A by 1500 ms, but B and the cough by only 100.
 */
const mostlyA = { start: 140, stop: 300 }
const touching = { start: 300, stop: 400 }

test('a segment takes the longest overlap, the first among equals, and nothing from a touch', () => {
  expect(Object.fromEntries(mapSpeakerTurnsToSegments([tied, touching, mostlyA], turns))).toEqual({ 0: 'B', 2: 'A' })
})

test('only speakers who own a segment are kept, unless nobody does', () => {
  expect(normalizeSpeakerDiarizationResultForSegments([tied, mostlyA], result)).toEqual({
    speakers: [
      { id: 'A', label: 'A' },
      { id: 'B', label: 'Voice B' },
    ],
    turns: turns.slice(0, 2),
    meta: { speakerCount: 2 },
  })
  // `toBe` asks for the very same object, not an equal copy.
  expect(normalizeSpeakerDiarizationResultForSegments([touching], result)).toBe(result)
})
