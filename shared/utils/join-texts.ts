/** Scripts that put no blanks between words, with their full-width punctuation. Korean does use blanks. */
export const WRITTEN_WITHOUT_BLANKS =
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}\p{sc=Tibetan}\u3000-\u303F\u30FB\u30FC\uFF00-\uFF9F]/u

/** Joins two texts as their writer would: with one blank, unless a side has one or its script uses none. */
export function joinTexts(first: string, second: string): string {
  const seam = [...first.slice(-2)].slice(-1).concat([...second.slice(0, 2)].slice(0, 1))
  const needsBlank =
    seam.length === 2 && seam.every((character) => !/\s/.test(character) && !WRITTEN_WITHOUT_BLANKS.test(character))
  return needsBlank ? `${first} ${second}` : first + second
}
