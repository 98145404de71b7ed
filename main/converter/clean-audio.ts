import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { resolveFileAudioDenoiseLevel } from '@shared/constants/transcribe/scenes'
import { audioCacheManager } from './cache/audio-cache-manager'
import { getDerivedAudioCachePath, type TransientSuffix } from './cache/derived-audio'
import { originalAudio, type PreparedAudio } from './engine-wav'
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG, VOCAL_SEPARATION_FFMPEG, WHISPER_TRANSCRIBE_FFMPEG } from './presets'
import { execFfmpeg } from './run-ffmpeg'
import { isWholeWav } from './wav-header'

export const FILE_AUDIO_DENOISE_MODEL_RELATIVE_PATH = 'rnnoise/std.rnnn'

interface Source {
  inputPath: string
  signal?: AbortSignal
}

/** How much of the cleaned sound is mixed into the original; none for no noise reduction. */
export function resolveFileAudioDenoiseMix(level: unknown): number | undefined {
  return { off: undefined, light: 0.5, strong: 1 }[resolveFileAudioDenoiseLevel(level)]
}

export function buildArnndnFilter(mix: number): string {
  const modelPath = join(CONFIG.dirs.staticResources, FILE_AUDIO_DENOISE_MODEL_RELATIVE_PATH)
  if (!existsSync(modelPath)) throw new Error(`arnndn model not found: ${modelPath}`)
  // ffmpeg unescapes twice: the filter graph, then the options, where the colon of "C:" would end the value.
  const asOption = modelPath.replace(/[\\':]/g, '\\$&')
  return `arnndn=m='${asOption.replaceAll("'", "'\\''")}':mix=${mix}`
}

export async function convertToDenoisedWav(inputPath: string, outputPath: string, mix: number, signal?: AbortSignal) {
  const filter = ['-vn', '-af', buildArnndnFilter(mix)]
  try {
    await execFfmpeg(
      [...mediaInput(inputPath), ...filter, ...FFMPEG_IGNORE_LOG, ...WHISPER_TRANSCRIBE_FFMPEG, '-y', outputPath],
      { signal },
    )
  } catch (error) {
    await rm(outputPath, { force: true })
    throw error
  }
}

export async function prepareFileTranscribeAudio(request: Source & { denoiseLevel: unknown }): Promise<PreparedAudio> {
  const { inputPath, denoiseLevel, signal } = request
  const mix = resolveFileAudioDenoiseMix(denoiseLevel)
  if (mix === undefined) return originalAudio(inputPath)
  const outputPath = await getDerivedAudioCachePath(inputPath, { fileAudioDenoise: denoiseLevel })
  const record = { event: 'ffmpeg.file-transcribe-audio-cache', context: { inputPath, outputPath, denoiseLevel } }
  if (await isWholeWav(outputPath)) {
    OBS_LOGGER.debug({ ...record, message: 'Reuse derived audio cache' })
  } else {
    OBS_LOGGER.info({ ...record, message: 'Build derived audio cache' })
    await buildDerived(outputPath, async (temporary) => {
      const denoised = temporary('.tmp.wav')
      await convertToDenoisedWav(inputPath, denoised, mix, signal)
      return denoised
    })
  }
  return handOut(outputPath)
}

/** Writes the voices of one WAV file at 44,100 Hz to another. The speech engine brings it. */
export type VocalSeparator = (inputWavPath: string, outputWavPath: string, signal?: AbortSignal) => Promise<void>

export async function prepareVocalSeparation(request: Source & { separate: VocalSeparator }): Promise<PreparedAudio> {
  const { inputPath, separate, signal } = request
  const outputPath = await getDerivedAudioCachePath(inputPath, { vocalSeparation: true })
  const context = { inputPath, outputPath }
  const convert = (from: string, preset: readonly string[], to: string) =>
    execFfmpeg([...mediaInput(from), ...FFMPEG_IGNORE_LOG, '-vn', ...preset, '-y', to], { signal })
  if (await isWholeWav(outputPath)) {
    OBS_LOGGER.debug({ event: 'ffmpeg.vocal-separation-cache', message: 'Reuse vocal separation cache', context })
  } else {
    OBS_LOGGER.info({ event: 'ffmpeg.vocal-separation', message: 'Run vocal separation via ml-engine', context })
    await buildDerived(outputPath, async (temporary) => {
      const [mixed, voice, result] = [temporary('.input.wav'), temporary('.sep.wav'), temporary('.final.wav')]
      await convert(inputPath, VOCAL_SEPARATION_FFMPEG, mixed)
      await separate(mixed, voice, signal)
      await convert(voice, WHISPER_TRANSCRIBE_FFMPEG, result)
      return result
    })
  }
  return handOut(outputPath)
}

/** `build` asks for the temporary files it needs, and answers the one that holds the result. None is left behind. */
async function buildDerived(
  derivedPath: string,
  build: (temporary: (suffix: TransientSuffix) => string) => Promise<string>,
): Promise<void> {
  const temporaries = new Map<string, () => void>()
  await mkdir(dirname(derivedPath), { recursive: true })
  try {
    const result = await build((suffix) => {
      const path = derivedPath.replace(/\.wav$/i, `.${randomUUID()}${suffix}`)
      // A long separation reads its input without writing to it, so that it looks abandoned.
      temporaries.set(path, audioCacheManager.keep(path))
      return path
    })
    await rename(result, derivedPath).catch(async (error) => {
      // Another run was first, and Windows does not replace a file that is being read.
      if (!(await pathExists(derivedPath))) throw error
    })
  } finally {
    await Promise.allSettled([...temporaries.keys()].map((path) => rm(path, { force: true })))
    for (const letGo of temporaries.values()) letGo()
  }
}

/** An engine may open the file more than once, so it stays in the cache until the caller cleans up. */
async function handOut(derivedPath: string): Promise<PreparedAudio> {
  const letGo = audioCacheManager.keep(derivedPath)
  await audioCacheManager.touchDerivedCache(derivedPath)
  audioCacheManager.scheduleMaintenance()
  return { path: derivedPath, isOriginal: false, cleanup: async () => letGo() }
}
