import { WRITTEN_WITHOUT_BLANKS } from '@shared/utils/join-texts'

export interface TextChunk {
  chunk: string
  highlighted: boolean
}

const escapeRegex = (term: string) => term.replace(/[[\]{}()*+?.\\^$|]/g, '\\$&')

/** These may stand between a word and its blank. In "C#", "and/or" and "5%" the sign is part of the word. */
const MARKS = '(?:(?![#%&@*/\\\\_])\\p{P})*'
const GAP = `\\s|[—–…]|${WRITTEN_WITHOUT_BLANKS.source}`
const WORD_STARTS = `(?<=(?:^|${GAP})${MARKS})`
const WORD_ENDS = `(?=${MARKS}(?:$|${GAP}))`

/** A blank at an end asks for a whole word, and is itself not part of the match. */
function sourceOf(term: string, caseSensitive: boolean): string {
  const literal = escapeRegex(term.trim())
  // No pattern knows that the Turkish "İ" is a capital "i".
  const letters = caseSensitive ? literal : literal.replace(/[iİ]/gi, '[iİ]')
  return [/^\s/.test(term) && WORD_STARTS, letters, /\s$/.test(term) && WORD_ENDS].filter(Boolean).join('')
}

/**
 * Matches the terms literally, the longest first; nothing when all are blank. Marks, counts and replacements all go by
 * this pattern, and so agree.
 */
export function searchPattern(terms: string | string[] = [], caseSensitive = false): RegExp | undefined {
  const literals = [terms]
    .flat()
    .filter((term) => term.trim())
    .sort((a, b) => b.trim().length - a.trim().length)
  if (literals.length === 0) return undefined
  return new RegExp(
    `(${literals.map((term) => sourceOf(term, caseSensitive)).join('|')})`,
    caseSensitive ? 'gu' : 'giu',
  )
}

export function highlighter(text: string, terms?: string | string[], caseSensitive = false): TextChunk[] {
  const pattern = searchPattern(terms, caseSensitive)
  if (!pattern) return [{ chunk: text, highlighted: false }]
  // Splitting at a group puts the matches at the odd places.
  return text
    .split(pattern)
    .map((chunk, place) => ({ chunk, highlighted: place % 2 === 1 }))
    .filter(({ chunk }) => chunk)
}
