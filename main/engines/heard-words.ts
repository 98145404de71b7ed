import type { RunId } from '@shared/types/events'
import type { Segment } from '@shared/types/segment'

type Listener = (runId: RunId, segments: Segment[]) => void

let listener: Listener | undefined

/** Whoever keeps the words of the runs that windows follow: a window may go at any moment, and its copy with it. */
export function onWordsHeard(keep: Listener): void {
  listener = keep
}

export const passOnWords: Listener = (runId, segments) => listener?.(runId, segments)
