/*
 * Combines three layers of facts about a family's models: the built-in manifest, the server's
 * manifest over it, and what the download sources themselves declare on top. `getManifest` runs
 * through all of them and stores the result, which the synchronous getters then read without
 * waiting. The server's answer is reused for a day, and simultaneous callers share one request.
 * Each family has one instance here, with its own cache.
 */
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { pathAccess } from '@main/core/path-access'
import { tryGetErrorMessage } from '@shared/log/errors'
import { withLeftovers } from '@shared/models/folder-entries'
import { hasModelServer, MANIFEST_BASE_URL } from '@shared/models/locations'
import type { ModelManifest, ModelManifestEntry } from '@shared/models/manifest'
import { DEFAULT_REALTIME_MANIFEST } from '@shared/models/realtime-manifest'
import { DEFAULT_WHISPER_MANIFEST } from '@shared/models/whisper-models'
import { type ManifestFamily, mergeManifest, validateManifest } from './remote-manifest'
import { RemoteModelSourceMetadataResolver } from './source-metadata'

const MANIFEST_TTL_MS = 86_400_000
const MANIFEST_TIMEOUT_MS = 10_000

/**
 * Keeps one family's download facts up to date from the model server, in memory only. It never fails: at worst it
 * answers the built-in manifest. Without a server it asks nobody anything.
 */
export class ModelManifestService {
  /**
   * The last valid answer as the server sent it, before merging. It stays undefined until a first
   * fetch succeeds.
   */
  private cachedManifest: ModelManifest | undefined
  /**
   * The merged manifest with the sources' facts laid over it, replaced as a whole at the end of
   * each `getManifest` that has a server.
   */
  private cachedRuntimeManifest: ModelManifest | undefined
  /**
   * Moves only when a valid manifest arrives, so after a failed fetch of a stale one the next
   * `refreshIfStale` asks again.
   */
  private lastFetchTime = 0
  private fetchPromise: Promise<ModelManifest | undefined> | undefined
  private readonly sourceMetadataResolver: RemoteModelSourceMetadataResolver

  constructor(
    private readonly family: ManifestFamily,
    private readonly builtIn: ModelManifest,
    private readonly baseUrl = hasModelServer ? MANIFEST_BASE_URL : undefined,
  ) {
    this.sourceMetadataResolver = new RemoteModelSourceMetadataResolver(`${family}-manifest`)
  }

  async getManifest({ force = false } = {}): Promise<ModelManifest> {
    const url = this.getRemoteManifestUrl()
    if (!url) return this.builtIn
    // Without this a forced refresh would ask the server anew but still repeat remembered sizes
    // and digests.
    if (force) this.sourceMetadataResolver.clear()
    const merged = mergeManifest(this.builtIn, await this.fetchRemoteManifest(url, force), this.family)
    // The server may name files that the built-in manifest does not know, so their names are
    // registered before the source lookups are waited for. Absent names become empty arrays, which
    // `flatMap` drops.
    for (const { downloadFileName, appFileName, appDirName } of merged.models) {
      const names = [downloadFileName, appFileName, appDirName].flatMap((name) => name ?? [])
      pathAccess.addModelNames(names.flatMap(withLeftovers))
    }
    this.cachedRuntimeManifest = await this.enrichManifestWithSourceMetadata(merged)
    return this.cachedRuntimeManifest
  }

  /** Never waits for the network. */
  getCachedManifestOrDefault(): ModelManifest {
    // Before the first `getManifest` has finished there are no source facts yet, so this falls
    // back on a plain merge, or on the built-in manifest if the server has sent nothing.
    return this.cachedRuntimeManifest ?? mergeManifest(this.builtIn, this.cachedManifest, this.family)
  }

  getAllModels(): ModelManifestEntry[] {
    return this.getCachedManifestOrDefault().models
  }

  findModelById(id: string): ModelManifestEntry | undefined {
    // Where entries share an id, as realtime ones for different platforms can, the first is
    // answered.
    return this.getAllModels().find((entry) => entry.id === id)
  }

  /** Describes what the server last sent. */
  getCacheStatus(): { isCached: boolean; lastFetchTime: number; modelCount: number } {
    const { cachedManifest, lastFetchTime } = this
    // Counts the server's own entries, not the merged list: one remote entry gives 1, however many
    // are built in.
    return { isCached: cachedManifest !== undefined, lastFetchTime, modelCount: cachedManifest?.models.length ?? 0 }
  }

