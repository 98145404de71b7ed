import { createHash } from 'node:crypto'
import type { Stats } from 'node:fs'
import { type FileHandle, stat } from 'node:fs/promises'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { lookInTurn } from './disk-turns'
import { digestOfFile } from './files'
import { forEachAtOnce } from './for-each-at-once'
import { OBS_LOGGER } from './logger'
import { openFile } from './open-folder'
import { FIRST_BIRTH, homeOf, isSureBirth } from './recording-home'

// A recording is known by what was heard. Recorders use their names again, each card has the same ones, and some recorders
// have no clock and cut their sound into pieces of one length, so that even sizes and dates agree.

/** By which a recording is known again. Times are whole milliseconds since the epoch. */
export interface FileMarks {
  bytes: number
  changedAt: number
  /** When the file was made; its inode where the disk keeps no such time. */
  madeAt: number
  /** When its disk last noted a change of any kind, which nobody can set. Earlier versions did not keep it. */
  touchedAt?: number | null
  /** See `contentOf`. Empty where nobody has read it. */
  content: string
  /** See `homeOf` in `recording-home.ts`. */
  home: string
}

/** A file as it is now. Its content is left out where nothing asks for it. */
export interface FoundFile extends Pick<FileMarks, 'bytes' | 'changedAt' | 'madeAt' | 'touchedAt'> {
  path: string
  content?: string
  home?: string
}

/** Nothing when there is no such file. Fails where that cannot be told, as on a disk that has just gone. */
export async function readFileState(path: string): Promise<Stats | undefined> {
  try {
    const state = await lookInTurn(path, () => stat(path))
    return state.isFile() ? state : undefined
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') throw error
    return undefined
  }
}

export const datesOf = ({ size, mtimeMs, birthtimeMs, ctimeMs, ino }: Stats) => ({
  bytes: size,
  changedAt: Math.floor(mtimeMs),
  madeAt: Math.floor(birthtimeMs) || ino,
  touchedAt: Math.floor(ctimeMs),
})

export async function findFile(path: string): Promise<FoundFile | undefined> {
  const state = await readFileState(path)
  return state && { path, ...datesOf(state) }
}

const FILES_A_TURN = 100
/** A disk that hangs keeps so many of the threads that read all files. */
const THREADS = 2

/** Many files of one folder, by their paths. What cannot be looked at is left out. */
export async function findFiles(paths: readonly string[]): Promise<Map<string, FoundFile>> {
  const found = new Map<string, FoundFile>()
  for (let start = 0; start < paths.length; start += FILES_A_TURN) {
    const turn = paths.slice(start, start + FILES_A_TURN)
    const lookAt = async (path: string) => {
      const state = await stat(path).catch(() => undefined)
      if (state?.isFile()) found.set(path, { path, ...datesOf(state) })
    }
    await lookInTurn(paths[0] ?? '', () => forEachAtOnce(turn, THREADS, lookAt))
  }
  return found
}

/** Everything by which to know a file again. Of too many files, the content can be left out. */
export async function readMarks(path: string, isRead = true): Promise<FileMarks | undefined> {
  const state = await readFileState(path)
  if (!state) return undefined
  const [content, home] = await Promise.all([isRead ? contentOf(path, state.size) : '', homeOf(path)])
  return { ...datesOf(state), content, home }
}

const HALF_HOUR_MS = 30 * 60_000
const DAY_MS = 48 * HALF_HOUR_MS
/** More than a card holds. */
export const MOST_READ = 1000

/** For a look at many files. Where no birth is sure, it reads so many at most, and goes by the dates of the others. */
export function limitReading(): () => boolean {
  let read = 0
  return () => read++ < MOST_READ
}

/** Cards keep local time, so all their dates move with the time zone and the season, but never by a day. */
const isSameTime = (one: number, other: number) =>
  Math.abs(one - other) < DAY_MS && Math.round(one - other) % HALF_HOUR_MS === 0

const PIECE_BYTES = 64 * 1024
/** Here recorders write at last how long their sound is. */
const HEADER_BYTES = 16 * 1024
const CONTENT = 'sound:'
/** Whoever gives a recording another title has all of it written anew, with the same sound a little further on. */
const SAMPLE_BYTES = 128
/** Silence, which is the same everywhere, has fewer different bytes, also where an encoder fills it with its name. */
const LEAST_VALUES = 28
/** Further than a title, or the tables of a long film, move the sound. */
const REACH_BYTES = 1024 * 1024
/** Cover art is hardly ever larger. Some formats have it before the sound, and others behind it. */
const COVER_BYTES = 16 * REACH_BYTES
/** Earlier versions kept the digest of so many bytes from the beginning. */
const FORMER_BYTES = 1024 * 1024

export const isFormerContent = (content: string) => content !== '' && !content.startsWith(CONTENT)

/** The digest, without the sample that earlier versions did not keep. */
export const digestIn = (content: string) => content.split(' ', 1)[0] ?? ''
const sampleIn = (content: string) => Buffer.from(content.split(' ')[1] ?? '', 'base64')
export const isSameContent = (one: string, other: string) => one !== '' && digestIn(one) === digestIn(other)
/** Whether this version has read it, and knows it again with another title. */
export const isSampled = (content: string) => content.includes(' ')
/** Whether no other recording has the same, which many a silent one has. */
export const isDistinct = (content: string) => sampleIn(content).length > 0

function takeSample(sound: Buffer): string {
  for (let start = 0; start + SAMPLE_BYTES <= sound.length; start += SAMPLE_BYTES) {
    const sample = sound.subarray(start, start + SAMPLE_BYTES)
    if (new Set(sample).size >= LEAST_VALUES) return sample.toString('base64')
  }
  return ''
}

