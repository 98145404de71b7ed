import type { RealtimeData } from '@shared/realtime/stream-group'
import {
  appendCommittedText,
  computeRealtimeTextDelta,
  normalizeForComparison,
  normalizeResultText,
} from '@shared/realtime/text'

/** Numbers every session of the process: a late translation finds its line by the commit's id, and no other one. */
let sessionCount = 0

/**
 * An engine revises its guess again and again, and repeats itself where two texts meet. This hands out only what is new:
 * previews without what was committed, and each committed text once. Each session has one of its own.
 */
export class RealtimeTextAggregator {
  private currentPreviewText = ''
  private lastPreviewEmission = ''
  private utteranceCommittedBuffer = ''
  private lastCommittedText = ''
  private allowExactRepeat = false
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
    this.lastCommittedText = added
    this.currentPreviewText = ''
    this.lastPreviewEmission = ''
    this.allowExactRepeat = false
    return { text: added, isNew: true, commitId: `${this.session}-${this.commitCounter++}` }
  }

  /** The next text begins a new utterance. */
  resetUtterance(): void {
    this.currentPreviewText = ''
    this.lastPreviewEmission = ''
    this.utteranceCommittedBuffer = ''
    this.allowExactRepeat = true
  }

  private newPartOf(currentText: string): string {
    return computeRealtimeTextDelta({
      committedTextBuffer: this.utteranceCommittedBuffer,
      lastCommittedText: this.lastCommittedText,
      currentText,
      allowExactRepeat: this.allowExactRepeat,
    })
  }
}
