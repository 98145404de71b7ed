import { configStore } from '@main/core/config-store'
import { runtimeDebugState } from '@main/core/runtime-debug-state'
import { supportsStreamBridge } from '@main/engines/ml-engine/stream/stream-options'
import type { RealtimeWhisperParams } from '@shared/constants/live/engine-params'
import { DEFAULT_SHERPA_REALTIME_CONFIG } from '@shared/constants/live/scenes'
import { createSherpaRealtimeRuntimeConfig, type SherpaRealtimeConfig } from '@shared/constants/live/strategies'
import { LIVE_CHANNELS } from '@shared/live/live-channels'
import type { LiveNote } from '@shared/live/stream-group'
import type { LiveScope } from '@shared/types/live-scope'
import { LiveGroup } from './live-group'
import { StreamingRecognizer } from './streaming/streaming-recognizer'
import { WhisperRecognizer } from './whisper/whisper-recognizer'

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
      if (!supportsStreamBridge(model)) {
        throw new Error(`Unsupported model type: ${model}. Only SherpaOnnx and MlEngineAsr models are supported.`)
      }
      const sherpaStrategyId = runtimeDebugState.getAsrModeOverride() || realtime?.sherpaStrategyId
      const realtimeConfig = createSherpaRealtimeRuntimeConfig({
        ...DEFAULT_SHERPA_REALTIME_CONFIG,
        ...realtime,
        sherpaStrategyId,
      })
      const modelLocation = configStore.getModelSaveLocation()
      const request = { model, modelLocation, language, realtimeConfig, voiceEnhance }
      return { model, createRecognizer: (events) => new StreamingRecognizer(request, events) }
    },
  })

const whisperGroup = (scope: LiveScope, logName: string) =>
  new LiveGroup<WhisperSessionRequest>({
    scope,
    logName,
    channels: LIVE_CHANNELS[scope === 'microphone' ? 'whisperMicrophone' : scope],
    prepare: ({ params }) => ({
      model: params.model,
      createRecognizer: (events) => new WhisperRecognizer(params, logName, events),
    }),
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

export const hasLiveSession = (): boolean =>
  Object.values(LIVE_GROUPS).some((engines) => Object.values(engines).some((group) => group.running))
