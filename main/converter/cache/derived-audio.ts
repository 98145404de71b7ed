import { createHash } from 'node:crypto'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isInside } from '@main/core/files'
import { contentOf } from '@main/core/same-file'
import { resolveFileAudioDenoiseLevel } from '@shared/constants/transcribe/scenes'

export const AUDIO_TRANSFORM_CACHE_DIR_NAME = 'audio-transforms'
/** Changing it gives every derived file a new name. */
export const AUDIO_TRANSFORM_CACHE_VERSION = 'v1'
export const TRANSIENT_AUDIO_ARTIFACT_SUFFIXES = ['.tmp.wav', '.input.wav', '.sep.wav', '.final.wav', '.pcm'] as const

export type TransientSuffix = (typeof TRANSIENT_AUDIO_ARTIFACT_SUFFIXES)[number]

export interface AudioTransformProfile {
  fileAudioDenoise?: unknown
  vocalSeparation?: unknown
}

interface SourceDescriptor {
  inputPath: string
  size: number | null
  mtimeMs: number | null
  /** Of the user's own files, whose names, sizes and dates the next recording may have as well. */
  content?: string
}

function normalizeAudioTransformProfile(profile?: AudioTransformProfile) {
  return {
    fileAudioDenoise: resolveFileAudioDenoiseLevel(profile?.fileAudioDenoise),
    vocalSeparation: Boolean(profile?.vocalSeparation),
  }
}

export function buildAudioTransformProfileLabel(profile?: AudioTransformProfile): string {
  const { fileAudioDenoise, vocalSeparation } = normalizeAudioTransformProfile(profile)
  const parts = [vocalSeparation && 'vocal-sep', fileAudioDenoise !== 'off' && `denoise-${fileAudioDenoise}`]
  return parts.filter(Boolean).join('_') || 'original'
}

async function getAudioTransformSourceDescriptor(inputPath: string): Promise<SourceDescriptor> {
  const status = await stat(inputPath).catch(() => undefined)
  if (!status) return { inputPath, size: null, mtimeMs: null }
  const content = isInside(CONFIG.dirs.cacheDir, inputPath) ? undefined : await contentOf(inputPath, status.size)
  return { inputPath, size: status.size, mtimeMs: Math.trunc(status.mtimeMs), content }
}

/** Files in users' caches are named after this text: the order of its members must stay. */
function serializeAudioTransformCacheDescriptor(source: SourceDescriptor, profile?: AudioTransformProfile): string {
  return JSON.stringify({
    version: AUDIO_TRANSFORM_CACHE_VERSION,
    source,
    profile: normalizeAudioTransformProfile(profile),
  })
}

function buildDerivedAudioCacheKey(source: SourceDescriptor, profile?: AudioTransformProfile): string {
  return createHash('sha1').update(serializeAudioTransformCacheDescriptor(source, profile)).digest('hex').slice(0, 12)
}

function buildDerivedAudioCacheFileName(source: SourceDescriptor, profile?: AudioTransformProfile): string {
  return `${buildAudioTransformProfileLabel(profile)}__${buildDerivedAudioCacheKey(source, profile)}.wav`
}

export function getDerivedAudioCacheDir(): string {
  return join(CONFIG.dirs.cacheDir, AUDIO_TRANSFORM_CACHE_DIR_NAME)
}

/** Where the transformed sound of this source is kept. A source that is rewritten gets another place. */
export async function getDerivedAudioCachePath(inputPath: string, profile?: AudioTransformProfile): Promise<string> {
  const source = await getAudioTransformSourceDescriptor(inputPath)
  return join(getDerivedAudioCacheDir(), buildDerivedAudioCacheFileName(source, profile))
}

/** The source's sound for a player that has trouble with the source. */
export async function getPlayableCopyPath(inputPath: string): Promise<string> {
  const key = buildDerivedAudioCacheKey(await getAudioTransformSourceDescriptor(inputPath))
  return join(getDerivedAudioCacheDir(), `playable__${key}.mka`)
}

/** Also what `writeAside` leaves when the application is killed during a conversion. */
export function isTransientAudioArtifact(fileName: string): boolean {
  const name = fileName.toLowerCase()
  return name.startsWith('.partial-') || TRANSIENT_AUDIO_ARTIFACT_SUFFIXES.some((suffix) => name.endsWith(suffix))
}

export function isDerivedCacheFileName(fileName: string): boolean {
  return /\.wav$|^playable__\w+\.mka$/i.test(fileName) && !isTransientAudioArtifact(fileName)
}
