import { open, stat } from 'node:fs/promises'
import { extname } from 'node:path'
import { OBS_LOGGER } from '@main/core/logger'
import { wholeInput } from './media-input'
import { readOggSound } from './ogg-pages'
import { findPlayedSound, type PlayedSound } from './played-sound'
import { describeFile, execFfmpeg } from './run-ffmpeg'
import { beginsAsWav, goesOnBehindEnd, holdsSamples } from './wav-header'

// ffmpeg also prints the file's tags, which may say anything: only its own lines are matched.
const DURATION = /^ {2}Duration: ((\d{2,}):(\d\d):(\d\d\.\d\d))/m
/** The cover of an audio file is listed as a video stream too. */
const VIDEO_STREAM = /^ +(Stream #0:\d+\S*: Video)(?!.*\(attached pic\))/m
const KNOWN_SOUND = /^ +Stream #0:\d+\S*: Audio(?!.* 0 channels)/m
const NAMES_TRACKS_LATE = /^Input #0, (mpeg|mpegts|flv),/m
/** Sound without a header is taken to go on at the rate of its first moments. */
const ESTIMATED = /^\[\w+ @ \w+\] Estimating duration from bitrate/m
const OGG = /^Input #0, ogg, /m
const WAV_CONTAINER = /^Input #0, wav, from /m
const ENGINE_PCM = /^ +Stream #0:0\S*: Audio: pcm_s16le\b[^,]*, 16000 Hz, (mono|stereo|[12] channels),/m

export interface MediaInfo {
  /** Seconds; 0 for a file without any. */
  duration: number
  isVideo: boolean
  hasSound: boolean
}

/** A recording that was streamed to its file states no length, so its sound is read through. It is not decoded. */
async function measureSound(filePath: string, signal?: AbortSignal): Promise<number> {
  const readThrough = ['-vn', '-c', 'copy', '-f', 'null', '-']
  const measure = [...(await wholeInput(filePath)), '-v', 'error', '-progress', 'pipe:1', ...readThrough]
  const { all } = await execFfmpeg(measure, { signal })
  const microseconds = [...all.matchAll(/^out_time_us=(\d+)/gm)].at(-1)?.[1]
  return Number(microseconds ?? 0) / 1e6
}

/** As if the file ended after so many bytes, whatever length it states. 0 where that can't be told. */
export const measureBeginning = (filePath: string, bytes: number): Promise<number> =>
  measureSound(`subfile,,start,0,end,${bytes},,:${filePath}`).catch(() => 0)

/** Files that were looked into when they were dropped are asked about once more when they are converted. */
const soundAt = new Map<string, { state: string; sound?: PlayedSound }>()
const MOST_REMEMBERED = 2000

async function stateOf(filePath: string): Promise<string | undefined> {
  const status = await stat(filePath).catch(() => undefined)
  return status && [status.ino, status.size, status.mtimeMs, status.ctimeMs].join()
}

async function isOggChain(filePath: string): Promise<boolean> {
  const file = await open(filePath)
  return readOggSound(file)
    .then((sound) => sound?.isChain ?? false)
    .finally(() => file.close())
}

interface Look {
  description: string
  sound?: PlayedSound
  /** Whether ffmpeg tells the length of the first piece, or none. */
  isChain: boolean
}

async function lookInto(filePath: string, signal?: AbortSignal): Promise<Look> {
  const state = await stateOf(filePath)
  const describe = (looksFar: boolean) => describeFile(filePath, 'FFMPEG-INFO', signal, looksFar)
  let description = await describe(false)
  const looksFar = NAMES_TRACKS_LATE.test(description) && !KNOWN_SOUND.test(description)
  if (looksFar) description = await describe(true)
  const isChain = OGG.test(description) && (await isOggChain(filePath))
  const sound = findPlayedSound(description, looksFar, isChain)
  soundAt.delete(filePath)
  if (state) soundAt.set(filePath, { state, sound })
  const [oldest = ''] = soundAt.keys()
  if (soundAt.size > MOST_REMEMBERED) soundAt.delete(oldest)
  return { description, sound, isChain }
}

export async function getMediaInfo(filePath: string, signal?: AbortSignal): Promise<MediaInfo> {
  const { description, sound, isChain } = await lookInto(filePath, signal)
  const [, durationRaw, hours = 0, minutes = 0, seconds = 0] = DURATION.exec(description) ?? []
  const videoRaw = VIDEO_STREAM.exec(description)?.[1]
  const isUntold = isChain || ESTIMATED.test(description) || sound?.isDayClock || (await goesOnBehindEnd(filePath))
  const stated = isUntold ? 0 : Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds)
  const duration = stated || !sound ? stated : await measureSound(filePath, signal)
  const info = { duration, isVideo: Boolean(videoRaw), hasSound: sound !== undefined }
  if (durationRaw || videoRaw) {
    OBS_LOGGER.debug({
      event: 'ffmpeg.media-info',
      message: 'Parsed media info',
      context: { filePath, ...info },
      extra: { durationRaw, videoRaw },
    })
  }
  return info
}

/** The sound that a player lets be heard of the file; nothing for a file without any. */
export async function playedSoundOf(filePath: string, signal?: AbortSignal): Promise<PlayedSound | undefined> {
  const known = soundAt.get(filePath)
  if (known && known.state === (await stateOf(filePath))) return known.sound
  return (await lookInto(filePath, signal)).sound
}

/** ffmpeg reports success also when nothing could be decoded, and leaves a file of headers. */
export async function assertPlayable(path: string): Promise<void> {
  const isFilled = (await beginsAsWav(path)) ? await holdsSamples(path) : (await getMediaInfo(path)).duration > 0
  if (!isFilled) throw new Error('The converted file is empty')
}

/** The channels of a 16 kHz 16-bit WAV file, or 0 for any other file. */
async function engineReadyChannels(path: string, signal?: AbortSignal): Promise<number> {
  // Spares most files a start of ffmpeg, which would also take a file with tags in front for a WAV. The engines do not.
  if (!(await beginsAsWav(path)) || (await goesOnBehindEnd(path))) return 0
  const description = await describeFile(path, 'FFMPEG-PROBE', signal)
  const layout = WAV_CONTAINER.test(description) ? ENGINE_PCM.exec(description)?.[1] : undefined
  if (!layout || !DURATION.test(description)) return 0
  return layout === 'mono' || layout === '1 channels' ? 1 : 2
}

export async function isWhisperCompatibleFormat(filePath: string, signal?: AbortSignal): Promise<boolean> {
  if ((await engineReadyChannels(filePath, signal)) === 0) return false
  OBS_LOGGER.info({ event: 'ffmpeg.compatible.check', message: 'Already Whisper-compatible', context: { filePath } })
  return true
}

export async function isSpeakerDiarizationCompatibleFormat(filePath: string): Promise<boolean> {
  return extname(filePath).toLowerCase() === '.wav' && (await engineReadyChannels(filePath)) === 1
}
