import type { Segment } from '@shared/types/segment'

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
