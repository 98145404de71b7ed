/*
 * Picks and sets up the speech engine for a dictation from settings that arrive unchecked. Whisper
 * gets a program with a command line; each other type gets a stream request that goes to the
 * warmup service. One function builds that request both for a dictation and for loading ahead, so
 * the two can't drift apart and the loaded process fits what the dictation asks for.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { isReusable, type StreamRequest, supportsStreamBridge } from '@main/engines/ml-engine/stream/stream-options'
import { dictationWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { whisperUtils } from '@main/engines/whisper/whisper-utils.action'
import type { SpeechEngine, SpeechEngineEvents } from '@main/live/speech-engine'
import { StreamingEngine } from '@main/live/streaming/streaming-engine'
import { WhisperEngine } from '@main/live/whisper/whisper-engine'
import { resolveSherpaRealtimeStrategyId } from '@shared/constants/live/strategies'
import { buildDictationArgs } from './dictation-args'
import type { DictationEngineConfig } from './dictation-engine'
import { languageOf, realtimeOf, recordOf } from './engine-settings'

export function createEngine(config: DictationEngineConfig, events: SpeechEngineEvents, isLate: boolean): SpeechEngine {
  if (config.engineType !== 'whisper') {
    return new StreamingEngine(streamRequestOf(config), dictationWarmupService, events, isLate)
  }
  // The model comes after the spread, so a `model` among the page's parameters can't replace the
  // configured one.
  const params = { ...recordOf(config.engineParams), model: config.modelLocation }
  const program = CONFIG.whisperCpp.dictationAppBinPath[whisperUtils.getWhisperGPUEngine()]
  const args = buildDictationArgs(params, configStore.getModelSaveLocation(), realtimeOf(params))
  return new WhisperEngine({ logName: 'DictationWhisper', program, args, language: languageOf(params) }, events)
}

/** What can be loaded before somebody dictates: the very engine that the dictation will ask for. */
export function engineToLoadAhead(config: DictationEngineConfig): StreamRequest | undefined {
  // Whisper has no process that the warmup service could hold, and other models need the stream
  // bridge.
  if (config.engineType === 'whisper' || !supportsStreamBridge(config.modelLocation)) return undefined
  const request = streamRequestOf(config)
  return isReusable(dictationWarmupService.buildBridgeOptions(request)) ? request : undefined
}

function streamRequestOf({ modelLocation: model, engineParams }: DictationEngineConfig): StreamRequest {
  const params = recordOf(engineParams)
  // Only a real `true` counts: the string "true" or the number 1 leaves it off.
  const voiceEnhance = recordOf(params.advances).voiceEnhance === true
  const modelLocation = configStore.getModelSaveLocation()
  const sherpaStrategyId = resolveSherpaRealtimeStrategyId(recordOf(params.realtime))
  const realtimeConfig = { ...realtimeOf(params), sherpaStrategyId }
  return { model, modelLocation, language: languageOf(params), realtimeConfig, voiceEnhance }
}
