/*
 * Runs the ml-engine binary to separate the voice in one WAV file and write the result to another.
 * A run passes the inherited start check, then needs both binary and model, and only then spawns
 * the process. The model counts as in use for as long as that process runs. One shared instance is
 * exported for callers.
 */
import { existsSync } from 'node:fs'
import { OBS_LOGGER } from '@main/core/logger'
import { modelUse } from '@main/models/model-use'
import { VOCAL_SEPARATION_MODEL_CONFIG } from '@shared/models/auxiliary-models'
import { toArguments } from './engine-process'
import { MlEngineProcessBridge } from './process-bridge'
import { getAuxiliaryModelPath, getBinPath } from './runtime'

const getModelPath = () =>
  getAuxiliaryModelPath(VOCAL_SEPARATION_MODEL_CONFIG.appDirName, VOCAL_SEPARATION_MODEL_CONFIG.modelFileName)

export class VocalSeparationBridge extends MlEngineProcessBridge {
  isModelAvailable(): boolean {
    return this.isBinAvailable() && existsSync(getModelPath())
  }

  /** Both files are WAV at 44,100 Hz. */
  async run(
    inputWavPath: string,
    outputWavPath: string,
    signal?: AbortSignal,
    onProgress?: (fraction: number) => void,
  ): Promise<void> {
    this.checkCanStart(signal)
    // The check covers the binary too, so this error also appears when the binary is absent.
    // Failing here comes before anything is spawned.
    if (!this.isModelAvailable()) throw new Error('Vocal separation model not downloaded')
    const modelPath = getModelPath()
    OBS_LOGGER.info({
      event: 'vocal-separation.start',
      message: 'Spawning ml-engine for vocal separation',
      context: { binPath: getBinPath(), modelPath, inputWavPath, outputWavPath },
    })
    // A failed run rejects at this await, so the completion below is logged for successful runs
    // only.
    await modelUse.during(VOCAL_SEPARATION_MODEL_CONFIG.id, () =>
      this.runOnce({
        args: [
          'vocal-separate',
          ...toArguments({ 'model-path': modelPath, input: inputWavPath, output: outputWavPath }),
        ],
        failureText: 'ml-engine error',
        signal,
        onProgress: (value) => onProgress?.(value),
      }),
    )
    OBS_LOGGER.info({
      event: 'vocal-separation.complete',
      message: 'Vocal separation completed',
      context: { outputWavPath },
    })
  }
}

export const vocalSeparationBridge = new VocalSeparationBridge()
