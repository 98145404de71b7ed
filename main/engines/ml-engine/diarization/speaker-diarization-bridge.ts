/*
 * Finds out who speaks when in a WAV file by running the engine's `speaker-diarize` command and
 * reading the JSON file that it writes. A run passes its checks first, then builds the arguments,
 * waits for the process and reads the result last. Starting the process and reading the file are
 * left to the base class.
 */
import { existsSync } from 'node:fs'
import { OBS_LOGGER } from '@main/core/logger'
import { SPEAKER_DIARIZATION_MODEL_CONFIG as MODEL } from '@shared/models/auxiliary-models'
import { toArguments } from '../engine-process'
import { MlEngineProcessBridge, type RunControl } from '../process-bridge'
import { getAuxiliaryModelPath, getBinPath } from '../runtime'

export interface SpeakerDiarizationOptions {
  /** Without it the engine finds the number itself. */
  numSpeakers?: number
  threshold?: number
  numThreads?: number
}

export interface SpeakerDiarizationOutput {
  speakers: { id: string; label: string }[]
  turns: { speaker: string; start_ms: number; end_ms: number; confidence?: number }[]
  meta: { speaker_count: number }
}

const getModelPaths = () => ({
  'segmentation-model-path': getAuxiliaryModelPath(MODEL.appDirName, MODEL.segmentationModelFileName),
  'embedding-model-path': getAuxiliaryModelPath(MODEL.appDirName, MODEL.embeddingModelFileName),
})

export class SpeakerDiarizationBridge extends MlEngineProcessBridge {
  /**
   * Needs the engine and both model files, segmentation and embedding; one file alone counts as
   * not downloaded.
   */
  isModelAvailable(): boolean {
    return this.isBinAvailable() && Object.values(getModelPaths()).every((path) => existsSync(path))
  }

  /**
   * Stricter than isModelAvailable, since `run` also demands the Sherpa library and throws through
   * requireSherpaLibrary without it.
   */
  isAvailable(): boolean {
    return this.isModelAvailable() && this.isSherpaLibAvailable()
  }

  async run(
    inputWavPath: string,
    outputJsonPath: string,
    { numSpeakers = 0, threshold, numThreads, signal, onProgress }: SpeakerDiarizationOptions & RunControl = {},
  ): Promise<SpeakerDiarizationOutput> {
    this.checkCanStart(signal)
    if (!this.isModelAvailable()) throw new Error('Speaker diarization models not downloaded')
    // For 0 or less, `numSpeakers > 0 && numSpeakers` gives false, which toArguments leaves out; a
    // plain 0 would be passed on as a value. A 2 becomes `--num-speakers 2`.
    const options = {
      ...getModelPaths(),
      'sherpa-lib-path': this.requireSherpaLibrary(),
      input: inputWavPath,
      output: outputJsonPath,
      'num-speakers': numSpeakers > 0 && numSpeakers,
      threshold,
      'num-threads': numThreads,
    }
    OBS_LOGGER.info({
      event: 'speaker-diarization.start',
      message: 'Spawning ml-engine for speaker diarization',
      context: { binPath: getBinPath(), inputWavPath, outputJsonPath },
    })
    const args = ['speaker-diarize', ...toArguments(options)]
    await this.runOnce({ args, failureText: 'ml-engine error', signal, onProgress })

    const output = await this.readResult<SpeakerDiarizationOutput>(outputJsonPath, 'diarization')
    OBS_LOGGER.info({
      event: 'speaker-diarization.complete',
      message: 'Speaker diarization completed',
      context: { outputJsonPath, speakerCount: output.meta.speaker_count, turnCount: output.turns.length },
    })
    return output
  }
}

export const speakerDiarizationBridge = new SpeakerDiarizationBridge()
