import { mkdir, stat, utimes } from 'node:fs/promises'
import { basename } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isInside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  type CacheFile,
  listDerivedFiles,
  listTransientArtifactFiles,
  listVoiceDetections,
  removeFile,
  resolveLastAccessMs,
  warnUnlessMissing,
} from './cache-files'
import { getDerivedAudioCacheDir, isDerivedCacheFileName } from './derived-audio'
import { listSoundCopies, type SoundCopyKind } from './sound-copies'

const MINUTE = 60_000
const DEFAULT_AUDIO_CACHE_MAINTENANCE_DELAY_MS = 5000
const DEFAULT_MAX_AUDIO_CACHE_BYTES = 5 * 2 ** 30
const DEFAULT_MAX_AUDIO_CACHE_IDLE_MS = 14 * 24 * 60 * MINUTE
const DEFAULT_TEMP_AUDIO_ARTIFACT_MAX_AGE_MS = 30 * MINUTE

export const AUDIO_CACHE_MAINTENANCE_REASON = { AppStartup: 'app-startup', Queued: 'queued' } as const
type Reason = (typeof AUDIO_CACHE_MAINTENANCE_REASON)[keyof typeof AUDIO_CACHE_MAINTENANCE_REASON]

const defaultOptions = () => ({
  cacheDir: CONFIG.dirs.cacheDir,
  derivedCacheDir: getDerivedAudioCacheDir(),
  maintenanceDelayMs: DEFAULT_AUDIO_CACHE_MAINTENANCE_DELAY_MS,
  maxBytes: DEFAULT_MAX_AUDIO_CACHE_BYTES,
  maxIdleMs: DEFAULT_MAX_AUDIO_CACHE_IDLE_MS,
  tempArtifactMaxAgeMs: DEFAULT_TEMP_AUDIO_ARTIFACT_MAX_AGE_MS,
})

type Options = ReturnType<typeof defaultOptions>

/**
 * Keeps all sound that was made from other files: converted for the engines, denoised or separated. It drops what lay
 * idle, then the idlest until the rest fits, and sweeps up after conversions that broke off.
 */
export class AudioCacheManager {
  /** One for each build or run that needs a file. Several may need the same one. */
  private readonly uses = new Set<{ path: string }>()
  private readonly options: Options
  private maintenanceTimer: NodeJS.Timeout | undefined
  private maintenancePromise: Promise<void> | undefined
  private maintenanceQueued = false

  constructor(options: Partial<Options> = {}) {
    this.options = { ...defaultOptions(), ...options }
  }

  /** Keeps the file from being removed here. Answers the function that lets it go. */
  keep(path: string): () => void {
    const use = { path }
    this.uses.add(use)
    return () => void this.uses.delete(use)
  }

  /** Marks a derived file as just used: file systems often do not record reads. */
  async touchDerivedCache(cacheFilePath: string): Promise<void> {
    if (!this.isManagedDerivedCachePath(cacheFilePath)) return
    try {
      const status = await stat(cacheFilePath)
      // Files derived from this one are named after its whole milliseconds, which rounding must not move.
      if (status.isFile()) await utimes(cacheFilePath, new Date(), (Math.trunc(status.mtimeMs) + 0.5) / 1000)
    } catch (error) {
      warnUnlessMissing('touch-derived-cache-failed', 'touchDerivedCache failed', { cacheFilePath })(error)
    }
  }

  scheduleMaintenance(reason: Reason = 'queued'): void {
    if (this.maintenancePromise) this.maintenanceQueued = true
    else this.maintenanceTimer ??= setTimeout(() => this.maintainNow(reason), this.options.maintenanceDelayMs).unref()
  }

  /** Never fails. During a pass it answers that pass, and another one follows. */
  maintainNow(reason: Reason = 'queued'): Promise<void> {
    clearTimeout(this.maintenanceTimer)
    this.maintenanceTimer = undefined
    this.maintenanceQueued = this.maintenancePromise !== undefined
    this.maintenancePromise ??= this.runMaintenance(reason)
      .catch((error) =>
        OBS_LOGGER.error({
          event: 'audio-cache.maintain-failed',
          message: 'AudioCacheManager.runMaintenance failed',
          context: { reason },
          extra: { error: tryGetErrorMessage(error) },
        }),
      )
      .finally(() => {
        this.maintenancePromise = undefined
        if (this.maintenanceQueued) this.scheduleMaintenance()
      })
    return this.maintenancePromise
  }

