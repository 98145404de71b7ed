import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import koffi from 'koffi'
import { rmsOf } from '../../common/samples'
import { type Pointer, whisper } from '../library/bindings'
import { hasLoadedEmptyModel } from '../library/log'

/** Silero's own frame, 32 ms. Feeding it anything but whole frames changes its results. */
export const FRAME_SAMPLES = 512

/** It lies beside the runner's own folder, which holds the running script. */
export const shippedVoiceModel = () => join(dirname(process.argv[1] as string), '..', 'statics', 'silero-v6.2.0.bin')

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
export const energyDetector: VoiceDetector = { score: (samples) => frameLoudness(samples), free() {} }

/** The last frame may be short. */
export function frameLoudness(samples: Float32Array, frameLength = FRAME_SAMPLES): Float32Array {
  return new Float32Array(Math.ceil(samples.length / frameLength)).map((_, frame) =>
    rmsOf(samples, frame * frameLength, Math.min((frame + 1) * frameLength, samples.length)),
  )
}
