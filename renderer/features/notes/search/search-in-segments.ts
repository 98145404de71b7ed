import type { Segment } from '@shared/types/segment'
import { searchPattern } from '../transcript/editing/highlighter'

export interface SegmentMatch {
  segmentIndex: number
  segment: Segment
  matchCount: number
}

export interface SearchResult {
  /** One entry for each segment that has the keyword, in order. */
  matches: SegmentMatch[]
  totalMatchCount: number
}

export const NO_MATCHES: SearchResult = { matches: [], totalMatchCount: 0 }

export function searchInSegments(segments: readonly Segment[], keyword: string, caseSensitive = false): SearchResult {
  const pattern = searchPattern(keyword, caseSensitive)
  if (!pattern) return NO_MATCHES
  const result: SearchResult = { matches: [], totalMatchCount: 0 }
  segments.forEach((segment, segmentIndex) => {
    const matchCount = segment.text.match(pattern)?.length ?? 0
    if (matchCount > 0) result.matches.push({ segmentIndex, segment, matchCount })
    result.totalMatchCount += matchCount
  })
  return result
}

/** Matches are numbered from 0, in the order of reading. -1 for a number that no match has. */
export function rowOfMatch({ matches }: SearchResult, matchNumber: number): number {
  let passed = 0
  for (const { segmentIndex, matchCount } of matches) {
    passed += matchCount
    if (matchNumber >= 0 && passed > matchNumber) return segmentIndex
  }
  return -1
}

export const firstMatchOf = ({ matches }: SearchResult, row: number): number =>
  matches.reduce((passed, { segmentIndex, matchCount }) => (segmentIndex < row ? passed + matchCount : passed), 0)

/** The edits that replace every match in these segments. */
export function replaceMatches(matches: SegmentMatch[], keyword: string, caseSensitive: boolean, replacement: string) {
  const pattern = searchPattern(keyword, caseSensitive)
  if (!pattern) return []
  return matches.map(({ segment, segmentIndex }) => ({
    index: segmentIndex,
    // Given as a function, so that "$&" is inserted as typed.
    segment: { ...segment, text: segment.text.replace(pattern, () => replacement) },
  }))
}
