const IDEOGRAPHIC = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]$/u
const WORD_END = /[\p{L}\p{N}]$/u
/** They end a sentence with a space, or with a mark of their own. */
const WITHOUT_FULL_STOP =
  /[\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}\p{sc=Tibetan}\p{sc=Devanagari}\p{sc=Bengali}]/u

/**
 * Ends a sentence that the model left open. Prompting the model with punctuated text instead tripled its word errors in
 * short lines.
 */
export function withFullStop(line: string): string {
  if (IDEOGRAPHIC.test(line)) return `${line}。`
  return WORD_END.test(line) && !WITHOUT_FULL_STOP.test(line) ? `${line}.` : line
}
