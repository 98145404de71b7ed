/*
 * Lists, dates and removes files for the audio cache's maintenance. The listing functions read a
 * folder, pick entries by name, and pass them to statFiles, which attaches the status that callers
 * use for age and size. Failures to read, stat or remove are logged and turned into an empty or
 * negative result, so one bad file does not stop a pass.
 */
import type { Dirent, Stats } from 'node:fs'
import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { OBS_LOGGER } from '@main/core/logger'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { isDerivedCacheFileName, isTransientAudioArtifact } from './derived-audio'

// Conversions create and rename files while a pass runs, so a file that is gone is never a failure here.

export interface CacheFile {
  path: string
  status: Stats
}

/**
 * Returns a handler to pass to catch. It answers undefined, which callers turn into their own
 * fallback with ?? or ?.
 */
export function warnUnlessMissing(event: string, message: string, context: Record<string, string>) {
  return (error: unknown): undefined => {
    if (errorCode(error) === 'ENOENT') return
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: `audio-cache.${event}`, message: `AudioCacheManager.${message}`, context, extra })
  }
}

async function statFiles(folder: string, entries: Dirent[], isWanted: (name: string) => boolean): Promise<CacheFile[]> {
  const files: CacheFile[] = []
  for (const entry of entries.filter((candidate) => candidate.isFile() && isWanted(candidate.name))) {
    const filePath = join(folder, entry.name)
    const status = await stat(filePath).catch(warnUnlessMissing('stat-failed', 'safeStat failed', { filePath }))
    // Checked again because the path may have been replaced or removed since the folder was read.
    if (status?.isFile()) files.push({ path: filePath, status })
  }
  return files
}

/**
 * Goes down into subfolders, unlike listFiles. A folder that cannot be read adds nothing, and the
 * walk goes on with the others.
 */
export async function listTransientArtifactFiles(dirPath: string): Promise<CacheFile[]> {
  const onFailure = warnUnlessMissing('read-dir-failed', 'listTransientArtifactFiles failed to read directory', {
    dirPath,
  })
  const entries = (await readdir(dirPath, { withFileTypes: true }).catch(onFailure)) ?? []
  const files = await statFiles(dirPath, entries, isTransientAudioArtifact)
  for (const entry of entries) {
    if (entry.isDirectory()) files.push(...(await listTransientArtifactFiles(join(dirPath, entry.name))))
  }
  return files
}

/** Those that lie in the folder itself. */
export async function listFiles(dirPath: string, isWanted: (name: string) => boolean): Promise<CacheFile[]> {
  const onFailure = warnUnlessMissing('read-dir-failed', 'listFiles failed to read directory', { dirPath })
  const entries = (await readdir(dirPath, { withFileTypes: true }).catch(onFailure)) ?? []
  return statFiles(dirPath, entries, isWanted)
}

export const listDerivedFiles = (derivedCacheDir: string) => listFiles(derivedCacheDir, isDerivedCacheFileName)

/** Where the speech is in files that were heard before. */
export const voiceDetectionDir = (cacheDir: string) => join(cacheDir, 'vad-segments')

export const listVoiceDetections = (cacheDir: string) =>
  listFiles(voiceDetectionDir(cacheDir), (name) => name.endsWith('.json'))

/**
 * Answers true also for a file that was already gone, since `force` ignores a missing path. Other
 * failures are logged and answer false, so callers do not count the file as removed.
 */
export async function removeFile(filePath: string): Promise<boolean> {
  const onFailure = warnUnlessMissing('remove-file-failed', 'removeFile failed', { filePath })
  return (await rm(filePath, { force: true }).then(() => true, onFailure)) ?? false
}

export function resolveLastAccessMs({ atimeMs, mtimeMs }: Stats): number {
  // Access time comes first, and modification time serves where it is zero: an atime of 0 and an
  // mtime of 5000 give 5000. With neither, the file counts as the oldest possible.
  return [atimeMs, mtimeMs].find((time) => time > 0) ?? 0
}
