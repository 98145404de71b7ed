import { joinSamples, samplesIn } from '../../common/samples'
import type { Line } from './line-cutters'

/** A decode of up to this much takes little longer than one of a word. */
const LONGEST = samplesIn(15_000)
/** After a longer pause, words have a time of their own. */
const LONGEST_PAUSE = samplesIn(3000)
/** Keeps the last word of a line apart from the first of the next. */
const BREATH = samplesIn(300)

export interface FinishedLine {
  span: Line
  samples: Float32Array
  /** Where the line begins, and how much of all the sound so far needs no more hearing, in samples. */
  begun: number
  heard: number
}

/** Makes one line of the first ones that wait, so that a computer which is late catches up. */
export function joinLateLines([first, ...others]: readonly [FinishedLine, ...FinishedLine[]]) {
  let [line, count] = [first, 1]
  for (const next of others) {
    const pause = next.span.start - line.span.end
    const breath = new Float32Array(Math.min(Math.max(0, pause), BREATH))
    // After a cut in speech, a line begins with the end of the one before.
    const added = next.samples.subarray(Math.max(0, -pause))
    if (pause > LONGEST_PAUSE || line.samples.length + breath.length + added.length > LONGEST) break
    const span = { ...next.span, start: first.span.start }
    line = { ...next, span, samples: joinSamples(joinSamples(line.samples, breath), added), begun: first.begun }
    count++
  }
  return { line, count }
}
