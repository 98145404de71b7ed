import type { RealtimeData } from '@shared/live/stream-group'
import {
  appendCommittedText,
  computeRealtimeTextDelta,
  normalizeForComparison,
  normalizeResultText,
} from '@shared/live/text'

/** Numbers every session of the process: a late translation finds its line by the commit's id, and no other one. */
let sessionCount = 0

/**
 * An engine revises its guess of an utterance again and again. This hands out only what is new: previews without what was
 * committed, and each committed text once. A new utterance is all new, also when it begins with the words that ended the
 * one before. Each session has one of its own.
 */
export class RealtimeTextAggregator {
  private currentPreviewText = ''
  private lastPreviewEmission = ''
  private utteranceCommittedBuffer = ''
  private commitCounter = 0
  private readonly session = sessionCount++

  pushPreview(text: string): RealtimeData | undefined {
    const preview = normalizeResultText(text)
    if (!preview) return undefined
    this.currentPreviewText = preview
    const shown = this.newPartOf(preview)
    if (!shown || normalizeForComparison(shown) === normalizeForComparison(this.lastPreviewEmission)) return undefined
    this.lastPreviewEmission = shown
    return { text: shown, isNew: false }
  }

  /** Without a text, what was last previewed is final. */
  pushFinal(text?: string): RealtimeData | undefined {
    const added = this.newPartOf(normalizeResultText(text) || this.currentPreviewText)
    if (!added) return undefined
    this.utteranceCommittedBuffer = appendCommittedText(this.utteranceCommittedBuffer, added)
    this.currentPreviewText = ''
    this.lastPreviewEmission = ''
    return { text: added, isNew: true, commitId: `${this.session}-${this.commitCounter++}` }
  }

  /** The next text begins a new utterance. */
  resetUtterance(): void {
    this.currentPreviewText = ''
    this.lastPreviewEmission = ''
    this.utteranceCommittedBuffer = ''
  }

  private newPartOf(currentText: string): string {
    return computeRealtimeTextDelta(this.utteranceCommittedBuffer, currentText)
  }
}
