import { mkdir, writeFile } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { CONFIG } from '@main/core/config'
import { asidePath } from '@main/core/files'
import { writeAsideByProgram } from '@main/core/open-place'
import { removeFile } from '@main/core/remove'
import { tryGetErrorMessage } from '@shared/log/errors'
import { COUNTED_SOUND, IN_ONE_FORMAT, isChanging, KNOWN_CHANNELS } from './changing-sound'
import { mediaInput } from './media-input'
import { askFfmpeg, execPersistently, persistently } from './persistent-ffmpeg'
import { pipeFfmpeg } from './run-ffmpeg'

/** With this, ffmpeg leaves out a piece or its end, and calls that a success. */
const UNREADABLE = /impossible to open|input\/output error/i
/** MP4 holds the sound of nearly all stations, though some of it only when allowed to. */
const UNKNOWN_TO_MP4 = /could not find tag for codec/i
const AS_AAC = ['-c:a', 'aac', '-af', KNOWN_CHANNELS]
const AS_H264 = ['-c:v', 'libx264', '-preset', 'veryfast', '-pix_fmt', 'yuv420p']
/** From the quickest to the one that MP4 always knows. */
const ENCODINGS = [[], AS_AAC, [...AS_H264, ...AS_AAC]]
/** As long as the sound. */
const BLACK = ['-filter_complex', '[0:a:0]showwaves=s=320x180:r=1:colors=black[black]', '-map', '[black]']
const SHARED_SOUND = ['-map', '0:a:0', ...IN_ONE_FORMAT]
const SAME_TIMES = ['-muxdelay', '0', '-muxpreload', '0', '-f', 'mpegts']

/** Stands in the format of a piece whose sound changes half-way. */
const CHANGES = 'and others'

export interface Piece {
  path: string
  /** Where the next one takes over, by the clock of this one. */
  until?: number
}

/** Its codecs, in order, and how its sound is sampled. */
async function formatOf(path: string): Promise<string> {
  const nothing = ['-map', '0:v?', '-map', '0:a?', '-c', 'copy', '-t', '0', '-f', 'null', '-']
  const described = await askFfmpeg([...mediaInput(path), ...nothing])
  const streams = described.matchAll(/^ +Stream #0:.*?: (Video: \w+|Audio: .*? Hz, \w+)/gm)
  return [...Array.from(streams, ([, of]) => of), ...((await isChanging(path)) ? [CHANGES] : [])].join()
}

/**
 * After a pause or an advert, a site may go on in another format. A file can change the size of its picture half-way, but no
 * codec: what came later would be lost. Beside one with a picture, sound alone gets a black one.
 */
async function shareFormat(pieces: Piece[], folder: string, signal?: AbortSignal): Promise<void> {
  const formats = new Map<Piece, string>()
  for (const piece of pieces) formats.set(piece, await formatOf(piece.path))
  const all = new Set(formats.values())
  if (all.size < 2 && ![...all].join().includes(CHANGES)) return
  const hasPicture = [...all].join().includes('Video: ')
  for (const [piece, format] of formats) {
    // The disk of one that lies elsewhere may be full, or can only be read by now.
    const isHere = dirname(piece.path) === folder
    const path = isHere ? piece.path : asidePath(join(folder, basename(piece.path)))
    await writeAsideByProgram<unknown>(path, (aside) =>
      hasPicture ? addPicture(piece, format, aside, signal) : countSound(piece, aside, signal),
    )
    piece.path = path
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

/** Makes one film or recording of them. Each that lies beside it may be changed for it. */
export async function joinPieces(pieces: Piece[], target: string, signal?: AbortSignal): Promise<void> {
  const given = pieces.map(({ path }) => path)
  try {
    await shareFormat(pieces, dirname(target), signal)
    await concatenate(pieces, target, signal)
  } finally {
    for (const { path } of pieces) if (!given.includes(path)) await removeFile(path)
  }
}

async function concatenate(pieces: Piece[], target: string, signal?: AbortSignal): Promise<void> {
  const lines = pieces.map(
    ({ path, until }) => `file ${quote(path)}\n${until === undefined ? '' : `outpoint ${until}\n`}`,
  )
  await mkdir(CONFIG.whisperCpp.outputJsonDir, { recursive: true })
  // Not beside them: where others may write, it could name any file of the user's.
  const list = asidePath(join(CONFIG.whisperCpp.outputJsonDir, 'pieces.ffconcat'))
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
