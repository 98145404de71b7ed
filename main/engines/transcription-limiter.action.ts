import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import type { Sender } from '@platform'
import { IpcMainSendType } from '@shared/types/ipc'
import {
  type GlobalTranscriptionLimiter,
  globalTranscriptionLimiter,
  type LimiterStatus,
} from './transcription-limiter'

/** The limiter as pages reach it. They cannot wait for a slot, so they are told when to ask again. */
export class TranscriptionLimiterAction {
  /** For each slot that a page holds, the way to stop watching that page. */
  private readonly watches = new Map<number, () => void>()

  constructor(private readonly limiter: GlobalTranscriptionLimiter) {
    limiter.onCapacityAvailable(() => syncDispatchAction.dispatch(IpcMainSendType.TranscriptionSlotAvailable))
  }

  /** A page that reloads or crashes gives its slots back. */
  acquireSlot(source: string, sender: Sender): number {
    const slotId = sender.isGone() ? 0 : this.limiter.acquireSlot(source)
    if (slotId !== 0)
      this.watches.set(
        slotId,
        sender.onGone(() => this.releaseSlot(slotId)),
      )
    return slotId
  }

  releaseSlot(slotId: number): void {
    this.watches.get(slotId)?.()
    this.watches.delete(slotId)
    this.limiter.releaseSlot(slotId)
  }

  getStatus(): LimiterStatus {
    return this.limiter.getStatus()
  }

  setSharedLimit(limit: number): void {
    this.limiter.setSharedFileLimit(limit)
  }
}

export const transcriptionLimiterAction = new TranscriptionLimiterAction(globalTranscriptionLimiter)
