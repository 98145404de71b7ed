import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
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
    if (slotId === 0) return 0
    const stopWatching = sender.onGone(() => this.releaseSlot(slotId))
    this.watches.set(slotId, stopWatching)
    return slotId
  }

  /** Slots that the main process holds for itself are out of a page's reach. */
  releaseSlot(slotId: number): void {
    this.watches.get(slotId)?.()
    if (this.watches.delete(slotId)) this.limiter.releaseSlot(slotId)
    else OBS_LOGGER.warn({ event: 'global-limiter.release', message: 'Slot not found', context: { slotId } })
  }

  getStatus(): LimiterStatus {
    return this.limiter.getStatus()
  }

  setSharedLimit(limit: number): void {
    this.limiter.setSharedFileLimit(limit)
  }
}

export const transcriptionLimiterAction = new TranscriptionLimiterAction(globalTranscriptionLimiter)
