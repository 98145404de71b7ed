import { readdir, stat, utimes } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { hasTable } from '@main/core/database/db'
import {
  findSourceOf,
  isLibraryFile,
  isNoteFile,
  type SoundOwnerKind,
  type SoundSource,
} from '@main/core/database/library-paths'
import { pathExists } from '@main/core/files'
import { compare, findFile } from '@main/core/same-file'
import { isWholeWav } from '../wav-header'
import { type CacheFile, listFiles, removeFile } from './cache-files'
import { getDerivedAudioCachePath, getPlayableCopyPath } from './derived-audio'

// An hour of sound takes 230 MB as the engines read it, so a copy stays only while somebody may want it again.

/** Dates are stored with a little less than a millisecond. */
const ROUNDING_MS = 2
/** A note's number alone names the copy of a language detection. Links once had a digest of their source behind. */
const COPY_NAME = /^(?:(media|watch)-(\d+)-v\d+|(\d+)|(link-transcription)-([\da-f-]{36})(?:-\w+)?)\.wav$/

interface SoundOwner {
  kind: SoundOwnerKind
  id: string
}

function ownerOf(fileName: string): SoundOwner | undefined {
  const [, kind, id, noteId, link, linkId] = COPY_NAME.exec(fileName) ?? []
  if (noteId) return { kind: 'media', id: noteId }
  if (link && linkId) return { kind: 'link-transcription', id: linkId }
  return kind && id ? { kind: kind as SoundOwnerKind, id } : undefined
}

/**
 * The "only" sound that is left of its owner is no cache; a "copy" can be made again, or is of a watched file or a link
 * whose words are stored; the owner of an "orphan" has been removed.
 */
export type SoundCopyKind = 'only' | 'copy' | 'orphan'

/** Recorders use their names again, so another recording may lie there by now. */
async function isThere({ path, heardFile }: SoundSource): Promise<boolean> {
  if (!heardFile) return pathExists(path)
  const file = await findFile(path).catch(() => undefined)
  return file !== undefined && (await compare(file, heardFile)) !== 'other'
}

async function judge(path: string): Promise<SoundCopyKind> {
  const owner = ownerOf(basename(path))
  if (!owner) return 'only'
  const source = findSourceOf(owner.kind, owner.id)
  const isOfOtherNote = (source === undefined || owner.kind !== 'media') && isNoteFile(path)
  if (isOfOtherNote) return 'only'
  if (source === undefined) return 'orphan'
  return source.isHeard || (await isThere(source)) ? 'copy' : 'only'
}

export async function listSoundCopies(cacheDir: string): Promise<(CacheFile & { kind: SoundCopyKind })[]> {
  if (!hasTable('media')) return []
  const files = await listFiles(cacheDir, (name) => ownerOf(name) !== undefined)
  return Promise.all(files.map(async (file) => ({ ...file, kind: await judge(file.path) })))
}

/** Moves no file's date within its millisecond, after which cleaned sound is named. */
const wholeMs = (ms: number) => (Math.trunc(ms) + 0.5) / 1000

/** In milliseconds; 0 for a missing file. One that was moved here keeps its `mtime`, but not its `ctime`. */
export async function lastChangeOf(path: string): Promise<number> {
  const status = await stat(path).catch(() => undefined)
  return status ? Math.max(status.mtimeMs, status.ctimeMs) : 0
}

/** A copy bears the date of its source: a change during the conversion shows, and no clock makes the copy look old. */
export function stampSoundCopy(copy: string, sourceChangedAt: number): Promise<void> {
  return utimes(copy, new Date(), wholeMs(sourceChangedAt || Date.now()))
}

/** Whether this is the whole sound of the source as it is now, or of a source that has gone. Marks it as just used. */
export async function reuseSoundCopy(copy: string, source: string): Promise<boolean> {
  const [status, changedAt] = await Promise.all([stat(copy).catch(() => undefined), lastChangeOf(source)])
  const isCurrent = status && (!changedAt || Math.abs(status.mtimeMs - changedAt) <= ROUNDING_MS)
  if (!isCurrent || !(await isWholeWav(copy))) return false
  await utimes(copy, new Date(), wholeMs(status.mtimeMs)).catch(() => {})
  return true
}

/** Everything that was made from the sound of an owner that has been removed, or got another file. */
export async function dropSoundCopies(kind: SoundOwnerKind, id: string | number, source?: string): Promise<void> {
  const { cacheDir } = CONFIG.dirs
  const names = (await readdir(cacheDir).catch(() => [])).filter((name) => {
    const owner = ownerOf(name)
    return owner?.kind === kind && owner.id === String(id)
  })
  const copies = names.map((name) => join(cacheDir, name)).filter((copy) => copy !== source && !isNoteFile(copy))
  // First what was cleaned, for it is named after the date of what it was made from.
  for (const copy of copies) await dropDerivedSound(copy)
  // Others may be hearing what was made from a file that they share.
  if (source && !isLibraryFile(source)) await dropDerivedSound(source)
  for (const copy of copies) await removeFile(copy)
}

async function dropDerivedSound(sound: string): Promise<void> {
  const voices = await getDerivedAudioCachePath(sound, { vocalSeparation: true })
  for (const input of [voices, sound]) {
    for (const fileAudioDenoise of ['light', 'strong']) {
      await removeFile(await getDerivedAudioCachePath(input, { fileAudioDenoise }))
    }
  }
  await removeFile(voices)
  await removeFile(await getPlayableCopyPath(sound))
}
