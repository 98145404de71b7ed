/*
 * Answers requests to read, start or stop the warmup of a realtime model, and leaves the work and
 * its state to the warmup service. With the feature switched off, the service is not touched: the
 * state reads as empty and a start is refused. A start that fails comes back as an error answer,
 * while a failure in reading or stopping rejects the promise.
 */
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'
import { supportsStreamBridge } from '@main/engines/ml-engine/stream/stream-options'
import { realtimeWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { I18nKey } from '@shared/i18n/keys'
import { EMPTY_REALTIME_WARMUP_PUBLIC_STATE, REALTIME_WARMUP_ENABLED, type WarmupState } from '@shared/live/warmup'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'

type Answer = Promise<ActionResult<WarmupState>>

/** Loads a model of the ML engine before a live session asks for it. */
export class RealtimeWarmupAction {
  async getState(): Answer {
    const isOn = REALTIME_WARMUP_ENABLED
    return {
      type: 'success',
      value: isOn ? await realtimeWarmupService.getState() : EMPTY_REALTIME_WARMUP_PUBLIC_STATE,
    }
  }

  async start(model: string): Answer {
    if (!REALTIME_WARMUP_ENABLED) return { type: 'error', message: I18nKey.error.somethingWentWrong }
    if (!supportsStreamBridge(model)) {
      return { type: 'error', message: I18nKey.settings.transcription.realtimeWarmup.modelUnsupported }
    }
    // Looking up the model folder is inside the try as well, so its failure is also logged and
    // answered with the general message.
    try {
      const modelLocation = configStore.getModelSaveLocation()
      return { type: 'success', value: await realtimeWarmupService.startWarmup({ model, modelLocation }) }
    } catch (error) {
      const details = { context: { model }, extra: { error: tryGetErrorMessage(error) } }
      OBS_LOGGER.error({
        event: 'realtime-warmup.start.failed',
        message: 'Failed to start realtime warmup',
        ...details,
      })
      return { type: 'error', message: I18nKey.error.somethingWentWrong }
    }
  }

  async stop(): Answer {
    // Awaited before the state is read, so the answer tells how things stand after the stop.
    if (REALTIME_WARMUP_ENABLED) await realtimeWarmupService.stopWarmup()
    return this.getState()
  }
}

export const realtimeWarmupAction = new RealtimeWarmupAction()
