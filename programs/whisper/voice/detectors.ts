import { existsSync } from 'node:fs'
import koffi from 'koffi'
import { type Pointer, whisper } from '../library/bindings'
import { hasLoadedEmptyModel } from '../library/log'

/** Silero's own frame, 32 ms. Feeding it anything but whole frames changes its results. */
export const FRAME_SAMPLES = 512

/** Gives each frame of a continuous stream a score; the higher, the likelier that somebody speaks. */
export interface VoiceDetector {
  score(samples: Float32Array): Float32Array
  free(): void
}

/** Scores are probabilities. The library runs this model on the processor only. */
export class SileroDetector implements VoiceDetector {
  private readonly vad: Pointer

  constructor(modelPath: string) {
    const params = { n_threads: 1, use_gpu: false, gpu_device: 0 }
    const vad = existsSync(modelPath) ? whisper().loadVad(modelPath, params) : null
    if (!vad || hasLoadedEmptyModel()) throw new Error(`failed to load the voice detector '${modelPath}'`)
    this.vad = vad
    whisper().resetVad(vad)
  }

  score(samples: Float32Array): Float32Array {
    if (!whisper().runVad(this.vad, samples, samples.length)) throw new Error('failed to detect speech')
    return koffi.decode(whisper().vadProbabilities(this.vad), 'float', whisper().vadCount(this.vad))
  }

  free(): void {
    whisper().freeVad(this.vad)
  }
}

/** Scores are loudness. */
export const energyDetector: VoiceDetector = { score: frameLoudness, free() {} }

/** The root mean square of each frame; the last one may be short. */
export function frameLoudness(samples: Float32Array): Float32Array {
  const loudness = new Float32Array(Math.ceil(samples.length / FRAME_SAMPLES))
  for (let frame = 0; frame < loudness.length; frame++) {
    const start = frame * FRAME_SAMPLES
    const end = Math.min(start + FRAME_SAMPLES, samples.length)
    let sum = 0
    for (let index = start; index < end; index++) sum += (samples[index] as number) ** 2
    loudness[frame] = Math.sqrt(sum / (end - start))
  }
  return loudness
}

/** Frames on each side that count as well: a single quiet frame is as often a "t" or "p" as a pause. */
const PAUSE_REACH = 3

/** The middle of the quietest stretch, in samples from the start; of equally quiet ones, the last. */
export function quietestPoint(samples: Float32Array): number {
  const loudness = frameLoudness(samples)
  let best = { frame: loudness.length, level: Number.POSITIVE_INFINITY }
  loudness.forEach((_, frame) => {
    const around = loudness.subarray(Math.max(0, frame - PAUSE_REACH), frame + PAUSE_REACH + 1)
    const level = around.reduce((sum, value) => sum + value, 0) / around.length
    if (level <= best.level) best = { frame, level }
  })
  return Math.min(samples.length, (best.frame + 0.5) * FRAME_SAMPLES)
}
