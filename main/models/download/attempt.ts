import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { DownloadErrorKind } from '@shared/types/download'
import { DownloadError, resolveDownloadTimeoutMs } from './failures'
import type { Origin, PartialFile } from './partial-file'
import { ProgressMeter } from './progress-meter'
import { Room } from './room'
import { createRequestWithRedirects, isWebPage, rangeStartOf, refusalOf, type SourceAnswer } from './source-answer'
import type { Transfer } from './types'

const ONE_MEGABYTE = 1_048_576

/** One request to one source, from the first byte on disk to the finished file. Failures are thrown. */
export class Attempt {
  private readonly connection = new AbortController()
  private readonly signal: AbortSignal
  /** Until then the speed limit allows for what has come. */
  private paidUntil = performance.now()

  constructor(
    private readonly url: string,
    private readonly partial: PartialFile,
    private readonly transfer: Transfer,
  ) {
    this.signal = AbortSignal.any([this.connection.signal, ...(transfer.signal ? [transfer.signal] : [])])
  }

  /** Answers "stale" when the bytes on disk turn out not to belong to the source's file. */
  async run(): Promise<'finished' | 'stale'> {
    try {
      return await this.fetchAndFinalize()
    } finally {
      this.connection.abort()
    }
  }

  private async fetchAndFinalize(): Promise<'finished' | 'stale'> {
    const { settings, expectedSize, expectedHash, isHashPinned, onProgress } = this.transfer
    const bytesOnDisk = settings.continueDownloads ? await this.partial.size() : 0
    const answer = await this.unlessSilent(
      createRequestWithRedirects(this.url, this.buildRequestHeaders(bytesOnDisk), this.signal),
    )
    const { response, totalBytes, revision } = answer
    const hasAllBytes = response.status === 416 && bytesOnDisk > 0
    if (!hasAllBytes && !response.ok) throw await this.unlessSilent(refusalOf(response))
    if (!hasAllBytes && isWebPage(response)) {
      throw new DownloadError(DownloadErrorKind.SourceUnavailable, 'The source sent a web page instead of the file')
    }

    const resumes = hasAllBytes || (bytesOnDisk > 0 && response.status === 206)
    const sha256 = isHashPinned ? expectedHash : (answer.sha256 ?? expectedHash)
    if (resumes && !this.continues(await this.partial.origin(), answer, bytesOnDisk, sha256)) return 'stale'

    const size = totalBytes ?? expectedSize
    const meter = new ProgressMeter(resumes ? bytesOnDisk : 0, size, onProgress)
    meter.report()
    if (!hasAllBytes) await this.receive(response, resumes, { url: this.url, totalBytes, revision }, meter)
    try {
      await this.partial.finalizePartFile({ size, sha256 })
    } catch (error) {
      const isDamaged = error instanceof DownloadError && error.kind === DownloadErrorKind.IntegrityFailed
      if (isDamaged && resumes) return 'stale'
      throw error
    }
    return 'finished'
  }

  private buildRequestHeaders(bytesOnDisk: number): Record<string, string> {
    const userAgent = this.transfer.settings.userAgent?.trim()
    return {
      // Sizes and ranges must count the file's own bytes.
      'Accept-Encoding': 'identity',
      ...(userAgent && { 'User-Agent': userAgent }),
      ...(bytesOnDisk > 0 && { Range: `bytes=${bytesOnDisk}-` }),
    }
  }

  private continues(origin: Origin | undefined, answer: SourceAnswer, bytesOnDisk: number, sha256?: string): boolean {
    const differ = <Fact>(noted?: Fact, now?: Fact) => noted !== undefined && now !== undefined && noted !== now
    if (answer.response.status === 206 && rangeStartOf(answer.response) !== bytesOnDisk) return false
    if (differ(origin?.totalBytes, answer.totalBytes)) return false
    if (origin?.url === this.url) return !differ(origin.revision, answer.revision)
    // Two sources' revisions cannot be compared; the digest, or else the catalogue's size, has to vouch for the bytes.
    return sha256 !== undefined || (answer.totalBytes !== undefined && answer.totalBytes === this.transfer.expectedSize)
  }

  private async receive(response: Response, appends: boolean, origin: Origin, meter: ProgressMeter): Promise<void> {
    const reader = response.body?.getReader()
    if (!appends) await this.partial.discard()
    const room = await Room.for(dirname(this.partial.path), meter.missingBytes)
    const file = await this.partial.openToWrite({ appends })
    const silence = setInterval(() => meter.reportSilence(), 1000)
    try {
      await this.partial.noteOrigin(origin)
      while (reader) {
        const { value: chunk } = await this.unlessSilent(reader.read())
        if (!chunk) break
        this.signal.throwIfAborted()
        await room.look(meter.received)
        await file.writeFile(chunk)
        meter.add(chunk.length)
        await this.applySpeedLimit(chunk.length)
      }
      await file.datasync()
    } catch (error) {
      meter.report(0)
      throw error
    } finally {
      clearInterval(silence)
      await file.close()
    }
    meter.report()
  }

  /** Each chunk has its own time, so that a limit that is changed holds from the next one on. */
  private async applySpeedLimit(bytes: number): Promise<void> {
    const limit = this.transfer.settings.speedLimitMBps?.() ?? 0
    const now = performance.now()
    this.paidUntil = Math.max(now, this.paidUntil + (limit > 0 ? (bytes / (limit * ONE_MEGABYTE)) * 1000 : 0))
    if (this.paidUntil > now) await sleep(Math.ceil(this.paidUntil - now), undefined, { signal: this.signal })
  }

  /** Only waiting for the source counts towards the time-out, not waiting for the disk or the speed limit. */
  private async unlessSilent<Value>(step: Promise<Value>): Promise<Value> {
    const giveUp = () => this.connection.abort(new DownloadError(DownloadErrorKind.RequestTimeout, 'Request timed out'))
    const timer = setTimeout(giveUp, resolveDownloadTimeoutMs(this.transfer.settings.timeoutSeconds))
    try {
      return await step
    } finally {
      clearTimeout(timer)
    }
  }
}
