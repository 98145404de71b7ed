/*
 * Works out, without converting anything, which names the cleaned sound of a WAV file would have
 * in the cache, and answers the first that exists.
 */
import { pathExists } from '@main/core/files'
import { resolveFileAudioDenoiseMix } from '../clean-audio'
import { type AudioTransformProfile, getDerivedAudioCachePath } from './derived-audio'

/** The cached file that a transcription with these audio options heard, if it is still there. */
export async function resolveFinalCachePath(wavPath: string, options: AudioTransformProfile): Promise<string | null> {
  const { fileAudioDenoise, vocalSeparation } = options
  const pathOf = (input: string | undefined, profile: AudioTransformProfile) =>
    input ? getDerivedAudioCachePath(input, profile).catch(() => undefined) : undefined

  const vocals = vocalSeparation ? await pathOf(wavPath, { vocalSeparation: true }) : undefined
  // With both options on, the order tried is denoised voices, denoised WAV, then voices alone.
  // Without noise reduction only the voices remain.
  const denoisedInputs = resolveFileAudioDenoiseMix(fileAudioDenoise) === undefined ? [] : [vocals, wavPath]
  const denoised = await Promise.all(denoisedInputs.map((input) => pathOf(input, { fileAudioDenoise })))
  for (const candidate of [...denoised, vocals]) if (candidate && (await pathExists(candidate))) return candidate
  return null
}
