import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { mediaInput } from '@main/converter/media-input'
import { findPlayerTrouble } from '@main/converter/player-trouble'
import { pipeFfmpeg } from '@main/converter/run-ffmpeg'
import { CONFIG } from '@main/core/config'
import { asidePath, pathExists } from '@main/core/files'
import { isManualStop } from '@main/core/manual-stop'
import { writeAsideByProgram } from '@main/core/open-place'
import { removeFile } from '@main/core/remove'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isStretchOf, startOfStretch } from '../file-names'

// A broadcast is recorded in stretches: each loss of the connection, and each end of the application, begins another.
// A site hands out the last minutes once more, so a stretch begins before the one ahead of it has ended.

/** More than a stretch goes back. */
const REPEAT_SECONDS = 20 * 60
/** Where a connection broke off, the last packets may have arrived in part. */
const DAMAGED_PACKETS = 2
/** Fewer may be alike by chance. */
const FEWEST_ALIKE = 10

/** With this, ffmpeg leaves out a stretch or its end, and calls that a success. */
const UNREADABLE = /impossible to open|input\/output error/i
/** MP4 holds the sound of nearly all stations, though some of it only when allowed to. */
const UNKNOWN_TO_MP4 = /could not find tag for codec/i
/** Speex does not say where its one channel is heard, which AAC has to know. ffmpeg 6.1 finds out only when resampling. */
const KNOWN_CHANNELS = 'aresample,aformat=channel_layouts=mono|stereo'
const AS_AAC = ['-c:a', 'aac', '-af', KNOWN_CHANNELS]
const AS_H264 = ['-c:v', 'libx264', '-preset', 'veryfast', '-pix_fmt', 'yuv420p']
/** From the quickest to the one that MP4 always knows. */
const ENCODINGS = [[], AS_AAC, [...AS_H264, ...AS_AAC]]
/** As long as the sound. */
const BLACK = ['-filter_complex', '[0:a:0]showwaves=s=320x180:r=1:colors=black[black]', '-map', '[black]']
const inOneFormat = (times: string) => ['-c:a', 'aac', '-af', `${times},${KNOWN_CHANNELS}`, '-ar', '48000', '-ac', '2']
/** Of several frames in one packet, ffmpeg times all but the first by the format that came first: off by up to half a second. */
export const IN_ONE_FORMAT = inOneFormat('aresample=async=1:min_hard_comp=0.5')
const SHARED_SOUND = ['-map', '0:a:0', ...IN_ONE_FORMAT]
/** All times of sound alone go by its first format. Without any, ffmpeg counts what it hears. */
export const COUNTED_SOUND = inOneFormat('asetpts=NAN')
const SAME_TIMES = ['-muxdelay', '0', '-muxpreload', '0', '-f', 'mpegts']

/** Stands in the format of a stretch whose sound changes half-way. */
const CHANGES = 'and others'
/** Some two seconds. Behind a short advert with one channel that was missed, all would be silent. */
const BYTES_APART = 32_768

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

/** A desktop that ends a session ends each of its programs once, and the application then still joins what it has. */
const persistently = <Result>(run: () => Promise<Result>): Promise<Result> =>
  run().catch((error) => {
    if (!isManualStop(error)) throw error
    return run()
  })
const execPersistently: typeof ffmpegAction.execFfmpeg = (...call) =>
  persistently(() => ffmpegAction.execFfmpeg(...call))

/** Answers also what ffmpeg says of a file that it cannot read. */
async function read(args: string[]): Promise<string> {
  const { all } = await execPersistently(args).catch((error) => {
    if (isManualStop(error)) throw error
    return { all: tryGetErrorMessage(error) }
  })
  return all
}

