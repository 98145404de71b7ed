import { getDownloadStoreState, isDownloadRunning } from '@renderer/store/download.store'
import type { DownloadProgressEvent } from '@shared/types/download'

const FLUSH_DELAY_MS = 200

/** Brings progress events into the store, in batches, so that screens redraw five times a second at most. */
export class ProgressFeed {
  private readonly pending = new Map<string, DownloadProgressEvent>()
  private timer?: ReturnType<typeof setTimeout>

  receive(event: DownloadProgressEvent): void {
    const { tag, percentage } = event
    const { actions, taskPhaseMap } = getDownloadStoreState()
    if (!isDownloadRunning(tag)) return
    this.pending.set(tag, event)
    if (percentage >= 100) {
      this.flushOne(tag)
      actions.setTaskPhase(tag, 'postProcessing')
      return
    }
    if (percentage > 0 && taskPhaseMap[tag] !== 'downloading') actions.setTaskPhase(tag, 'downloading')
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      for (const waiting of this.pending.keys()) this.flushOne(waiting)
    }, FLUSH_DELAY_MS)
  }

  /** Also called when a download has answered, so that its history entry keeps the last percentage. */
  flushOne(tag: string): void {
    const event = this.pending.get(tag)
    this.pending.delete(tag)
    if (!event || !isDownloadRunning(tag)) return
    const { actions } = getDownloadStoreState()
    actions.updateProgress(tag, event)
    actions.setHistoryProgress(tag, event.percentage)
  }

  stop(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    this.pending.clear()
  }
}
