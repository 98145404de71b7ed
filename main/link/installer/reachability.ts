/*
 * Finds out whether an address answers, and remembers the result for a while. A check looks in the
 * cache first, then sends its request through `probe`, and stores what came back with a lifetime
 * that depends on whether there was any answer. The cache belongs to the instance, so users of the
 * shared `networkDetection` profit from each other's checks.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { tryGetErrorMessage } from '@shared/log/errors'

/**
 * An answer is kept for long even if it is a refusal. A failure to connect may pass quickly, so it
 * is tried again after 30 seconds.
 */
const KEEP_ANSWER_MS = 5 * 60_000
const KEEP_FAILURE_MS = 30_000
const TIMEOUT_MS = 5000
export const USER_AGENT = 'Quillmere/1.0'

export interface Reachability {
  canAccess: boolean
  /** Milliseconds. */
  responseTime: number
  errorMessage?: string
}

interface KeptResult {
  result: Reachability
  expiresAt: number
}

/** Whether the two sources of the downloader answer. Asking again within minutes costs no request. */
export class NetworkDetectionService {
  /**
   * The key is the full address asked. Expired entries stay, and count as expired in the
   * statistics, until a new result replaces them or the cache is cleared.
   */
  private readonly cache = new Map<string, KeptResult>()

  checkGitHubConnectivity(apiUrl: string): Promise<Reachability> {
    return this.check('github', apiUrl, ['HEAD'])
  }

  /** Some servers answer only whole requests. */
  testServerConnectivity(serverUrl: string): Promise<Reachability> {
    return this.check('server', `${serverUrl}/api/ytdlp/releases/latest`, ['HEAD', 'GET'])
  }

  cacheResult(address: string, result: Reachability, keepMs = KEEP_ANSWER_MS): void {
    this.cache.set(address, { result, expiresAt: Date.now() + keepMs })
  }

  getCacheStats(): { total: number; valid: number; expired: number } {
    const valid = [...this.cache.values()].filter(isValid).length
    return { total: this.cache.size, valid, expired: this.cache.size - valid }
  }

  clearCache(): void {
    this.cache.clear()
    OBS_LOGGER.debug({ event: 'networkdetection', message: 'Cache cleared' })
  }

  private check(kind: 'github' | 'server', address: string, methods: string[]): Promise<Reachability> {
    return observeOperation({
      event: `network.connectivity.${kind}.check`,
      context: { address },
      handler: async (operation) => {
        const kept = this.cache.get(address)
        if (kept && isValid(kept)) return kept.result
        const startedAt = Date.now()
        // `hasAnswered` only decides the lifetime and is split off here, so it reaches neither the
        // callers nor the log.
        const { hasAnswered, ...found } = await probe(address, methods)
        const result = { ...found, responseTime: Date.now() - startedAt }
        this.cacheResult(address, result, hasAnswered ? KEEP_ANSWER_MS : KEEP_FAILURE_MS)
        operation.end({ status: 'success', context: { ...result } })
        return result
      },
    })
  }
}

export const networkDetection = new NetworkDetectionService()

const isValid = ({ expiresAt }: KeptResult) => Date.now() < expiresAt

/** Asks in another way only where the first is not known. */
async function probe(address: string, [method, ...others]: string[]) {
  // Both attempts share this signal, so a HEAD and the GET after it have five seconds together,
  // not each.
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  const ask = async (by?: string) => {
    const response = await fetch(address, { method: by, headers: { 'User-Agent': USER_AGENT }, signal })
    // Only the status matters. Cancelling the body spares a GET the download of the whole content.
    await response.body?.cancel()
    return response
  }
  try {
    let { ok, status } = await ask(method)
    // Only 404 and 405 suggest that the method is the problem. Any other status stands as the
    // first request gave it, as does every status where no second method was passed.
    if (others[0] && [404, 405].includes(status)) ({ ok, status } = await ask(others[0]))
    return { hasAnswered: true, canAccess: ok, ...(!ok && { errorMessage: `HTTP ${status}` }) }
  } catch (error) {
    // A timeout ends up here as well, since the signal makes `fetch` throw.
    return { hasAnswered: false, canAccess: false, errorMessage: tryGetErrorMessage(error) || 'Unknown error' }
  }
}
