/*
 * Keeps the result of speech detection on disk, one JSON file per combination of audio state and
 * detection settings, and hands out its path. A caller derives the path, waits for any detection
 * of the same path that is still running, then checks the file and starts the engine only if it
 * cannot be parsed. The map of running detections is shared by the callers, and an entry stays
 * until its detection settles.
 */
import { createHash } from 'node:crypto'
import { readFile, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { audioCacheManager } from '@main/converter/cache/audio-cache-manager'
import { voiceDetectionDir } from '@main/converter/cache/cache-files'
import { CONFIG } from '@main/core/config'
import { writeAside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import type { RunControl } from '../process-bridge'
import { asrBridge, type MlEngineVadOptions } from './asr-bridge'
import { unlessStopped } from './unless-stopped'

const CACHE_VERSION = 'v1'

const detections = new Map<string, Promise<unknown>>()

/** Nothing when the audio cannot be read. */
async function getVadCachePath(audioPath: string, vad: MlEngineVadOptions): Promise<string | undefined> {
  const audio = await stat(audioPath).catch(() => undefined)
  if (!audio) return undefined
  // Model path and padding stay out of the key, so settings that differ only there share one file.
  const { vadModelPath, vadPaddingMs, ...parameters } = vad
  const fingerprint = [CACHE_VERSION, audioPath, audio.size, audio.mtimeMs].join('|')
  // The sorted key list fixes the order in the text: {a, b} and {b, a} give the same key.
  const parameterText = JSON.stringify(parameters, Object.keys(parameters).sort())
  const key = createHash('sha256').update(`${fingerprint}||${parameterText}`).digest('hex').slice(0, 32)
  return join(voiceDetectionDir(CONFIG.dirs.cacheDir), `${key}.json`)
}

/** A power cut can leave a file emptied. */
async function isReadable(path: string): Promise<boolean> {
  try {
    // An emptied file makes the parse throw, and a bare null counts as unreadable too.
    return Boolean(JSON.parse(await readFile(path, 'utf8')))
  } catch {
    return false
  }
}

/** So that the next run detects the speech anew. */
export async function forgetVoiceDetection(audioPath: string, vad: MlEngineVadOptions): Promise<void> {
  const path = await getVadCachePath(audioPath, vad)
  if (path) await rm(path, { force: true })
}

/** The file that says where the speech is: from the cache, else detected now, by one engine at a time. */
export async function resolveVadFile(
  audioPath: string,
  vad: MlEngineVadOptions,
  control: RunControl,
): Promise<string | undefined> {
  const path = await getVadCachePath(audioPath, vad)
  if (!path) return undefined
  // allSettled keeps another caller's failure from rejecting here. The check repeats because
  // several waiters wake together, and one of them may already have registered a new detection.
  while (detections.has(path)) await unlessStopped(Promise.allSettled([detections.get(path)]), control.signal)
  const detection = detectUnlessKnown(path, audioPath, vad, control).finally(() => detections.delete(path))
  // Nothing is awaited between the last check and this line; an await there would let two callers
  // start the same detection.
  detections.set(path, detection)
  await detection
  return path
}

async function detectUnlessKnown(path: string, inputPath: string, vad: MlEngineVadOptions, control: RunControl) {
  if (await isReadable(path)) {
    OBS_LOGGER.debug({ event: 'vad-cache.hit', context: { path } })
    return OBS_LOGGER.info({ event: 'ml-engine-asr.vad.cache-hit', message: 'Using cached VAD segments' })
  }
  OBS_LOGGER.debug({ event: 'vad-cache.miss' })
  OBS_LOGGER.info({ event: 'ml-engine-asr.vad.cache-miss', message: 'VAD cache miss, running standalone VAD' })
  await writeAside(path, (outputPath) => {
    const letGo = audioCacheManager.keep(outputPath)
    return asrBridge.runVad({ ...vad, ...control, inputPath, outputPath }).finally(letGo)
  })
  OBS_LOGGER.info({ event: 'ml-engine-asr.vad.completed', message: 'Standalone VAD completed, result cached' })
}
