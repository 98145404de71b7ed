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
  const bounds = [...lines.map(([first], index) => (index > 0 && first?.start) || segment.start), segment.end]
  const isTimed = bounds.every((bound, index) => index === 0 || bound > (bounds[index - 1] as number))
  const times = isTimed ? bounds : sharesOf(segment, lines)
  return lines.map((tokens, index) => ({
    ...segment,
    start: times[index] as number,
    end: times[index + 1] as number,
    tokens,
  }))
}

/** Now and then the model gives several words one time. A line of such words would never show, so each gets its share. */
function sharesOf({ start, end, tokens }: DecodedSegment, lines: readonly Token[][]): number[] {
  const before = lines.map((_, index) => textOf(lines.slice(0, index).flat()).length)
  return [...before.map((length) => start + ((end - start) * length) / textOf(tokens).length), end]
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