/**
 * Stands for the first `bytes` of a recording: a digest of their beginning, middle and end, and a sample of the middle.
 * One that its recorder has gone on with still gives the same for its earlier length. Answers an empty text for a file
 * that cannot be read.
 */
export async function contentOf(path: string, bytes: number): Promise<string> {
  const start = bytes > 2 * HEADER_BYTES ? HEADER_BYTES : 0
  const isShort = bytes - start <= 3 * PIECE_BYTES
  const pieces = isShort ? [start] : [start, Math.floor((start + bytes - PIECE_BYTES) / 2), bytes - PIECE_BYTES]
  const piece = Buffer.alloc(isShort ? bytes - start : PIECE_BYTES)
  const content = await whereReadable(path, async (file) => {
    const digest = createHash('sha256').update(String(bytes))
    let sample = ''
    for (const [index, position] of pieces.entries()) {
      const sound = await readPiece(file, piece, position)
      digest.update(sound)
      // All files of one recorder begin with the same header.
      const [quarter, middle] = [sound.length / 4, sound.length / 2]
      if (isShort) sample = takeSample(sound.subarray(middle)) || takeSample(sound.subarray(quarter, middle))
      else if (index === 1) sample = takeSample(sound)
    }
    return `${CONTENT}${digest.digest('hex')} ${sample}`
  })
  return content ?? ''
}

async function readPiece(file: FileHandle, piece: Buffer, position: number): Promise<Buffer> {
  let length = 0
  let read: number
  do {
    read = (await file.read(piece, length, piece.length - length, position + length)).bytesRead
    length += read
  } while (read > 0 && length < piece.length)
  return piece.subarray(0, length)
}

/** Whether somebody has written it anew where it lay. The recordings of other cards need not be read for that. */
async function holdsSampleOf({ bytes, content, home, madeAt }: FileMarks, file: FoundFile): Promise<boolean> {
  const grownBy = file.bytes - bytes
  if (!isDistinct(content) || Math.abs(grownBy) > COVER_BYTES) return false
  // Whoever gives it a title may also move it into another folder.
  const isOfSameBirth = isSureBirth(madeAt) && file.madeAt === madeAt
  if (!isOfSameBirth && (await homeOf(file.path)) !== home) return false
  const piece = Buffer.alloc(2 * (REACH_BYTES + PIECE_BYTES))
  for (const movedBy of Math.abs(grownBy) > REACH_BYTES ? [grownBy, 0] : [0]) {
    const around = Math.max(0, Math.floor(bytes / 2) + movedBy - REACH_BYTES - PIECE_BYTES)
    const sound = await whereReadable(file.path, (opened) => readPiece(opened, piece, around))
    if (sound?.includes(sampleIn(content))) return true
  }
  return false
}

export const formerContentOf = async (path: string, bytes: number) =>
  (await whereReadable(path, () => digestOfFile(path, 'sha256', Math.min(bytes, FORMER_BYTES)))) ?? ''

async function whereReadable<Result>(
  filePath: string,
  read: (file: FileHandle) => Promise<Result>,
): Promise<Result | undefined> {
  const look = async () => {
    const file = await openFile(filePath)
    return read(file).finally(() => file.close())
  }
  try {
    return await lookInTurn(filePath, look)
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'same-file', message: 'Cannot read the recording', context: { filePath }, extra })
    return undefined
  }
}

/** What the dates say. Those of another card may say so as well. */
export const isAsDated = (file: FoundFile, known: FileMarks) =>
  file.bytes === known.bytes && isSameTime(file.changedAt, known.changedAt)

/** Whether it was written, renamed or marked since. */
export const isTouched = (file: FoundFile, { touchedAt }: Pick<FileMarks, 'touchedAt'>) =>
  typeof touchedAt === 'number' && file.touchedAt !== touchedAt

/** Nothing of it need be read. */
const isSurelySame = (file: FoundFile, known: FileMarks) =>
  file.bytes === known.bytes &&
  file.changedAt === known.changedAt &&
  file.madeAt === known.madeAt &&
  isSureBirth(known.madeAt) &&
  !isTouched(file, known)

/** "changed": its recorder has gone on with it, or somebody has worked on it. */
export type Likeness = 'same' | 'changed' | 'other'

/** Reads only what the dates leave in doubt. */
export async function compare(file: FoundFile, known: FileMarks, mayRead = () => true): Promise<Likeness> {
  const isAsLong = file.bytes === known.bytes
  const isFormer = isFormerContent(known.content)
  // Some programs overwrite a file and set its old date.
  const isRead = isAsLong && !isFormer && known.content !== '' && Boolean(file.content)
  if (!isRead && (isSurelySame(file, known) || (isAsDated(file, known) && !mayRead()))) return 'same'
  const readAgain = () => (isFormer ? formerContentOf : contentOf)(file.path, known.bytes)
  const content = known.content && file.bytes >= known.bytes && ((isRead && file.content) || (await readAgain()))
  if (content && isSameContent(content, known.content)) return isAsLong ? 'same' : 'changed'
  if (await holdsSampleOf(known, file)) return 'changed'
  if (file.bytes < known.bytes ? known.content : content && (isAsLong || !isFormer)) return 'other'
  if (isAsLong && isAsDated(file, known)) return 'same'
  return known.madeAt >= FIRST_BIRTH && file.madeAt === known.madeAt ? 'changed' : 'other'
}

/** Whether it is what was heard, and nobody has worked on it since: whoever silences a passage may leave its length. */
export const isUntouched = async (file: FoundFile, known: FileMarks) =>
  isAsDated(file, known) && (await compare(file, known)) === 'same'
