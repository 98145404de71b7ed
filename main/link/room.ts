/*
 * Gives a download a signal that fires once its folder's disk has less free than is reserved, and
 * an error to match.
 */
import { freeBytes, reservedBytes } from '@main/core/free-space'
import { createTaskError, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { WaitsFor } from '@shared/types/record-status'
import { LinkTaskFailure } from './task-failure'

/** Keeps a download from taking the whole disk. */
export async function roomOn(folder: string) {
  const reserved = await reservedBytes(folder)
  const short = new AbortController()
  return {
    isShort: short.signal,
    async look(): Promise<void> {
      // Exactly the reserved amount is still enough. An aborted signal cannot be reset, so room
      // that comes back later does not undo it.
      if ((await freeBytes(folder)) < reserved) short.abort()
    },
    throwIfShort(): void {
      if (!short.signal.aborted) return
      const type = LinkTranscriptionErrorType.Unknown
      throw new LinkTaskFailure(createTaskError({ type, stage: 'download', waitsFor: WaitsFor.Room }))
    },
  }
}
