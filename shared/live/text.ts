/** What ends a text without changing what it says. */
const COMPARISON_MARKS = /[，。！？；：、…,.!?;:]/
const TRAILING_MARKS = /[，。！？；：、…,.!?;:]+$/
const CJK = /[\u3400-\u9fff]/
const ERHUA = '儿'

export const containsCjkCharacter = (text: string) => CJK.test(text)

/** The normal form of recognised text: single blanks, and none where Chinese has none. */
export function normalizeResultText(text: unknown): string {
  if (typeof text !== 'string') return ''
  return text
    .replace(/\s{2,}/g, ' ')
    .trim()
    .replace(/(?<=[\u3400-\u9fff])\s+(?=[\u3400-\u9fff])/g, '')
    .replace(/\s+(?=[，。！？；：])/g, '')
    .replace(/(?<=[，。！？；：])\s+/g, '')
}

export const normalizeForComparison = (text: unknown) =>
  typeof text === 'string' ? text.replace(TRAILING_MARKS, '') : ''

function largestOverlap(base: string, next: string, mayCut: (length: number) => boolean): number {
  for (let length = Math.min(base.length, next.length); length > 0; length--) {
    if (base.endsWith(next.slice(0, length)) && mayCut(length)) return length
  }
  return 0
}

/** How much of the end of one text is the beginning of the other. */
export const computeSuffixPrefixOverlap = (base: string, next: string) => largestOverlap(base, next, () => true)

/** Letters and digits of scripts that put blanks between words. */
const SPACED_WORD =
  /^(?![\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Laoo}\p{sc=Khmr}\p{sc=Mymr}])[\p{L}\p{N}\p{M}'’]/u

const isInsideWord = (text: string, at: number) =>
  at > 0 && at < text.length && SPACED_WORD.test(text.slice(at - 1)) && SPACED_WORD.test(text.slice(at))

/** The same, but no word is cut: "here" and "everything" share a letter, and nothing that was said twice. */
const computeWordOverlap = (base: string, next: string) =>
  largestOverlap(base, next, (length) => !isInsideWord(base, base.length - length) && !isInsideWord(next, length))

export const normalizeOverlapToken = (token: string) =>
  token.replace(/^[^A-Za-z0-9']+|[^A-Za-z0-9']+$/g, '').toLowerCase()

/** Whether a "儿" only colours the character before it. */
const isErhua = (text: string, at: number) =>
  text[at] === ERHUA && CJK.test(text[at - 1] ?? '') && CJK.test(text[at + 1] ?? '')

export function normalizeLooseCjkOverlapText(text: string): string {
  const strict = normalizeForComparison(normalizeResultText(text))
  return strict.replace(/([\u3400-\u9fff])儿(?=[\u3400-\u9fff])/g, '$1')
}

/** Where in the text the given number of characters that count for the loose form ends. */
export function resolveLooseCjkPrefixTrimLength(currentText: string, overlapLength: number): number {
  if (overlapLength <= 0) return 0
  const text = normalizeResultText(currentText)
  let counted = 0
  for (let at = 0; at < text.length; at++) {
    const unit = text[at] ?? ''
    if (/\s/.test(unit) || COMPARISON_MARKS.test(unit) || isErhua(text, at)) continue
    if (++counted === overlapLength) return at + 1
  }
  return 0
}

export function computeLooseCjkPrefixTrimLength(lastText: string, currentText: string): number {
  const overlap = computeSuffixPrefixOverlap(
    normalizeLooseCjkOverlapText(lastText),
    normalizeLooseCjkOverlapText(currentText),
  )
  return resolveLooseCjkPrefixTrimLength(currentText, overlap)
}

function trimCjkOverlap(lastText: string, currentText: string): string {
  const current = normalizeResultText(currentText)
  const overlap = computeSuffixPrefixOverlap(
    normalizeForComparison(normalizeResultText(lastText)),
    normalizeForComparison(current),
  )
  const length = overlap || computeLooseCjkPrefixTrimLength(lastText, current)
  return length > 0 ? current.slice(length).trim() : currentText
}

/** For a line whose beginning was heard with the end of the one before, too. Others may well repeat a word. */
export function trimLeadingCommitOverlap(lastText: string, currentText: string): string {
  if (!lastText || !currentText) return currentText
  if (containsCjkCharacter(lastText + currentText)) return trimCjkOverlap(lastText, currentText)
  const tokensOf = (text: string) => text.split(/\s+/).filter(Boolean)
  const [last, current] = [tokensOf(lastText).map(normalizeOverlapToken), tokensOf(currentText)]
  const beginning = current.map(normalizeOverlapToken)
  let size = Math.min(last.length, current.length)
  while (size > 0 && !beginning.slice(0, size).every((word, at) => word && word === last.at(at - size))) size--
  if (size === 0) return currentText
  const rest = current.slice(size).join(' ').trim()
  const plain = (text: string) => normalizeForComparison(text).toLowerCase()
  return plain(rest) === plain(lastText) ? '' : rest
}

const LOOK_BACK = 64

/** What of an utterance's current text was not committed before. */
export function computeRealtimeTextDelta(committedText: string, currentText: string): string {
  const text = normalizeResultText(currentText)
  const buffer = normalizeResultText(committedText)
  if (!text || !buffer) return text
  if (text.startsWith(buffer)) return normalizeResultText(text.slice(buffer.length))
  const overlap = computeWordOverlap(buffer, text)
  if (overlap > 0) return normalizeResultText(text.slice(overlap))
  const tail = buffer.slice(-LOOK_BACK)
  const found = text.indexOf(tail)
  return found >= 0 ? normalizeResultText(text.slice(found + tail.length)) : text
}

/** "don" and "'t" are one word that came in two pieces. */
const continuesWord = (base: string, append: string) =>
  /[A-Za-z0-9']$/.test(base) && /^[A-Za-z0-9']/.test(append) && !/\s/.test(append) && append.length <= 4

export function appendCommittedText(base: string, append: string): string {
  const [before, added] = [normalizeResultText(base), normalizeResultText(append)]
  if (!before || !added) return before || added
  const overlap = computeWordOverlap(before, added)
  const joint = overlap > 0 || containsCjkCharacter(before + added) || continuesWord(before, added) ? '' : ' '
  return normalizeResultText(before + joint + added.slice(overlap))
}
