import { statfs } from 'node:fs/promises'
import { createTaskError, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { WaitsFor } from '@shared/types/record-status'
import { LinkTaskFailure } from './task-failure'

/** What a download leaves free for everything else, or half of what there is when less than twice as much is free. */
const RESERVED_BYTES = 50 * 2 ** 20

/** Some network drives don't say. */
export async function freeBytes(folder: string): Promise<number> {
  return statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => Number.POSITIVE_INFINITY,
  )
}

/** Keeps a download from taking the whole disk. */
export async function roomOn(folder: string) {
  const reserved = Math.min(RESERVED_BYTES, (await freeBytes(folder)) / 2)
  const short = new AbortController()
  return {
    isShort: short.signal,
    async look(): Promise<void> {
      if ((await freeBytes(folder)) < reserved) short.abort()
    },
    throwIfShort(): void {
      if (!short.signal.aborted) return
      const type = LinkTranscriptionErrorType.Unknown
      throw new LinkTaskFailure(createTaskError({ type, stage: 'download', waitsFor: WaitsFor.Room }))
    },
  }
}
