/*
 * Hands out numbered slots to transcriptions, under one overall maximum and a lower, configurable
 * limit for file sources. A released slot or a raised limit emits one event, on which every waiter
 * tries to acquire for itself. Acquiring, releasing and waking are synchronous, so nobody can slip
 * in between a check and the taking of a slot. The map of held slots is the single source for all
 * counts.
 */
import { EventEmitter } from 'node:events'
import { stayAwakeFor } from '@main/core/awake'
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'

const MAX_SLOTS = 10
const FILE_SOURCES = ['batch', 'link', 'watch']
const LIMIT_KEY = 'defaultFileTranscriptionConcurrentLimit'
const CAPACITY_AVAILABLE = 'capacity-available'

export interface LimiterStatus {
  active: number
  max: number
  available: number
  /** Without the slots of watched folders, which nevertheless count when a slot is asked for. */
  fileActive: number
  fileMax: number
  fileAvailable: number
  /** `link` also counts sources that are none of the three. */
  bySource: { batch: number; watch: number; link: number }
}

/**
 * Anything that is no number, and anything below 1, becomes 1: undefined gives NaN and then 1, and
 * 2.7 gives 2. The upper bound is applied where the limit is read.
 */
const toLimit = (value: unknown) => Math.max(1, Math.floor(Number(value)) || 1)

/** Bounds how many transcriptions run at once, whoever starts them. Slot 0 stands for no slot. */
export class GlobalTranscriptionLimiter {
  /** The source that holds each slot, by the text of its id. */
  private readonly slots = new Map<string, string>()
  /**
   * Every waiter is a listener, and Node would warn of a leak beyond ten; 0 lifts that bound.
   */
  private readonly events = new EventEmitter().setMaxListeners(0)
  /**
   * Ids are never used twice, so a late second release cannot free a slot that somebody else holds
   * by now.
   */
  private nextSlotId = 1

  acquireSlot(source: string): number {
    // Counted apart from the status, whose fileActive leaves out watched folders. With a limit of
    // 2, one batch and one watch slot refuse a third file, while the status still shows one
    // available.
    const fileActive = this.count(...FILE_SOURCES)
    const { active, max, fileMax } = this.getStatus()
    if (FILE_SOURCES.includes(source) && fileActive >= fileMax) {
      log('acquire', 'No available shared file slots', { source, fileActive, fileMax })
      return 0
    }
    if (!this.hasCapacity()) {
      log('acquire', 'No available slots', { active, max })
      return 0
    }
    const slotId = this.nextSlotId++
    this.slots.set(String(slotId), source)
    stayAwakeFor(this, true)
    log('acquire', 'Slot acquired', { slotId, source, active: this.slots.size, max })
    return slotId
  }

  /** Waiters are served in the order of their coming, and before anybody who asks later. */
  waitForSlot(source: string, { signal }: { signal?: AbortSignal } = {}): Promise<number> {
    return new Promise((resolve, reject) => {
      // Both listeners go together. A served waiter that stayed subscribed would take another slot
      // at the next event, and nobody would release it.
      const leave = () => {
        this.events.off(CAPACITY_AVAILABLE, tryToAcquire)
        signal?.removeEventListener('abort', giveUp)
      }
      const tryToAcquire = () => {
        const slotId = this.acquireSlot(source)
        if (slotId === 0) return
        leave()
        resolve(slotId)
      }
      const giveUp = () => {
        leave()
        reject(new Error('slot-wait-aborted'))
      }
      // A signal that has already aborted sends no further event, so it has to be asked here.
      if (signal?.aborted) return giveUp()
      this.events.on(CAPACITY_AVAILABLE, tryToAcquire)
      signal?.addEventListener('abort', giveUp)
      // The first try comes after subscribing, so that a success at once also removes the
      // listeners. Listeners are called in the order in which they were added, which gives waiters
      // their turn.
      tryToAcquire()
    })
  }

  releaseSlot(slotId: number): void {
    if (!this.slots.delete(String(slotId))) {
      OBS_LOGGER.warn({ event: 'global-limiter.release', message: 'Slot not found', context: { slotId } })
      return
    }
    stayAwakeFor(this, this.slots.size > 0)
    log('release', 'Slot released', { slotId, active: this.slots.size, max: MAX_SLOTS })
    // Waiters acquire within this call, so the slot must be out of the map by now.
    this.events.emit(CAPACITY_AVAILABLE)
  }

  setSharedFileLimit(limit?: number): void {
    const before = this.getStatus()
    configStore.setValue(LIMIT_KEY, toLimit(limit))
    const { fileMax, fileAvailable } = this.getStatus()
    const context = { previousLimit: before.fileMax, nextLimit: fileMax, fileAvailable }
    log('shared-limit.update', 'Shared file transcription limit updated', context)
    // One event can serve several waiters: raising the limit from 1 to 3 with one batch slot held
    // lets two more files in. Lowering it takes no held slot away.
    if (fileAvailable > before.fileAvailable) this.events.emit(CAPACITY_AVAILABLE)
  }

  onCapacityAvailable(listener: () => void): void {
    this.events.on(CAPACITY_AVAILABLE, listener)
  }

  getStatus(): LimiterStatus {
    const active = this.slots.size
    const [batch, watch] = [this.count('batch'), this.count('watch')]
    const fileActive = active - watch
    // Read from the store at each call, so a changed setting counts at once; a stored 50 still
    // gives 10.
    const fileMax = Math.min(MAX_SLOTS, toLimit(configStore.getValue(LIMIT_KEY)))
    return {
      active,
      max: MAX_SLOTS,
      available: Math.max(0, MAX_SLOTS - active),
      fileActive,
      fileMax,
      fileAvailable: Math.max(0, fileMax - fileActive),
      bySource: { batch, watch, link: fileActive - batch },
    }
  }

  /** Does not consider the limit on files. */
  hasCapacity(): boolean {
    return this.slots.size < MAX_SLOTS
  }

  private count(...sources: string[]): number {
    return [...this.slots.values()].filter((source) => sources.includes(source)).length
  }
}

export const globalTranscriptionLimiter = new GlobalTranscriptionLimiter()

function log(step: string, message: string, context: Record<string, unknown>): void {
  OBS_LOGGER.debug({ event: `global-limiter.${step}`, message, context })
}
