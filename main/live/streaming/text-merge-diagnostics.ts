/*
 * Compares what an engine said with what was given on for it, and notes words that come through
 * twice. Each check holds the pair against the last final text and the last preview, then looks
 * for a repeated block inside the given text, and only then remembers the new texts for the next
 * check. Counts grow with each check, but details are kept just for the first finding of each
 * kind, until log() writes them together.
 */
import { OBS_LOGGER } from '@main/core/logger'
import type { StreamBridgeDecodeTrace } from '@main/engines/ml-engine/stream/stream-bridge'
import {
  computeSuffixPrefixOverlap,
  containsCjkCharacter,
  normalizeLooseCjkOverlapText,
  normalizeResultText,
} from '@shared/live/text'

type Phase = 'preview' | 'final'

const EXCERPT_CHARS = 24
const MAX_BLOCK_CHARS = 32
const CONTEXT_CHARS = 6

/**
 * One CJK character anywhere in the text is enough for the lower limit, since such a character
 * says more than a Latin letter.
 */
const leastOverlap = (text: string) => (containsCjkCharacter(text) ? 4 : 6)
const leastBlock = (text: string) => (containsCjkCharacter(text) ? 8 : 12)
const isOneCharacter = (block: string) => /^(\S)\1*$/u.test(block)

interface RepeatedBlock {
  block: string
  first: number
  second: number
}

/** The longest piece that follows itself closely. */
function findRepeatedBlock(text: string): RepeatedBlock | undefined {
  // Sizes fall, so the first hit is the longest. A text shorter than two least blocks never enters
  // the loop: 23 Latin characters give 11, which is below 12.
  for (let size = Math.min(MAX_BLOCK_CHARS, Math.floor(text.length / 2)); size >= leastBlock(text); size--) {
    const seen = new Map<string, number>()
    for (let second = 0; second + size <= text.length; second++) {
      const block = text.slice(second, second + size).trim()
      if (!block || isOneCharacter(block)) continue
      // The map holds a block's first place. With size 12 and first 0, a second place up to 24 is
      // close enough, and overlapping places count too.
      const first = seen.get(block)
      if (first === undefined) seen.set(block, second)
      else if (second - (first + size) <= size) return { block, first, second }
    }
  }
  return undefined
}

/** Whether text that was committed before has come through once more. */
function findBoundaryOverlap(previous: string, incoming: string, emitted: string) {
  const form = normalizeLooseCjkOverlapText(previous)
  const emittedForm = normalizeLooseCjkOverlapText(emitted)
  const incomingOverlapChars = computeSuffixPrefixOverlap(form, normalizeLooseCjkOverlapText(incoming))
  const emittedOverlapChars = computeSuffixPrefixOverlap(form, emittedForm)
  const least = leastOverlap(previous + incoming + emitted)
  if (Math.min(incomingOverlapChars, emittedOverlapChars) < least) return undefined
  // Engines restate themselves, so an overlap alone is no finding. The given text must also be
  // longer than the engine's by the least overlap, or repeat its own start: "abcdefabcdef" has
  // "abcdef" again at 6.
  const hasGrown = emitted.length >= incoming.length + least
  const saysItTwice = emittedForm.indexOf(emittedForm.slice(0, least), least) >= 0
  return hasGrown || saysItTwice ? { incomingOverlapChars, emittedOverlapChars } : undefined
}

/** Watches for text that an engine says twice, and writes one record of it for each session. It changes no text. */
export class TextMergeDiagnostics {
  private boundaryOverlapCount = 0
  private repeatedBlockCount = 0
  private firstBoundaryOverlap?: object
  private firstRepeatedBlock?: object
  private lastPreview = ''
  private lastFinal = ''

  constructor(private readonly context: object) {}

  check(phase: Phase, heard: string, given: string, lastDecodeTrace?: StreamBridgeDecodeTrace): void {
    const [incoming, emitted] = [normalizeResultText(heard), normalizeResultText(given)]
    // The final text is tried first and a hit ends the loop, so one check counts at most one
    // overlap.
    for (const [source, previous] of Object.entries({ lastFinal: this.lastFinal, lastPreview: this.lastPreview })) {
      const overlap = findBoundaryOverlap(previous, incoming, emitted)
      if (!overlap) continue
      this.boundaryOverlapCount++
      const previousTail = previous.slice(-EXCERPT_CHARS)
      const [incomingHead, emittedHead] = [incoming.slice(0, EXCERPT_CHARS), emitted.slice(0, EXCERPT_CHARS)]
      const finding = { phase, source, ...overlap, previousTail, incomingHead, emittedHead, lastDecodeTrace }
      this.firstBoundaryOverlap ??= finding
      break
    }
    const repeated = findRepeatedBlock(normalizeLooseCjkOverlapText(emitted))
    if (repeated) {
      this.repeatedBlockCount++
      const { block: repeatedChunk, first, second } = repeated
      const end = second + repeatedChunk.length + CONTEXT_CHARS
      const emittedExcerpt = emitted.slice(Math.max(0, first - CONTEXT_CHARS), end)
      const repeatDistanceChars = second - first
      this.firstRepeatedBlock ??= { phase, repeatedChunk, repeatDistanceChars, emittedExcerpt, lastDecodeTrace }
    }
    // Set after the comparisons, or a text would be held against itself. A final text clears the
    // preview it replaces.
    this.lastPreview = phase === 'preview' ? heard : ''
    if (phase === 'final') this.lastFinal = given
  }

  log(): void {
    const { boundaryOverlapCount, repeatedBlockCount, firstBoundaryOverlap, firstRepeatedBlock } = this
    if (boundaryOverlapCount + repeatedBlockCount === 0) return
    OBS_LOGGER.info({
      event: 'realtime.sherpa.bridge.diagnostics',
      message: 'Bridge text-merge diagnostics summary',
      context: { ...this.context, boundaryOverlapCount, repeatedBlockCount },
      extra: { firstBoundaryOverlap, firstRepeatedBlock },
    })
  }
}
