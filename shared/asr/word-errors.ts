/** Each insertion, deletion and substitution costs 1. */
export function levenshteinWords(a: readonly string[], b: readonly string[]): number {
  let row = b.map((_, index) => index + 1)
  for (const [i, word] of a.entries()) {
    let diagonal = i
    let left = i + 1
    row = b.map((other, j) => {
      const above = row[j] ?? 0
      left = Math.min(left + 1, above + 1, diagonal + (word === other ? 0 : 1))
      diagonal = above
      return left
    })
  }
  return row.at(-1) ?? a.length
}

/** The share of words that were heard wrongly. It counts words of Latin letters only, and can exceed 1. */
export function computeWER(reference: string, hypothesis: string): number {
  const tokensOf = (text: string) =>
    text
      .toLowerCase()
      .replace(/[^a-z0-9\s]/g, ' ')
      .split(/\s+/)
      .filter(Boolean)
  const expected = tokensOf(reference)
  return expected.length === 0 ? 0 : levenshteinWords(expected, tokensOf(hypothesis)) / expected.length
}
