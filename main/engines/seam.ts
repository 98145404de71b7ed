import { LEVELS_PER_SECOND, readLevels } from '@main/converter/loudness'
import type { Segment } from '@shared/types/segment'

// Where a row ends is only roughly known, and often lies within the next word. So a sound is taken up again in a pause,
// at the price of hearing up to half a minute once more. All times count 10 ms, as those of the segments do.

export const LONGEST_WAY_BACK = 3000
/** So far from the end of its row a pause may lie. */
const REACH = 80
/** Surely no mere "t" or "p". */
const CLEAR_PAUSE = 50
const SHORTEST_PAUSE = 10
/** Below the loud parts. */
const QUIETER_BY_DECIBELS = 20
const PER_LEVEL = 100 / LEVELS_PER_SECOND

export interface Seam {
  /** The rows before it. */
  segments: Segment[]
  at: number
}

/** Takes the latest row that a clear pause follows, or the one before the longest pause. */
export async function findSeam(heard: Segment[], audioPath: string, signal?: AbortSignal): Promise<Seam> {
  const end = heard.at(-1)?.stop ?? 0
  const start = Math.max(0, end - LONGEST_WAY_BACK - REACH)
  const levels = await readLevels(audioPath, { start: start / 100, end: (end + REACH) / 100 }, signal)
  return chooseSeam(heard, levels, start)
}

export function chooseSeam(heard: Segment[], levels: number[], start: number): Seam {
  const end = heard.at(-1)?.stop ?? 0
  const loud = levels.toSorted((a, b) => a - b)[Math.floor(levels.length * 0.9)] ?? 0
  const isQuiet = levels.map((level) => level < loud - QUIETER_BY_DECIBELS)
  const levelAt = (time: number) => Math.max(0, Math.round((time - start) / PER_LEVEL))
  let best = { count: heard.length, at: end, length: SHORTEST_PAUSE }
  for (let count = heard.length; count > 0 && best.length < CLEAR_PAUSE; count--) {
    const row = heard[count - 1] as Segment
    if (end - row.stop > LONGEST_WAY_BACK) break
    // Not as far as the pause on the other side of a short row.
    const from = Math.max(row.stop - REACH, (row.start + row.stop) / 2)
    const next = heard[count]
    const to = Math.min(row.stop + REACH, next ? (next.start + next.stop) / 2 : Number.POSITIVE_INFINITY)
    const pause = longestRun(isQuiet, levelAt(from), levelAt(to))
    const length = (pause.end - pause.start) * PER_LEVEL
    const at = start + ((pause.start + pause.end) / 2) * PER_LEVEL
    if (length > best.length) best = { count, at, length }
  }
  const segments = heard.slice(0, best.count).map((row) => ({ ...row, stop: Math.min(row.stop, best.at) }))
  return { segments, at: best.at }
}

/** The longest row of yeses between two places; the later place is not part of it. */
function longestRun(answers: boolean[], from: number, to: number): { start: number; end: number } {
  let longest = { start: from, end: from }
  let start = from
  for (let place = from; place < Math.min(to, answers.length); place++) {
    if (!answers[place]) start = place + 1
    else if (place + 1 - start > longest.end - longest.start) longest = { start, end: place + 1 }
  }
  return longest
}
