/*
 * Turns the cached dictation settings into a choice of engine and the parameters for it, and hands
 * store updates on to be broadcast. It keeps no state of its own: each getter reads the cache
 * again, so a changed setting counts from the next call. The parameter getters do not check which
 * engine is chosen; that is for the caller to ask of `getEngineType`.
 */
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { type StoreBroadcastOptions, syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import type { Sender } from '@platform'
import { isLegacySherpaModel, isSherpaOnnxModel, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { storeSyncManager } from './store-sync-manager'

export interface DictationConfig {
  model: string
  language: string
  isTranslateToEnglish: boolean
  useVad: boolean
}

const DEFAULTS: DictationConfig = { model: 'BaseChinese', language: 'zh', isTranslateToEnglish: false, useVad: false }

/** Reads what the main window last broadcast of its stores, and pushes state to windows. */
export class SyncStoreAction {
  getDefaultDictationConfig(): DictationConfig {
    // A copy, so that a caller who changes it leaves the shared defaults as they are.
    return { ...DEFAULTS }
  }

  getDictationConfig(): DictationConfig {
    const general = storeSyncManager.getCachedState('dictation')?.stateChanges.general as
      | Partial<DictationConfig>
      | undefined
    // Each field falls back by itself, and only when null or undefined. An empty `language` and a
    // `false` are kept, where `||` would turn the empty language into `zh`.
    return {
      model: general?.model ?? DEFAULTS.model,
      language: general?.language ?? DEFAULTS.language,
      isTranslateToEnglish: general?.isTranslateToEnglish ?? DEFAULTS.isTranslateToEnglish,
      useVad: general?.useVad ?? DEFAULTS.useVad,
    }
  }

  getEngineType(): 'sherpa' | 'whisper' {
    const { model } = this.getDictationConfig()
    // `own.onnx` and `en-zipformer-onnx` match by their ending. `zh-zipformer` has no such ending
    // and is known only as a legacy name.
    return isLegacySherpaModel(model) || /[.-]onnx$/.test(model) ? 'sherpa' : 'whisper'
  }

  getWhisperStreamParams() {
    const { model: wanted, language, isTranslateToEnglish, useVad } = this.getDictationConfig()
    // Any other model has no whisper file to load: with `own.onnx` wanted, the path below ends in
    // `BaseChinese.bin`.
    const model = isWhisperModel(wanted) ? wanted : DEFAULTS.model
    // Flattened at the end, so that the empty list without translation leaves no blank argument
    // behind.
    const args = [
      ['-m', join(configStore.getModelSaveLocation(), `${model}.bin`)],
      ['-l', language],
      ['--hallucination-filter', '0.8'],
      ['--chunk-size', '20'],
      isTranslateToEnglish ? ['--translate'] : [],
      ['-f', join(CONFIG.dirs.cacheDir, 'dictation-input.webm')],
    ].flat()
    const advances = {
      useGPU: false,
      useVad,
      vadThreshold: 0.6,
      threads: 4,
      length: 5000,
      step: 1500,
      flashAttn: false,
      autoPunct: false,
    }
    return { args, params: { model, language, deviceIndex: 0, isTranslateToEnglish, batchMode: false, advances } }
  }

  /** A streaming model knows one language, which holds over the configured one. */
  getSherpaStreamParams() {
    const { model, language, useVad } = this.getDictationConfig()
    // Unlike for whisper, the model is passed on as configured, with no fallback.
    return {
      modelLocation: model,
      model,
      language: isSherpaOnnxModel(model) ? SherpaOnnxModelToLanguage[model] : language,
      useVad,
    }
  }

  emitDictationUpdate(state: unknown, options: StoreBroadcastOptions | undefined, sender: Sender): void {
    syncDispatchAction.broadcastStoreState('dictation', state, options, sender)
  }

  emitConfigUpdate(state: unknown, options: StoreBroadcastOptions | undefined, sender: Sender): void {
    syncDispatchAction.broadcastStoreState('config', state, options, sender)
  }
}

export const syncStoreAction = new SyncStoreAction()
