import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { getFileNameByPath } from '@renderer/utils/file-name'
import { MEDIA_EXTENSIONS } from '@shared/constants/media-extensions'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** How many files the main process is asked about at the same time. */
const CONCURRENT_LIMIT = 5

export type MediaType = 'video' | 'audio'

export interface ValidFile {
  filePath: string
  fileName: string
  /** Seconds. */
  duration: number
  type: MediaType
}

export interface InvalidFile {
  filePath: string
  fileName: string
  error: string
}

export interface DuplicateGroup {
  originalPath: string
  duplicatePaths: string[]
  hash: string
}

/** The answers keep the order of the items. */
async function mapSomeAtATime<Item, Result>(items: readonly Item[], work: (item: Item) => Promise<Result>) {
  const results: Result[] = []
  const remaining = items.entries()
  const worker = async () => {
    for (const [index, item] of remaining) results[index] = await work(item)
  }
  await Promise.all(Array.from({ length: CONCURRENT_LIMIT }, worker))
  return results
}

function logFailure(event: string, message: string, filePath: string, error: unknown): void {
  OBS_LOGGER.error({ event, message, context: { filePath }, extra: { error: tryGetErrorMessage(error) } })
}

/** By the name alone, which for a WebM says "audio" whether or not it has a picture. */
export function getMediaType(fileName: string): MediaType {
  return MEDIA_EXTENSIONS.video.includes(fileName.split('.').at(-1)?.toLowerCase() ?? '') ? 'video' : 'audio'
}

async function checkFile(filePath: string): Promise<ValidFile | undefined> {
  try {
    if (!filePath?.trim() || !(await ipcAction.file.exists(filePath))) return undefined
    const [fileName, { duration, isVideo, hasSound }] = await Promise.all([
      ipcAction.file.basename(filePath),
      ipcAction.ffmpeg.getMediaInfo(filePath),
    ])
    if (!fileName.trim()) throw new Error('Failed to get file name')
    if (!(Number.isFinite(duration) && duration > 0)) throw new Error('Failed to get media info')
    if (!hasSound) throw new Error('The file has no sound')
    return { filePath, fileName, duration, type: isVideo ? 'video' : getMediaType(fileName) }
  } catch (error) {
    logFailure('batch.transcribe.validate', 'File validation failed', filePath, error)
    return undefined
  }
}

/** Never rejects: a file that cannot be checked is invalid. */
export async function validateBatchFiles(paths: readonly string[]) {
  const checked = await mapSomeAtATime(paths, checkFile)
  const error = i18nT(I18nKey.transcription.batchTranscribe.messages.fileValidationFailed)
  return {
    validFiles: checked.filter((file) => file !== undefined),
    invalidFiles: paths
      .filter((_, index) => !checked[index])
      .map((path): InvalidFile => ({ filePath: path || 'Unknown', fileName: getFileNameByPath(path), error })),
  }
}

/** A fingerprint covers a file's size and its two ends. None is remembered: the file may change, and a new one is cheap. */
async function getFileHash(filePath: string): Promise<string | undefined> {
  try {
    return await ipcAction.file.getFileContentFingerprint(filePath)
  } catch (error) {
    logFailure('file.hasher.getHash', 'Failed to calculate file hash', filePath, error)
    return undefined
  }
}

async function getBatchFileHashes(paths: readonly string[]): Promise<Map<string, string | undefined>> {
  return new Map(await mapSomeAtATime([...new Set(paths)], async (path) => [path, await getFileHash(path)] as const))
}

async function haveSameContents(original: string, other: string): Promise<boolean> {
  try {
    return original === other || (await ipcAction.file.compare(original, other))
  } catch (error) {
    logFailure('file.hasher.dedupe', 'Failed to compare files', other, error)
    return false
  }
}

/**
 * Of equal files the first stays. Fingerprints only name the suspects, since two recordings of one length may both
 * begin and end in silence. A file that cannot be read counts as unique, and goes last.
 */
export async function findDuplicates(paths: readonly string[]) {
  const hashes = await getBatchFileHashes(paths)
  const groups: DuplicateGroup[] = []
  const [readable, unreadable] = [new Set<string>(), new Set<string>()]
  for (const path of paths) {
    const hash = hashes.get(path)
    const group = await findGroupOf(
      path,
      groups.filter((suspect) => suspect.hash === hash),
    )
    if (group) group.duplicatePaths.push(path)
    else (hash ? readable : unreadable).add(path)
    if (!group && hash) groups.push({ originalPath: path, duplicatePaths: [], hash })
  }
  const duplicates = groups.filter(({ duplicatePaths }) => duplicatePaths.length > 0)
  const uniquePaths = [...readable, ...unreadable]
  const context = { duplicateGroups: duplicates.length, uniqueFiles: uniquePaths.length }
  OBS_LOGGER.info({ event: 'file.hasher.dedupe', message: 'Duplicate check completed', context })
  return { duplicates, uniquePaths }
}

async function findGroupOf(path: string, suspects: DuplicateGroup[]): Promise<DuplicateGroup | undefined> {
  for (const group of suspects) if (await haveSameContents(group.originalPath, path)) return group
  return undefined
}
