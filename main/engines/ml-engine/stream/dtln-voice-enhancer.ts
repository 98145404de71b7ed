import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import { DtlnMlEngineBridge } from './dtln-bridge'
import { resolveDtlnModelPaths } from './stream-options'

/** Noise suppression in front of a live whisper session. */
export class DtlnVoiceEnhancer {
  private constructor(private readonly bridge: DtlnMlEngineBridge) {}

  /** Nothing when the models are missing or do not start: the session then goes on with the audio as it is. */
  static async tryCreate(): Promise<DtlnVoiceEnhancer | undefined> {
    const paths = resolveDtlnModelPaths()
    if (!paths) {
      const message = 'DTLN model files not found, skipping voice enhancement'
      OBS_LOGGER.info({ event: 'voice-enhance.dtln.skip', message })
      return undefined
    }
    try {
      const bridge = new DtlnMlEngineBridge()
      await bridge.start(paths)
      const message = 'DTLN voice enhancement bridge loaded from ml-engine'
      OBS_LOGGER.info({ event: 'voice-enhance.dtln.bridge.loaded', message })
      return new DtlnVoiceEnhancer(bridge)
    } catch (error) {
      logFailure('load-failed', 'Failed to load DTLN bridge from ml-engine', error)
      return undefined
    }
  }

  process(samples: Float32Array): Promise<Float32Array> {
    return this.bridge.process(samples)
  }

  dispose(): void {
    this.bridge.stop().catch((error) => logFailure('dispose-error', 'Error disposing DTLN ml-engine bridge', error))
  }
}

function logFailure(name: string, message: string, error: unknown): void {
  OBS_LOGGER.warn({ event: `voice-enhance.dtln.bridge.${name}`, message, extra: { error: tryGetErrorMessage(error) } })
}
