/*
 * Turns recordings into archives, M4A or MP4, and cuts a part out of a recording in place.
 * Compressed archives and raw samples go through one chain: the arguments are built, the run is
 * wrapped in start and end logs, and ffmpeg then writes to a place aside under a lock and a check
 * that the name is free. A WAV archive from a media file leaves that chain early and hands the
 * final path to a converter. Failures reach the caller as rejections, and a caller may delete its
 * source only after success.
 */
import { pathExists } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { isManualStop } from '@main/core/manual-stop'
import { writeAsideByProgram } from '@main/core/open-place'
import {
  AUDIO_ARCHIVE_BITRATE,
  AUDIO_ARCHIVE_PRESETS,
  type AudioArchivePreset,
  resolveAudioArchiveOutputFormat,
} from '@shared/constants/audio-archive'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { RawPcm } from '@shared/types/recording'
import { convertToWav } from './engine-wav'
import { assertPlayable } from './media-info'
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG, WHISPER_TRANSCRIBE_FFMPEG } from './presets'
import { execFfmpeg } from './run-ffmpeg'

const { Balanced, Compact } = AUDIO_ARCHIVE_PRESETS
const FAST_START = ['-movflags', '+faststart']
/**
 * 4:2:0 colour, since many players cannot decode H.264 with finer colour.
 */
const H264_AND_AAC = ['-c:v', 'libx264', '-preset', 'veryfast', '-pix_fmt', 'yuv420p', '-c:a', 'aac', ...FAST_START]

/**
 * All but `conversion` goes into the log records as context; `format` serves only there.
 */
interface ArchiveConversion {
  inputPath: string
  outputPath: string
  preset: AudioArchivePreset
  format: string
  conversion(): Promise<void>
}

/**
 * Keyed by the path that is written, and shared by new files and cuts, so a cut waits for an
 * archive still being written under that name.
 */
const outputLock = new KeyedLock()

/**
 * Callers delete the recording once this has succeeded. So an occupied name is a failure:
 * skipping would lose the new recording, and overwriting the old one.
 */
function underNewName(outputPath: string, write: () => Promise<void>): Promise<void> {
  return outputLock.run(outputPath, async () => {
    // Looked up only once the lock is held: of two calls for one name, the second then finds the
    // file of the first and fails.
    if (await pathExists(outputPath)) throw new Error(`Output file already exists: ${outputPath}`)
    await write()
  })
}

function saveAs(outputPath: string, write: (aside: string) => Promise<unknown>): Promise<void> {
  return underNewName(outputPath, () =>
    writeAsideByProgram(
      outputPath,
      async (aside) => {
        await write(aside)
        // Must stay within the callback: its rejection fails the whole save, and the caller keeps
        // its recording.
        await assertPlayable(aside)
      },
      { isNew: true },
    ),
  )
}

const aac = (bitrate: string, ...more: string[]) => ['-vn', '-c:a', 'aac', '-b:a', bitrate, ...more, ...FAST_START]
/** For speech at 16 kHz it takes a third of the time, and comes nearer to what was said. */
const FAST_CODER = ['-aac_coder', 'fast']

function encode(input: string[], codec: readonly string[], outputPath: string): Promise<void> {
  // "-y" concerns only the place aside. The final name is guarded by the check before.
  return saveAs(outputPath, (aside) => execFfmpeg([...input, ...FFMPEG_IGNORE_LOG, ...codec, '-y', aside]))
}

export function convertToM4a(inputPath: string, outputPath: string, bitrate = '128k'): Promise<void> {
  return encode(mediaInput(inputPath), aac(bitrate), outputPath)
}

function archive(
  input: string[],
  inputPath: string,
  outputPath: string,
  preset: AudioArchivePreset,
  coder: string[] = [],
): Promise<void> {
  const format = resolveAudioArchiveOutputFormat(preset)
  // Every preset but Compact takes the Balanced rate. For WAV it goes unused.
  const bitrate = AUDIO_ARCHIVE_BITRATE[preset === Compact ? Compact : Balanced]
  const codec = format === 'wav' ? WHISPER_TRANSCRIBE_FFMPEG : aac(bitrate, ...coder)
  const conversion = () => encode(input, codec, outputPath)
  return runAudioArchiveConversion({ inputPath, outputPath, preset, format, conversion })
}

