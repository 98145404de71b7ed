import { mkdir, stat, utimes } from 'node:fs/promises'
import { basename } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isInside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  listDerivedFiles,
  listTransientArtifactFiles,
  removeFile,
  resolveLastAccessMs,
  warnUnlessMissing,
} from './cache-files'
import { getDerivedAudioCacheDir, isDerivedCacheFileName } from './derived-audio'

const MINUTE = 60_000
const DEFAULT_AUDIO_CACHE_MAINTENANCE_DELAY_MS = 5000
const DEFAULT_MAX_DERIVED_AUDIO_CACHE_BYTES = 2 ** 30
const DEFAULT_MAX_DERIVED_AUDIO_CACHE_IDLE_MS = 14 * 24 * 60 * MINUTE
const DEFAULT_TEMP_AUDIO_ARTIFACT_MAX_AGE_MS = 30 * MINUTE

export const AUDIO_CACHE_MAINTENANCE_REASON = { AppStartup: 'app-startup', Queued: 'queued' } as const
type Reason = (typeof AUDIO_CACHE_MAINTENANCE_REASON)[keyof typeof AUDIO_CACHE_MAINTENANCE_REASON]

const defaultOptions = () => ({
  cacheDir: CONFIG.dirs.cacheDir,
  derivedCacheDir: getDerivedAudioCacheDir(),
  maintenanceDelayMs: DEFAULT_AUDIO_CACHE_MAINTENANCE_DELAY_MS,
  maxDerivedBytes: DEFAULT_MAX_DERIVED_AUDIO_CACHE_BYTES,
  maxDerivedIdleMs: DEFAULT_MAX_DERIVED_AUDIO_CACHE_IDLE_MS,
  tempArtifactMaxAgeMs: DEFAULT_TEMP_AUDIO_ARTIFACT_MAX_AGE_MS,
})

type Options = ReturnType<typeof defaultOptions>

/** Keeps the cache of denoised and separated audio small, and sweeps up after conversions that broke off. */
export class AudioCacheManager {
  /** One for each build or run that needs a file. Several may need the same one. */
  private readonly holds = new Set<{ path: string }>()
  private readonly options: Options
  private maintenanceTimer: NodeJS.Timeout | undefined
  private maintenancePromise: Promise<void> | undefined
  private maintenanceQueued = false

  constructor(options: Partial<Options> = {}) {
    this.options = { ...defaultOptions(), ...options }
  }

  /** Keeps maintenance from removing the file. Answers the function that lets it go. */
  hold(path: string): () => void {
    const hold = { path }
    this.holds.add(hold)
    return () => void this.holds.delete(hold)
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

  private isInUse(path: string): boolean {
    return [...this.holds].some((hold) => hold.path === path)
  }

  private isManagedDerivedCachePath(path: string): boolean {
    return isInside(this.options.derivedCacheDir, path) && isDerivedCacheFileName(basename(path))
  }

  private async runMaintenance(reason: Reason): Promise<void> {
    const folders = [...new Set([this.options.cacheDir, this.options.derivedCacheDir])]
    await Promise.all(folders.map((folder) => mkdir(folder, { recursive: true })))
    const removedTransientFiles = await this.removeStaleTransientArtifacts(folders)
    const removedDerivedCacheFiles = await this.pruneDerivedCache()
    const [removedTransientCount, removedDerivedCount] = [removedTransientFiles.length, removedDerivedCacheFiles.length]
    if (removedTransientCount + removedDerivedCount === 0) {
      const message = 'AudioCacheManager.runMaintenance no-op'
      return OBS_LOGGER.debug({ event: 'audio-cache.maintain-noop', message, context: { reason } })
    }
    OBS_LOGGER.info({
      event: 'audio-cache.maintain',
      message: 'AudioCacheManager.runMaintenance removed stale audio cache files',
      context: { reason, removedTransientCount, removedDerivedCount },
      extra: { removedTransientFiles, removedDerivedCacheFiles },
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

  /** Oldest first: all that lay idle too long, then as many as it takes for the rest to fit. */
  private async pruneDerivedCache(): Promise<string[]> {
    const { derivedCacheDir, maxDerivedIdleMs, maxDerivedBytes, tempArtifactMaxAgeMs } = this.options
    const files = await listDerivedFiles(derivedCacheDir)
    files.sort((a, b) => resolveLastAccessMs(a.status) - resolveLastAccessMs(b.status))
    const now = Date.now()
    let total = files.reduce((sum, file) => sum + file.status.size, 0)
    const removed: string[] = []
    for (const { path, status } of files) {
      if (this.isInUse(path)) continue
      const idleMs = now - resolveLastAccessMs(status)
      // Five hours of sound exceed the limit by themselves, and the next run may want them again.
      const isTooMuch = total > maxDerivedBytes && (status.size <= maxDerivedBytes || idleMs >= tempArtifactMaxAgeMs)
      if ((idleMs >= maxDerivedIdleMs || isTooMuch) && (await removeFile(path))) {
        total -= status.size
        removed.push(path)
      }
    }
    return removed
  }
}

export const audioCacheManager = new AudioCacheManager()
