import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { joinPieces, type Piece } from '@main/converter/join-pieces'
import { mediaInput } from '@main/converter/media-input'
import { askFfmpeg } from '@main/converter/persistent-ffmpeg'
import { sha256OfFile } from '@main/core/files'
import { removeFile } from '@main/core/remove'
import { isStretchOf, startOfStretch } from '../file-names'

// A broadcast is recorded in stretches: each loss of the connection, and each end of the application, begins another.
// A site hands out the last minutes once more, so a stretch begins before the one ahead of it has ended.

/** More than a stretch goes back. */
const REPEAT_SECONDS = 20 * 60
/** Where a connection broke off, the last packets may have arrived in part. */
const DAMAGED_PACKETS = 2
/** Fewer may be alike by chance. */
const FEWEST_ALIKE = 10

interface SoundPacket {
  /** Seconds, by the clock of its file. */
  time: number
  sum: string
}

/** In the order in which they were recorded. */
export async function findStretches(folder: string, stem: string): Promise<string[]> {
  const names = (await readdir(folder)).filter((name) => isStretchOf(stem, name))
  return names.sort((a, b) => startOfStretch(a) - startOfStretch(b)).map((name) => join(folder, name))
}

/** Nothing for a file without sound, or with too little of it. */
async function readSound(path: string, range: string[]): Promise<SoundPacket[]> {
  const listed = [...range, ...mediaInput(path), '-map', '0:a:0', '-c', 'copy', '-copyts', '-f', 'framecrc', '-']
  const all = await askFfmpeg(['-v', 'error', ...listed])
  const [, ticks = '1', rate = '1'] = /^#tb 0: (\d+)\/(\d+)/m.exec(all) ?? []
  return [...all.matchAll(/^0, *(-?\d+), *-?\d+, *\d+, *(\d+, *0x\w+)/gm)].map(([, time, sum = '']) => ({
    time: (Number(time) * Number(ticks)) / Number(rate),
    sum,
  }))
}

const readEnd = (path: string) => readSound(path, ['-sseof', `-${REPEAT_SECONDS}`])
/** So far that a stretch which is wholly repeated can be told from one that goes on. */
const readBeginning = (path: string) => readSound(path, ['-t', String(2 * REPEAT_SECONDS)])

/** The place in `earlier` from which `later` has the same, bit by bit, and whether it then goes on. */
export function findRepeat(earlier: SoundPacket[], later: SoundPacket[]) {
  for (const [start, { time }] of earlier.entries()) {
    const left = earlier.length - start
    const compared = Math.min(left, later.length) - DAMAGED_PACKETS
    if (compared < FEWEST_ALIKE) return undefined
    let alike = 0
    while (alike < compared && earlier[start + alike]?.sum === later[alike]?.sum) alike++
    if (alike === compared) return { time, goesOn: later.length > left }
  }
  return undefined
}

/** Whether a stretch has anything that the one before it lacks. */
export async function hasNews(stretch: string, before?: string): Promise<boolean> {
  const sound = await readBeginning(stretch)
  return sound.length > 0 && (!before || (findRepeat(await readEnd(before), sound)?.goesOn ?? true))
}

interface Kept extends Piece {
  sound: SoundPacket[]
}

const isShort = (sound: SoundPacket[]) => (sound.at(-1)?.time ?? 0) - (sound[0]?.time ?? 0) < REPEAT_SECONDS

async function leaveOutRepeats(stretches: string[]): Promise<Kept[]> {
  const kept: Kept[] = []
  for (const path of stretches) {
    const sound = await readBeginning(path)
    if (sound.length === 0) {
      // Fails where its disk does not give all of it: what is left out is deleted with the others.
      await sha256OfFile(path)
      continue
    }
    let before = kept.at(-1)
    // It may go back so far that it has all of a short one.
    while (before && isShort(before.sound) && findRepeat(sound, before.sound)?.goesOn === false) {
      kept.pop()
      before = kept.at(-1)
    }
    const repeat = before && findRepeat(await readEnd(before.path), sound)
    if (repeat?.goesOn === false) continue
    if (before) before.until = repeat?.time
    kept.push({ path, sound })
  }
  return kept
}

/** Makes one file of them, in which nothing is there twice. They go once it is whole. */
export async function joinStretches(stretches: string[], target: string, signal?: AbortSignal): Promise<void> {
  await joinPieces(await leaveOutRepeats(stretches), target, signal)
  // The first may lie on another disk, which can only be read by now.
  for (const path of stretches) await removeFile(path).catch(() => {})
}
