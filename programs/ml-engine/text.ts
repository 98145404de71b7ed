const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]/u

/** Joins with blanks, except between Chinese or Japanese characters. */
export function joinTexts(texts: readonly string[]): string {
  const parts = texts.filter(Boolean)
  return parts
    .map((text, index) => {
      const before = parts[index - 1]?.at(-1)
      return !before || (UNSPACED.test(before) && UNSPACED.test(text.charAt(0))) ? text : ` ${text}`
    })
    .join('')
}
