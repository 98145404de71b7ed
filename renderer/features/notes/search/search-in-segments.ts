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

/** What is left of a text to search. */
const beside = (finished: string, text: string) => (finished ? text.split(finished) : [text])

/** Wherever a text holds `finished`, that is passed over. */
export function searchInSegments(
  segments: readonly Segment[],
  keyword: string,
  caseSensitive = false,
  finished = '',
): SearchResult {
  const pattern = searchPattern(keyword, caseSensitive)
  if (!pattern) return NO_MATCHES
  const result: SearchResult = { matches: [], totalMatchCount: 0 }
  segments.forEach((segment, segmentIndex) => {
    const matchCount = beside(finished, segment.text).flatMap((text) => text.match(pattern) ?? []).length
    if (matchCount === 0) return
    result.matches.push({ segmentIndex, segment, matchCount })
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

/** As the end of a word before, or the start of one behind: ", " for " comma ", "'s " for " is ". */
const JOINS_WORD_BEFORE = /^(?:[\p{Pe}\p{Pf}\p{Pd}.,;:!?…%、。，；：！？]|['’]\p{L}+\s*$)/u
const JOINS_WORD_BEHIND = /[\p{Ps}\p{Pi}\p{Pd}¿¡]$/u

/** Where the keyword has a blank at an end, those in the text stay as they are, whether or not the replacement has one. */
function insertedFor(keyword: string, replacement: string): string {
  const withoutStart = /^\s/.test(keyword) ? replacement.trimStart() : replacement
  return /\s$/.test(keyword) ? withoutStart.trimEnd() : withoutStart
}

/** A replacement that holds the keyword would else be replaced once more: "cat" by "cats", and that by "catss". */
export function finishedBy(keyword: string, caseSensitive: boolean, replacement: string): string {
  const inserted = insertedFor(keyword, replacement)
  return searchPattern(keyword, caseSensitive)?.test(inserted) ? inserted : ''
}

/** Blanks go only before (or after) a mark that is written without, and with a word that is deleted. */
function replacer(keyword: string, caseSensitive: boolean, replacement: string): (text: string) => string {
  const pattern = searchPattern(keyword, caseSensitive)
  if (!pattern) return (text) => text
  const [isStart, isEnd] = [/^\s/.test(keyword), /\s$/.test(keyword)]
  const inserted = insertedFor(keyword, replacement)
  const { source, flags } = pattern
  if (!inserted && (isStart || isEnd)) {
    const deleted = new RegExp(`\\s*${source}(?![\\p{L}\\p{N}])|${source}`, flags)
    return (text) => text.replace(deleted, '').trimStart()
  }
  const before = isStart && JOINS_WORD_BEFORE.test(replacement) ? '\\s*' : ''
  const behind = isEnd && JOINS_WORD_BEHIND.test(replacement) ? '\\s*' : ''
  const replaced = new RegExp(before + source + behind, flags)
  // Given as a function, so that "$&" is inserted as typed.
  return (text) => text.replace(replaced, () => inserted)
}

/** The edits that replace every match in these segments. */
export function replaceMatches(
  matches: SegmentMatch[],
  keyword: string,
  caseSensitive: boolean,
  replacement: string,
  finished = '',
) {
  const replace = replacer(keyword, caseSensitive, replacement)
  return matches.map(({ segment, segmentIndex }) => ({
    index: segmentIndex,
    segment: { ...segment, text: beside(finished, segment.text).map(replace).join(finished) },
  }))
}
