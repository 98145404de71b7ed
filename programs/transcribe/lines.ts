import type { DecodedSegment, Token } from '../whisper/library/decoder'
import type { LineRules } from './options'
import { BEGINS_WORD } from './timeline'

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' })

const textOf = (tokens: readonly Token[]) => tokens.map(({ text }) => text).join('')

/** The library breaks lines as well, but counts bytes, and knows no words without blanks between them. */
export function breakLines(segment: DecodedSegment, rules: LineRules | undefined): DecodedSegment[] {
  if (!rules) return [segment]
  const lines: Token[][] = []
  for (const word of rules.keepsWords ? wordsOf(segment.tokens) : segment.tokens.map((token) => [token])) {
    const line = lines.at(-1)
    if (line && textOf([...line, ...word]).trim().length <= rules.maxLength) line.push(...word)
    else lines.push(word)
  }
  const startOf = (index: number) => (index > 0 ? lines[index]?.[0]?.start : segment.start)
  return lines.map((tokens, index) => ({
    ...segment,
    start: startOf(index) ?? segment.start,
    end: startOf(index + 1) ?? segment.end,
    tokens,
  }))
}

/** Punctuation stays with the word before it. */
function wordsOf(tokens: readonly Token[]): Token[][] {
  const starts = new Set([...WORDS.segment(textOf(tokens))].map(({ index }) => index))
  const words: Token[][] = []
  let at = 0
  for (const token of tokens) {
    const word = words.at(-1)
    if (word && !(BEGINS_WORD.test(token.text) && starts.has(at))) word.push(token)
    else words.push([token])
    at += token.text.length
  }
  return words
}
