const isHighSurrogate = (text: string, index: number) => /[\uD800-\uDBFF]/.test(text.charAt(index))

/** Slices of exactly `longest` code units, or one less where a character of two units would be torn. */
export function splitLongText(text: string, longest: number): string[] {
  const slices: string[] = []
  let start = 0
  do {
    const end = start + longest
    const cut = end < text.length && longest > 1 && isHighSurrogate(text, end - 1) ? end - 1 : end
    slices.push(text.slice(start, cut))
    start = cut
  } while (start < text.length)
  return slices
}

/** Pieces of at most `longest` code units, cut behind a blank where there is one. Together they are the whole text. */
export function cutAtBlanks(text: string, longest: number): string[] {
  const pieces: string[] = []
  let rest = text
  while (rest.length > longest) {
    const blank = rest.slice(0, longest).search(/\s\S*$/)
    const piece = blank > 0 ? rest.slice(0, blank + 1) : (splitLongText(rest, longest)[0] as string)
    pieces.push(piece)
    rest = rest.slice(piece.length)
  }
  return [...pieces, rest]
}
