import type { Segment } from '@shared/types/segment'
import { useEffect, useState } from 'react'

/** A move of more seconds than this is a seek, and is taken at once. */
const JUMP_SECONDS = 1

/** The row whose span holds the time, in hundredths of a second. In a gap it is the row that ended before it. */
export function findHighlightIndexBinary(segments: readonly Segment[], time: number): number {
  let [low, high, ended] = [0, segments.length - 1, 0]
  while (low <= high) {
    const middle = (low + high) >> 1
    const { start, stop } = segments[middle] as Segment
    if (time < start) high = middle - 1
    else if (time < stop) return middle
    else {
      ended = middle
      low = middle + 1
    }
  }
  return ended
}

export function useProgressWithDebounce(seconds: number, delayMs = 50): number {
  const [adopted, setAdopted] = useState(seconds)
  // While drawing, so that the lists learn of a seek and of its row together.
  if (Math.abs(seconds - adopted) > JUMP_SECONDS) setAdopted(seconds)
  useEffect(() => {
    const timer = setTimeout(() => setAdopted(seconds), delayMs)
    return () => clearTimeout(timer)
  }, [seconds, delayMs])
  return adopted
}