/** Nothing for a file without sound, or with too little of it. */
async function readSound(path: string, range: string[]): Promise<SoundPacket[]> {
  const listed = [...range, ...mediaInput(path), '-map', '0:a:0', '-c', 'copy', '-copyts', '-f', 'framecrc', '-']
  const all = await read(['-v', 'error', ...listed])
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

interface Piece {
  path: string
  /** Where the next one takes over, by the clock of this one. */
  until?: number
}

interface Kept extends Piece {
  sound: SoundPacket[]
}

const isShort = (sound: SoundPacket[]) => (sound.at(-1)?.time ?? 0) - (sound[0]?.time ?? 0) < REPEAT_SECONDS

async function leaveOutRepeats(stretches: string[]): Promise<Kept[]> {
  const kept: Kept[] = []
  for (const path of stretches) {
    const sound = await readBeginning(path)
    if (sound.length === 0) continue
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

/** After an advert, the sound may be sampled otherwise. Each of its frames says so, and nothing else does. */
export async function isChanging(path: string): Promise<boolean> {
  await mkdir(CONFIG.whisperCpp.outputJsonDir, { recursive: true })
  const frames = asidePath(join(CONFIG.whisperCpp.outputJsonDir, 'stretch.frames'))
  try {
    await read(['-v', 'error', ...mediaInput(path), '-map', '0:a:0', '-c', 'copy', '-f', 'data', frames])
    // A picture may have its sound elsewhere.
    return (await pathExists(frames)) && (await findPlayerTrouble(frames, BYTES_APART)) === 'changes'
  } finally {
    await removeFile(frames)
  }
}

/** Its codecs, in order, and how its sound is sampled. */
async function formatOf(path: string): Promise<string> {
  const nothing = ['-map', '0:v?', '-map', '0:a?', '-c', 'copy', '-t', '0', '-f', 'null', '-']
  const described = await read([...mediaInput(path), ...nothing])
  const streams = described.matchAll(/^ +Stream #0:.*?: (Video: \w+|Audio: .*? Hz, \w+)/gm)
  return [...Array.from(streams, ([, of]) => of), ...((await isChanging(path)) ? [CHANGES] : [])].join()
}

/**
 * After a pause or an advert, a site may go on in another format. A file can change the size of its picture half-way, but no
 * codec: what came later would be lost. Beside one with a picture, sound alone gets a black one.
 */
async function shareFormat(pieces: Piece[], signal?: AbortSignal): Promise<void> {
  const formats = new Map<Piece, string>()
  for (const piece of pieces) formats.set(piece, await formatOf(piece.path))
  const all = new Set(formats.values())
  if (all.size < 2 && ![...all].join().includes(CHANGES)) return
  const hasPicture = [...all].join().includes('Video: ')
  for (const [piece, format] of formats) {
    await writeAsideByProgram<unknown>(piece.path, (aside) =>
      hasPicture ? addPicture(piece, format, aside, signal) : countSound(piece, aside, signal),
    )
    // Already left out, and counted otherwise by now.
    if (!hasPicture) piece.until = undefined
  }
}

function addPicture({ path }: Piece, format: string, aside: string, signal?: AbortSignal) {
  const own = ['-map', '0:v:0', ...(format.includes('Video: h264') ? ['-c:v', 'copy'] : AS_H264)]
  const picture = format.includes('Video: ') ? own : [...BLACK, ...AS_H264]
  const args = ['-v', 'error', '-copyts', ...mediaInput(path), ...picture, ...SHARED_SOUND, ...SAME_TIMES, '-y', aside]
  return execPersistently(args, { signal })
}

function countSound({ path, until }: Piece, aside: string, signal?: AbortSignal) {
  const sound = ['-map', '0:a:0', '-c', 'copy', ...(until === undefined ? [] : ['-to', String(until)])]
  const copy = ['-v', 'error', '-copyts', ...mediaInput(path), ...sound, '-f', 'nut', 'pipe:1']
  const count = ['-v', 'error', '-f', 'nut', '-i', 'pipe:0', ...COUNTED_SOUND, ...SAME_TIMES, '-y', aside]
  return persistently(() => pipeFfmpeg(copy, count, signal))
}

const quote = (path: string) => `'${resolve(path).replaceAll("'", "'\\''")}'`

/** Makes one file of them, in which nothing is there twice. They go once it is whole. */
export async function joinStretches(stretches: string[], target: string, signal?: AbortSignal): Promise<void> {
  await joinPieces(await leaveOutRepeats(stretches), target, signal)
  for (const path of stretches) await removeFile(path)
}

export async function joinPieces(pieces: Piece[], target: string, signal?: AbortSignal): Promise<void> {
  await shareFormat(pieces, signal)
  const lines = pieces.map(
    ({ path, until }) => `file ${quote(path)}\n${until === undefined ? '' : `outpoint ${until}\n`}`,
  )
  await mkdir(CONFIG.whisperCpp.outputJsonDir, { recursive: true })
  // Not beside them: where others may write, it could name any file of the user's.
  const list = asidePath(join(CONFIG.whisperCpp.outputJsonDir, 'stretches.ffconcat'))
  await writeFile(list, `ffconcat version 1.0\n${lines.join('')}`)
  const [whitelist = '', containers = ''] = mediaInput(list)
  const input = ['-f', 'concat', '-safe', '0', whitelist, `concat,${containers}`, '-i', list]
  const streams = ['-map', '0:v?', '-map', '0:a?', '-c', 'copy', '-strict', '-2', '-movflags', '+faststart']
  const write = async (aside: string, [encoding = [], ...others] = ENCODINGS): Promise<void> => {
    const args = ['-v', 'error', ...input, ...streams, ...encoding, '-y', aside]
    try {
      const { stderr } = await execPersistently(args, { signal })
      if (UNREADABLE.test(stderr)) throw new Error(stderr)
    } catch (error) {
      if (others.length === 0 || !UNKNOWN_TO_MP4.test(tryGetErrorMessage(error))) throw error
      await write(aside, others)
    }
  }
  try {
    await writeAsideByProgram(target, (aside) => write(aside))
  } finally {
    await removeFile(list)
  }
}
