import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { writeAside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import type { RunControl } from '../process-bridge'
import { asrBridge, type MlEngineVadOptions } from './asr-bridge'
import { unlessStopped } from './unless-stopped'

const CACHE_VERSION = 'v1'

const detections = new Map<string, Promise<unknown>>()

/** Nothing when the audio cannot be read. */
export async function getVadCachePath(audioPath: string, vad: MlEngineVadOptions): Promise<string | undefined> {
  const audio = await stat(audioPath).catch(() => undefined)
  if (!audio) return undefined
  const { vadModelPath, vadPaddingMs, ...parameters } = vad
  const fingerprint = [CACHE_VERSION, audioPath, audio.size, audio.mtimeMs].join('|')
  const parameterText = JSON.stringify(parameters, Object.keys(parameters).sort())
  const key = createHash('sha256').update(`${fingerprint}||${parameterText}`).digest('hex').slice(0, 32)
  return join(CONFIG.dirs.cacheDir, 'vad-segments', `${key}.json`)
}

/** The file that says where the speech is: from the cache, else detected now, by one engine at a time. */
export async function resolveVadFile(
  audioPath: string,
  vad: MlEngineVadOptions,
  control: RunControl,
): Promise<string | undefined> {
  const path = await getVadCachePath(audioPath, vad)
  if (!path) return undefined
  while (detections.has(path)) await unlessStopped(Promise.allSettled([detections.get(path)]), control.signal)

  if (existsSync(path)) {
    OBS_LOGGER.debug({ event: 'vad-cache.hit', context: { path } })
    OBS_LOGGER.info({ event: 'ml-engine-asr.vad.cache-hit', message: 'Using cached VAD segments' })
    return path
  }
  OBS_LOGGER.debug({ event: 'vad-cache.miss' })
  OBS_LOGGER.info({ event: 'ml-engine-asr.vad.cache-miss', message: 'VAD cache miss, running standalone VAD' })
  const detection = writeAside(path, (outputPath) =>
    asrBridge.runVad({ ...vad, ...control, inputPath: audioPath, outputPath }),
  ).finally(() => detections.delete(path))
  detections.set(path, detection)
  await detection
  OBS_LOGGER.info({ event: 'ml-engine-asr.vad.completed', message: 'Standalone VAD completed, result cached' })
  return path
}
