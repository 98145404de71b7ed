import { OBS_LOGGER } from '@main/core/logger'
import { onWordsHeard } from '@main/engines/heard-words'
import { type Segment, sortSegmentsChronologically } from '@shared/types/segment'
import { findRun, storeHeard } from './run-rows'

/** So much of a run is lost at most when the whole application dies. */
const STORE_HEARD_MS = 10_000

const heard = new Map<number, Segment[]>()
let timer: NodeJS.Timeout | undefined

const reachOf = (segments: readonly Segment[]) => segments.reduce((latest, { stop }) => Math.max(latest, stop), 0)

/** A run that begins anew has fewer words at first than its earlier try, which then stays. */
export function furthest(stored: Segment[], now: Segment[]): Segment[] {
  return reachOf(stored) > reachOf(now) ? stored : now
}

/** Earlier versions let rows be edited while later ones were still to come. */
export function withLaterRows(edited: Segment[], heard: Segment[]): Segment[] {
  const reach = reachOf(edited)
  return [...edited, ...heard.filter(({ stop }) => stop > reach)]
}

export function storeKeptWords(): void {
  clearTimeout(timer)
  timer = undefined
  for (const [runId, segments] of heard) {
    const run = findRun(runId)
    if (!run || run.endDate) heard.delete(runId)
    else storeHeard(runId, furthest(run.transcripts, sortSegmentsChronologically(segments)))
  }
}

export const forgetKeptWords = (runId: number) => void heard.delete(runId)

onWordsHeard((runId, segments) => {
  const kept = heard.get(Number(runId)) ?? []
  for (const { text, start, stop } of segments) kept.push({ text, start, stop })
  heard.set(Number(runId), kept)
  timer ??= setTimeout(() => {
    try {
      storeKeptWords()
    } catch (error) {
      // They stay here, and go with the next words.
      OBS_LOGGER.warn({ event: 'run-history.kept-words', message: 'Not stored', extra: { error: String(error) } })
    }
  }, STORE_HEARD_MS).unref()
})
