/** One timed piece of recognised text. Times count 10 ms from the start of the media and may have fractions. */
export interface Segment {
  /** Only live segments have one. */
  id?: string
  text: string
  start: number
  stop: number
  speaker?: string
}

export function sortSegmentsChronologically<S extends Segment>(segments: readonly S[]): S[] {
  return segments.toSorted((a, b) => a.start - b.start || a.stop - b.stop)
}
