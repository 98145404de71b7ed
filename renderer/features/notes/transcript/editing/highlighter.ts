export interface TextChunk {
  chunk: string
  highlighted: boolean
}

export const escapeRegex = (term: string) => term.replace(/[-[\]{}()*+?.,\\^$|#]/g, '\\$&')

/**
 * Matches the terms literally, the longest first; nothing when all are blank. Marks, counts and replacements all go by
 * this pattern, and so agree.
 */
export function searchPattern(terms: string | string[] = [], caseSensitive = false): RegExp | undefined {
  const literals = [terms]
    .flat()
    .map((term) => term.trim())
    .filter(Boolean)
    .sort((a, b) => b.length - a.length)
  if (literals.length === 0) return undefined
  return new RegExp(`(${literals.map(escapeRegex).join('|')})`, caseSensitive ? 'g' : 'gi')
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