/** The lossless archive is the WAV that the engines hear too. */
export function convertToAudioArchive(
  inputPath: string,
  outputPath: string,
  preset: AudioArchivePreset = Balanced,
  toWav = convertToWav,
): Promise<void> {
  const format = resolveAudioArchiveOutputFormat(preset)
  if (format !== 'wav') return archive(mediaInput(inputPath), inputPath, outputPath, preset)
  // `toWav` gets the final path itself, so writing aside and checking the result are left to it.
  const conversion = () => underNewName(outputPath, () => toWav(inputPath, outputPath))
  return runAudioArchiveConversion({ inputPath, outputPath, preset, format, conversion })
}

export function convertRawPcmToAudioArchive(
  inputPath: string,
  outputPath: string,
  { sampleFormat, sampleRate, channels }: RawPcm,
  preset: AudioArchivePreset = Balanced,
): Promise<void> {
  const samples = sampleFormat === 's16le' ? 's16le' : 'f32le'
  // Raw samples have no header, so format, rate and channels must stand before "-i", where ffmpeg
  // applies them to the input.
  const input = ['-f', samples, '-ar', String(sampleRate), '-ac', String(channels), '-i', inputPath]
  return archive(input, inputPath, outputPath, preset, FAST_CODER)
}

export async function runAudioArchiveConversion({ conversion, ...context }: ArchiveConversion): Promise<void> {
  const startedAt = Date.now()
  OBS_LOGGER.info({ event: 'ffmpeg.audio-archive.start', message: 'Audio archive conversion started', context })
  try {
    await conversion()
  } catch (error) {
    const extra = { durationMs: Date.now() - startedAt, error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({
      event: 'ffmpeg.audio-archive.failed',
      message: 'Audio archive conversion failed',
      context,
      extra,
    })
    throw error
  }
  const extra = { durationMs: Date.now() - startedAt }
  OBS_LOGGER.info({
    event: 'ffmpeg.audio-archive.complete',
    message: 'Audio archive conversion completed',
    context,
    extra,
  })
}

/** Copies the streams where MP4 can hold them, and encodes them anew where not. */
export function convertToMp4(inputPath: string, outputPath: string): Promise<void> {
  const input = [...mediaInput(inputPath), ...FFMPEG_IGNORE_LOG, '-y']
  return saveAs(outputPath, async (aside) => {
    try {
      await execFfmpeg([...input, '-c:v', 'copy', '-c:a', 'copy', aside])
    } catch (error) {
      // A stop must not set off the far longer encoding.
      if (isManualStop(error)) throw error
      OBS_LOGGER.warn({
        event: 'ffmpeg.convert.mp4.copy-failed',
        message: 'Stream copy to mp4 failed, retrying with transcode fallback',
        context: { inputPath, outputPath },
        extra: { error: tryGetErrorMessage(error) },
      })
      // Writes to the same place again; the "-y" in `input` lets it replace what the failed copy
      // left.
      await execFfmpeg([...input, ...H264_AND_AAC, aside])
    }
  })
}

/**
 * Drops fractions: 3725.9 gives 01:02:05.
 */
function clockTime(seconds: number): string {
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60]
  return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')
}

/** Replaces the file by a part of it, in whole seconds. A range that holds no sound leaves it as it was. */
export function sliceRecordingWav({ inputPath, start, end }: { inputPath: string; start: number; end?: number }) {
  // An end of 0 counts as none, and the cut then runs to the end of the file.
  const until = end ? ['-to', clockTime(end)] : []
  // "-ss" stands behind the input, so both times count from the start of the recording: 60 and 90
  // keep 30 seconds. Before the input, "-to" would count from the cut instead.
  const args = [...mediaInput(inputPath), '-ss', clockTime(start), ...FFMPEG_IGNORE_LOG, '-y', ...until, '-c', 'copy']
  // Cuts of one file run one after another, and the times of a later one count within what the
  // earlier one left.
  return outputLock.run(inputPath, () =>
    writeAsideByProgram(inputPath, async (aside) => {
      await execFfmpeg([...args, aside])
      await assertPlayable(aside)
    }),
  )
}