  getRemoteManifestUrl(): string | undefined {
    return this.baseUrl && `${this.baseUrl}/${this.family}${CONFIG.isProduction ? '' : '-dev'}.json`
  }

  /** True says that the server was due to be asked, not that it answered. */
  async refreshIfStale(): Promise<boolean> {
    // A fresh server manifest is not enough: while the first source lookups still run, a second
    // caller goes on and waits for them too.
    if (!this.baseUrl || (this.cachedRuntimeManifest && this.isRemoteManifestFresh())) return false
    await this.getManifest()
    return true
  }

  /** False only when there is no server to ask. */
  async forceRefresh(): Promise<boolean> {
    await this.refresh()
    return Boolean(this.baseUrl)
  }

  async refresh(): Promise<void> {
    await this.getManifest({ force: true })
  }

  private async enrichManifestWithSourceMetadata(manifest: ModelManifest): Promise<ModelManifest> {
    // Spread last, the source's facts win over the manifest's, and an undefined answer changes
    // nothing. Only the first source is asked. `Promise.all` keeps the order of the models.
    const models = manifest.models.map(async (entry) => ({
      ...entry,
      ...(await this.sourceMetadataResolver.resolve(entry.sources[0]?.url)),
    }))
    return { ...manifest, models: await Promise.all(models) }
  }

  private isRemoteManifestFresh(): boolean {
    return this.cachedManifest !== undefined && Date.now() - this.lastFetchTime < MANIFEST_TTL_MS
  }

  private async fetchRemoteManifest(url: string, force: boolean): Promise<ModelManifest | undefined> {
    if (!force && this.isRemoteManifestFresh()) return this.cachedManifest
    // Forced callers also join a request that is already running. Clearing the field once it
    // settles lets the next call start a new one.
    this.fetchPromise ??= this.doFetchRemoteManifest(url).finally(() => {
      this.fetchPromise = undefined
    })
    return this.fetchPromise
  }

  /** A server that says no, or sends nonsense, withdraws its manifest; one that cannot be reached keeps its last. */
  private async doFetchRemoteManifest(url: string): Promise<ModelManifest | undefined> {
    const name = this.family === 'whisper' ? 'manifest' : 'realtime manifest'
    const log = { event: 'model-manifest.fetch', context: { url } }
    // The limit covers reading the body as well as waiting for the headers, as `fetch` ties both
    // to the signal.
    const signal = AbortSignal.timeout(MANIFEST_TIMEOUT_MS)
    OBS_LOGGER.info({ ...log, message: `Fetching remote ${name}` })
    try {
      const response = await fetch(url, { headers: { Accept: 'application/json' }, signal })
      if (!response.ok) {
        const { status, statusText } = response
        OBS_LOGGER.debug({ ...log, message: `Failed to fetch remote ${name}`, extra: { status, statusText } })
        // The body is not read, so it is cancelled to let go of the connection.
        await response.body?.cancel()
        return undefined
      }
      const manifest: unknown = await response.json()
      // Checked before it is stored, so a malformed answer never replaces the last good manifest
      // or its time.
      if (!validateManifest(manifest, this.family)) {
        OBS_LOGGER.debug({ ...log, message: `Invalid remote ${name} format` })
        return undefined
      }
      this.cachedManifest = manifest
      this.lastFetchTime = Date.now()
      const extra = { modelCount: manifest.models.length }
      OBS_LOGGER.info({ ...log, message: `Remote ${name} fetched successfully`, extra })
    } catch (error) {
      const message = signal.aborted ? `Remote ${name} fetch timed out` : `Failed to fetch remote ${name}`
      OBS_LOGGER.debug({ ...log, message, extra: { error: tryGetErrorMessage(error) } })
    }
    // Reached after a success and after a thrown error; in the second case this is the earlier
    // manifest, or undefined if there was none.
    return this.cachedManifest
  }
}

export const whisperModelManifestService = new ModelManifestService('whisper', DEFAULT_WHISPER_MANIFEST)
export const realtimeModelManifestService = new ModelManifestService('realtime', DEFAULT_REALTIME_MANIFEST)
