import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { DownloadErrorKind, DownloadResult } from '@shared/types/download'
import { Attempt } from './attempt'
import { CANCELLED, FINISHED, failureOf, isLocalFailure, isRetryable } from './failures'
import { PartialFile } from './partial-file'
import type { Transfer, TransferResult } from './types'

const FIRST_PAUSE_MS = 2000
const LONGEST_PAUSE_MS = 30_000
/** Whoever has no connection should not wait for long to read it. One that has just gone may be back by then. */
const ATTEMPTS_OFFLINE = 2

/**
 * Fetches one file from the first source that delivers it, resuming what an earlier attempt, source or download left.
 * The final path only ever holds a checked file. A failed download is an answer, not an exception.
 */
export async function download(transfer: Transfer): Promise<TransferResult> {
  const { sources, finalPath, settings, note } = transfer
  try {
    await mkdir(dirname(finalPath), { recursive: true })
  } catch (error) {
    note?.('Failed to create directory')
    return failureOf(error, settings)
  }

  let outcome: TransferResult = {
    result: DownloadResult.Failed,
    errorKey: DownloadErrorKind.SourceUnavailable,
    details: 'All download sources failed',
  }
  for (const [sourceIndex, sourceUrl] of sources.entries()) {
    note?.(`Trying source ${sourceIndex + 1}/${sources.length} ${sourceUrl}`)
    outcome = { ...(await downloadSingleSource(sourceUrl, transfer)), sourceUrl, sourceIndex }
    if (outcome.result !== DownloadResult.Failed) break
    note?.(`Source ${sourceIndex + 1} failed: ${outcome.details}`)
    if (isLocalFailure(outcome.errorKey) || outcome.isOffline) break
  }
  return outcome
}

/** Only attempts that bring nothing new are counted: a bad line may break off as often as it likes. */
async function downloadSingleSource(url: string, transfer: Transfer): Promise<TransferResult> {
  const { settings, signal } = transfer
  const partial = new PartialFile(transfer.finalPath)
  const bytesBefore = await partial.size()
  let mostBytes = bytesBefore
  for (let attempt = 1; !signal?.aborted; attempt++) {
    try {
      await downloadSingleAttempt(url, partial, transfer)
      return FINISHED
    } catch (error) {
      if (!settings.continueDownloads) await partial.discard()
      const failure = failureOf(error, settings, url)
      const bytes = await partial.size()
      if (bytes > mostBytes) attempt = 0
      mostBytes = Math.max(mostBytes, bytes)
      const hasNeverBeenOnline = failure.isOffline && mostBytes === bytesBefore
      const mostAttempts = Math.min(settings.maxRetryAttempts || 1, hasNeverBeenOnline ? ATTEMPTS_OFFLINE : Infinity)
      const isLast = attempt >= mostAttempts || !isRetryable(failure)
      if (isLast && !signal?.aborted) return failure
      // A line that has just gone is seldom back at once.
      await sleep(Math.min(FIRST_PAUSE_MS * 4 ** (attempt - 1), LONGEST_PAUSE_MS), undefined, { signal }).catch(
        () => {},
      )
    }
  }
  return CANCELLED
}

/** Bytes on disk that belong to another file cost no attempt: it starts again without them. */
async function downloadSingleAttempt(url: string, partial: PartialFile, transfer: Transfer): Promise<void> {
  if ((await new Attempt(url, partial, transfer).run()) === 'finished') return
  transfer.note?.('The partial file does not belong to this download; starting again')
  await partial.discard()
  await new Attempt(url, partial, { ...transfer, settings: { ...transfer.settings, continueDownloads: false } }).run()
}
