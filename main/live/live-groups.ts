/*
 * Sets up the live session groups, one for each pair of sound source and engine. A group hands a
 * page's request to `prepare`, which turns it into the model to hold and a function that builds
 * the engine once the session wants it. Groups of one source share its scope, and through it the
 * wait for an earlier session's end, though their channels can differ.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { runtimeDebugState } from '@main/core/runtime-debug-state'
import { supportsStreamBridge } from '@main/engines/ml-engine/stream/stream-options'
import { realtimeWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { whisperUtils } from '@main/engines/whisper/whisper-utils.action'
import type { RealtimeWhisperParams } from '@shared/constants/live/engine-params'
import { DEFAULT_SHERPA_REALTIME_CONFIG } from '@shared/constants/live/scenes'
import { createSherpaRealtimeRuntimeConfig, type SherpaRealtimeConfig } from '@shared/constants/live/strategies'
import { LIVE_CHANNELS } from '@shared/live/live-channels'
import type { LiveNote } from '@shared/live/stream-group'
import type { LiveScope } from '@shared/types/live-scope'
import { LiveGroup } from './live-group'
import { StreamingEngine } from './streaming/streaming-engine'
import { buildRealtimeArgs } from './whisper/runner-args'
import { WhisperEngine } from './whisper/whisper-engine'

interface StreamingSessionRequest {
  note?: LiveNote
  model: string
  language?: string
  realtime?: Partial<SherpaRealtimeConfig>
  voiceEnhance?: boolean
}

interface WhisperSessionRequest {
  note?: LiveNote
  params: RealtimeWhisperParams
}

const streamingGroup = (scope: LiveScope, logName: string) =>
  new LiveGroup<StreamingSessionRequest>({
    scope,
    logName,
    channels: LIVE_CHANNELS[scope],
    prepare({ model, language, realtime, voiceEnhance = false }) {
      // Checked first, so that a model which can't stream fails before a session is made.
      if (!supportsStreamBridge(model)) {
        throw new Error(`Unsupported model type: ${model}. Only SherpaOnnx and MlEngineAsr models are supported.`)
      }
      // The debug override beats the request; `||` also lets an empty override fall through to it.
      const sherpaStrategyId = runtimeDebugState.getAsrModeOverride() || realtime?.sherpaStrategyId
      // Later entries win: the request replaces defaults, and the strategy chosen above replaces
      // both.
      const realtimeConfig = createSherpaRealtimeRuntimeConfig({
        ...DEFAULT_SHERPA_REALTIME_CONFIG,
        ...realtime,
        sherpaStrategyId,
      })
      // Read at each start, so a changed folder counts from the next session on.
      const modelLocation = configStore.getModelSaveLocation()
      const request = { model, modelLocation, language, realtimeConfig, voiceEnhance }
      return {
        model,
        createEngine: (events, isLate) => new StreamingEngine(request, realtimeWarmupService, events, isLate),
      }
    },
  })

const whisperGroup = (scope: LiveScope, logName: string) =>
  new LiveGroup<WhisperSessionRequest>({
    scope,
    logName,
    channels: LIVE_CHANNELS[scope === 'microphone' ? 'whisperMicrophone' : scope],
    // The program depends on the GPU engine found at this moment, and the model comes from within
    // `params`, not beside it as in a streaming request.
    prepare({ params }) {
      const { model, language } = params
      const program = CONFIG.whisperCpp.realtimeAppBinPath[whisperUtils.getWhisperGPUEngine()]
      const { voiceEnhance } = params.advances
      const request = { logName, program, args: buildRealtimeArgs(params), language, voiceEnhance }
      return { model, createEngine: (events) => new WhisperEngine(request, events) }
    },
  })

/** Both engines of each source. */
export const LIVE_GROUPS = {
  microphone: {
    streaming: streamingGroup('microphone', 'SherpaRealtimeMicrophone'),
    whisper: whisperGroup('microphone', 'WhisperMicrophoneAction'),
  },
  app: {
    streaming: streamingGroup('app', 'SherpaRealtimeApp'),
    whisper: whisperGroup('app', 'WhisperRealtimeApp'),
  },
  global: {
    streaming: streamingGroup('global', 'SherpaGlobalRealtime'),
    whisper: whisperGroup('global', 'WhisperGlobalRealtime'),
  },
}

/**
 * Reads the `running` getter, since `isRunning()` gives a promise, which would count as true even
 * for an idle group.
 */
export const hasLiveSession = (): boolean =>
  Object.values(LIVE_GROUPS).some((engines) => Object.values(engines).some((group) => group.running))