  /** What emptying the cache must leave: files in use, and sound that cannot be made again. */
  async listNeeded(): Promise<string[]> {
    const copies = await listSoundCopies(this.options.cacheDir)
    return [
      ...[...this.uses].map(({ path }) => path),
      ...copies.flatMap(({ path, kind }) => (kind === 'only' ? path : [])),
    ]
  }

  private isInUse(path: string): boolean {
    return [...this.uses].some((use) => use.path === path)
  }

  private isManagedDerivedCachePath(path: string): boolean {
    return isInside(this.options.derivedCacheDir, path) && isDerivedCacheFileName(basename(path))
  }

  private async runMaintenance(reason: Reason): Promise<void> {
    const folders = [...new Set([this.options.cacheDir, this.options.derivedCacheDir])]
    await mkdir(this.options.cacheDir, { recursive: true })
    const removedTransientFiles = await this.removeStaleTransientArtifacts(folders)
    const removedCacheFiles = await this.pruneCaches()
    const [removedTransientCount, removedCacheCount] = [removedTransientFiles.length, removedCacheFiles.length]
    if (removedTransientCount + removedCacheCount === 0) {
      const message = 'AudioCacheManager.runMaintenance no-op'
      return OBS_LOGGER.debug({ event: 'audio-cache.maintain-noop', message, context: { reason } })
    }
    OBS_LOGGER.info({
      event: 'audio-cache.maintain',
      message: 'AudioCacheManager.runMaintenance removed stale audio cache files',
      context: { reason, removedTransientCount, removedCacheCount },
      extra: { removedTransientFiles, removedCacheFiles },
    })
  }

  private async removeStaleTransientArtifacts(folders: string[]): Promise<string[]> {
    const staleSince = Date.now() - this.options.tempArtifactMaxAgeMs
    const removed: string[] = []
    for (const folder of folders) {
      for (const { path, status } of await listTransientArtifactFiles(folder)) {
        if (status.mtimeMs <= staleSince && !this.isInUse(path) && (await removeFile(path))) removed.push(path)
      }
    }
    return removed
  }

  /** Oldest first: all that lay idle too long or has lost its owner, then as many as it takes for the rest to fit. */
  private async pruneCaches(): Promise<string[]> {
    const { cacheDir, derivedCacheDir, maxIdleMs, maxBytes, tempArtifactMaxAgeMs } = this.options
    const copies = (await listSoundCopies(cacheDir)).filter(({ kind }) => kind !== 'only')
    const files: (CacheFile & { kind?: SoundCopyKind })[] = [...copies, ...(await listDerivedFiles(derivedCacheDir))]
    files.sort((a, b) => resolveLastAccessMs(a.status) - resolveLastAccessMs(b.status))
    const now = Date.now()
    let total = files.reduce((sum, file) => sum + file.status.size, 0)
    const removed: string[] = []
    for (const { path, status, kind } of files) {
      const idleMs = now - resolveLastAccessMs(status)
      // What was made a moment ago is about to be heard, or its source to be cleared away.
      if (this.isInUse(path) || idleMs < tempArtifactMaxAgeMs) continue
      if ((idleMs >= maxIdleMs || kind === 'orphan' || total > maxBytes) && (await removeFile(path))) {
        total -= status.size
        removed.push(path)
      }
    }
    return [...removed, ...(await this.dropIdleDetections(now))]
  }

  /** Small, but one for each file that was ever heard. */
  private async dropIdleDetections(now: number): Promise<string[]> {
    const removed: string[] = []
    for (const { path, status } of await listVoiceDetections(this.options.cacheDir)) {
      const isIdle = now - resolveLastAccessMs(status) >= this.options.maxIdleMs
      if (isIdle && !this.isInUse(path) && (await removeFile(path))) removed.push(path)
    }
    return removed
  }
}

export const audioCacheManager = new AudioCacheManager()
