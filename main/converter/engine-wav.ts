import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { pathExists, writeAside } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { throwIfStopped } from '@main/core/manual-stop'
import { writeAsideByProgram } from '@main/core/open-place'
import { audioCacheManager } from './cache/audio-cache-manager'
import { lastChangeOf, reuseSoundCopy, stampSoundCopy } from './cache/sound-copies'
import { convertInStep } from './in-step'
import { assertPlayable, isSpeakerDiarizationCompatibleFormat, isWhisperCompatibleFormat } from './media-info'
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG, SPEAKER_DIARIZATION_FFMPEG, WHISPER_TRANSCRIBE_FFMPEG } from './presets'
import { execFfmpeg } from './run-ffmpeg'

const PLAIN_NAME = /^[\w-][\w.-]*$/

export interface ReadyWav {
  path: string
  /** Whether `path` is the caller's own input file. */
  isOriginal: boolean
}

export interface PreparedAudio extends ReadyWav {
  /** Removes what was made for this one caller, and lets go of what a cache keeps. It never fails. */
  cleanup(): Promise<void>
}

export function originalAudio(path: string): PreparedAudio {
  return { path, isOriginal: true, cleanup: async () => {} }
}

const outputLock = new KeyedLock()

interface WavKind {
  convert: Convert
  preset: readonly string[]
  format: string
  skipMessage: string
}

/** A file only gets its name once it is whole, so one that is there can be used as it is. */
function convertOnce(kind: WavKind) {
  return (inputPath: string, outputPath: string, signal?: AbortSignal): Promise<void> =>
    outputLock.run(outputPath, async () => {
      if (await pathExists(outputPath)) {
        const context = { inputPath, outputPath, format: kind.format }
        return OBS_LOGGER.debug({ event: 'ffmpeg.convert.skip', message: kind.skipMessage, context })
      }
      const write = async (aside: string) => {
        await kind.convert(inputPath, aside, kind.preset, signal)
        await assertPlayable(aside)
      }
      await writeAsideByProgram(outputPath, write, { isNew: true })
    })
}

type Convert = (input: string, output: string, preset: readonly string[], signal?: AbortSignal) => Promise<unknown>

const convertPlainly: Convert = (inputPath, outputPath, preset, signal) =>
  execFfmpeg([...mediaInput(inputPath), ...FFMPEG_IGNORE_LOG, ...preset, '-y', outputPath], { signal })

export const convertToWav = convertOnce({
  convert: convertPlainly,
  preset: WHISPER_TRANSCRIBE_FFMPEG,
  format: 'wav',
  skipMessage: 'Output exists, skip conversion',
})

export const convertToSpeakerDiarizationWav = convertOnce({
  convert: convertInStep,
  preset: SPEAKER_DIARIZATION_FFMPEG,
  format: 'speaker-diarization-wav',
  skipMessage: 'Speaker diarization output exists, skip conversion',
})

/**
 * The sound as the engines read it: the file itself if it is such a WAV, else its copy of this name in the cache. A copy
 * is made anew when the file has changed, or when the copy cannot be read. One that `isLent` has gone when the engines
 * read, so they always get a copy.
 */
export async function ensureWhisperFormat(
  inputPath: string,
  cacheName: string,
  signal?: AbortSignal,
  isLent = false,
): Promise<ReadyWav> {
  throwIfStopped(signal)
  if (!PLAIN_NAME.test(cacheName)) throw new Error(`Invalid cache name: ${cacheName}`)
  if (!isLent && (await isWhisperCompatibleFormat(inputPath, signal))) return { path: inputPath, isOriginal: true }
  const path = join(CONFIG.dirs.cacheDir, `${cacheName}.wav`)
  await outputLock.run(path, async () => {
    if (await reuseSoundCopy(path, inputPath)) return
    const changedAt = await lastChangeOf(inputPath)
    await writeAside(path, async (aside) => {
      const letGo = audioCacheManager.keep(aside)
      try {
        await convertInStep(inputPath, aside, WHISPER_TRANSCRIBE_FFMPEG, signal)
        await assertPlayable(aside)
        await stampSoundCopy(aside, changedAt)
      } finally {
        letGo()
      }
    })
    audioCacheManager.scheduleMaintenance()
  })
  return { path, isOriginal: false }
}

export async function convertToWavWithName(
  inputPath: string,
  name: string | number,
  signal?: AbortSignal,
): Promise<string> {
  return (await ensureWhisperFormat(inputPath, String(name), signal)).path
}

export async function prepareSpeakerDiarizationAudio(inputPath: string, signal?: AbortSignal): Promise<PreparedAudio> {
  if (await isSpeakerDiarizationCompatibleFormat(inputPath)) return originalAudio(inputPath)
  const path = join(CONFIG.dirs.cacheDir, `speaker-diarization-${randomUUID()}.wav`)
  const letGo = audioCacheManager.keep(path)
  const cleanup = () =>
    rm(path, { force: true })
      .catch(() => {})
      .finally(letGo)
  await convertToSpeakerDiarizationWav(inputPath, path, signal).catch(async (error) => {
    await cleanup()
    throw error
  })
  return { path, isOriginal: false, cleanup }
}
