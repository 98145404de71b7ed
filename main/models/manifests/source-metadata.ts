/*
 * Finds out a model file's size and digest from the headers of its download address, without
 * fetching the file. `resolve` answers from the cache while an entry is valid, else joins a lookup
 * already running for that address or starts one. Failed requests are logged and end as undefined,
 * so callers need not catch them.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import { HEADER_SHA256_KEYS } from '@shared/models/manifest'
import { isWebPage, parsePositiveInteger, readHeaderValue } from '../download/source-answer'

const METADATA_TTL_MS = 86_400_000
/**
 * Shorter than for an answer, so a source that was briefly out of reach is asked again after an
 * hour.
 */
const METADATA_FAILURE_TTL_MS = 3_600_000
const LOOKUP_TIMEOUT_MS = 10_000

/** Holds only what the source declared, so it can be laid over a manifest entry. */
export interface SourceMetadata {
  sizeBytes?: number
  sha256?: string
}

/** Asks sources for the size and digest of their files, and remembers the answers, also the lack of one. */
export class RemoteModelSourceMetadataResolver {
  /**
   * An entry without `metadata` is a remembered failure, which is different from no entry at all.
   */
  private readonly cache = new Map<string, { expiresAt: number; metadata?: SourceMetadata }>()
  private readonly inFlight = new Map<string, Promise<SourceMetadata | undefined>>()

  constructor(private readonly scope: string) {}

  async resolve(url: string | undefined): Promise<SourceMetadata | undefined> {
    if (!url) return undefined
    const known = this.cache.get(url)
    if (known && Date.now() < known.expiresAt) return known.metadata
    const lookup = this.inFlight.get(url) ?? this.lookUp(url)
    // Nothing is awaited between looking for a running lookup and storing this one, so two callers
    // cannot both start one.
    this.inFlight.set(url, lookup)
    return lookup
  }

  clear(): void {
    // Running lookups are left alone: callers still join them, and their answers enter the cache
    // afterwards.
    this.cache.clear()
  }

  private async lookUp(url: string): Promise<SourceMetadata | undefined> {
    const metadata = await this.fetchMetadata(url)
    this.cache.set(url, { metadata, expiresAt: Date.now() + (metadata ? METADATA_TTL_MS : METADATA_FAILURE_TTL_MS) })
    this.inFlight.delete(url)
    return metadata
  }

  private async fetchMetadata(url: string): Promise<SourceMetadata | undefined> {
    const log = { event: 'model-manifest.source-metadata', context: { scope: this.scope, url } }
    try {
      const signal = AbortSignal.timeout(LOOKUP_TIMEOUT_MS)
      const response = await fetch(url, { method: 'HEAD', headers: { Accept: '*/*' }, signal })
      if (!response.ok || isWebPage(response)) {
        const { status, statusText } = response
        OBS_LOGGER.debug({ ...log, message: 'Failed to fetch source metadata', extra: { status, statusText } })
        return undefined
      }
      const sizeBytes = parsePositiveInteger(response.headers.get('content-length'))
      const sha256 = readHeaderValue(response.headers, HEADER_SHA256_KEYS)
      // A fact that was not declared gets no key, because an undefined one would overwrite the
      // manifest's value when spread over it. A length of 123 without a digest gives `{ sizeBytes:
      // 123 }`.
      return sizeBytes || sha256 ? { ...(sizeBytes && { sizeBytes }), ...(sha256 && { sha256 }) } : undefined
    } catch (thrown) {
      const error = tryGetErrorMessage(thrown)
      OBS_LOGGER.debug({ ...log, message: 'Failed to resolve source metadata', extra: { error } })
      return undefined
    }
  }
}
