/*
 * Drives the local engine through its whole life: a request loads the model when needed, hands the
 * texts to the bridge, then leaves the model at rest until an idle countdown releases it. Loads,
 * translations and releases overlap in time and share one bridge, so code that has awaited
 * something compares its number with `turn` before it touches that shared state. Translations line
 * up in one promise chain, while direct loads, releases and aborts can cut in. The runtime state
 * changes through one method, which tells the windows only about real differences.
 */
import { join } from 'node:path'
import { configStore } from '@main/core/config-store'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { modelUse } from '@main/models/model-use'
import { tryGetErrorMessage } from '@shared/log/errors'
import { OpusMTModelData, OpusMTType, type OpusMtModelInfo, toModelKey } from '@shared/translation/opus-mt'
import {
  clampProgress,
  createDefaultRuntimeState,
  isRuntimeStateEqual,
  OPUS_MT_IDLE_RELEASE_SECONDS,
  type OpusMtRuntimeState,
} from '@shared/translation/runtime-state'
import { IpcMainSendType } from '@shared/types/ipc'
import { createTranslationAbortError, throwIfAborted } from '../cloud/failures'
import { describeLocalFailure, OPUS_MT_MODEL_SWITCH_BLOCKED_ERROR, TranslationBrokenOff } from './failures'
import { dropDamagedFiles } from './model-folder'
import { MlEngineTranslationBridge } from './translation-bridge'

const IDLE_RELEASE_MS = OPUS_MT_IDLE_RELEASE_SECONDS * 1000
/**
 * Patches are merged over the previous state, so `errorMessage` has to be there as an explicit
 * undefined: with the key left out, an old error would survive into the next load.
 */
const FRESH = { idleReleaseSec: OPUS_MT_IDLE_RELEASE_SECONDS, errorMessage: undefined }

interface TranslateOptions {
  /**
   * Counts from the moment the texts go to the engine; the wait in the queue and the loading of
   * the model are not part of it. Left out, the default of the bridge applies.
   */
  timeoutMs?: number
  signal?: AbortSignal
}

/** Keeps at most one translation model in memory, and gives it one list of texts at a time. */
export class OpusMtTranslationService {
  private bridge: MlEngineTranslationBridge | undefined
  /**
   * Set together with `bridge`, before the start completes, so it names a model that is still
   * loading as well as one that is ready.
   */
  private currentModelKey: string | undefined
  private loading: { key: string; promise: Promise<void> } | undefined
  private translateQueue: Promise<unknown> = Promise.resolve()
  /** Settles when the process that was last told to quit has gone. */
  private closing: Promise<void> = Promise.resolve()
  /** Grows with each load and each release. Whoever waited meanwhile sees that the engine is no longer theirs. */
  private turn = 0
  private runtimeState = createDefaultRuntimeState()
  private idleTimer: NodeJS.Timeout | undefined
  private idleReleaseDeadline = 0

  getRuntimeState(): OpusMtRuntimeState {
    return { ...this.runtimeState }
  }

  /** Completes when the model is loaded. Another model is refused while one loads or translates. */
  ensureReady(modelInfo: OpusMtModelInfo): Promise<void> {
    const key = toModelKey(modelInfo)
    OBS_LOGGER.info({ event: 'translation.opusmt.ensure', context: { ...modelInfo } })
    if (this.loading?.key === key) return this.loading.promise
    // Only a resting engine gets its countdown renewed. During a translation the same call must
    // leave the status alone, because `scheduleIdleRelease` would set it to active and start a
    // timer under the running work.
    if (this.bridge?.isReady && this.currentModelKey === key) {
      if (this.runtimeState.status === 'active') this.scheduleIdleRelease()
      return Promise.resolve()
    }
    // A different model that merely rests is no obstacle: `load` closes it first. The refusal is
    // for a status of warming or translating.
    if (this.isModelSwitchBlocked(key)) return Promise.reject(this.createModelSwitchBlockedError(key))

    const loading = { key, promise: this.load(modelInfo) }
    this.loading = loading
    const clear = () => {
      // A release or a newer load may have replaced the entry meanwhile, and that one must stay.
      if (this.loading === loading) this.loading = undefined
    }
    loading.promise.then(clear, clear)
    return loading.promise
  }

  async retry(modelInfo: OpusMtModelInfo): Promise<boolean> {
    return this.ensureReady(modelInfo).then(
      () => true,
      () => false,
    )
  }

  /** Waits for its turn. An abort ends the engine, but only when it is at work on these texts. */
  translate(modelInfo: OpusMtModelInfo, texts: string[], options: TranslateOptions = {}): Promise<string[]> {
    const task = this.translateQueue.then(() => this.translateNow(modelInfo, texts, options))
    // The tail of the queue swallows the failure, so the next task still runs; the caller holds
    // `task` itself and does get the rejection.
    this.translateQueue = task.catch(() => {})
    return task
  }

  async release(nextState: 'idle' | 'error' = 'idle'): Promise<void> {
    OBS_LOGGER.info({
      event: 'translation.opusmt.release',
      context: { nextState, hasBridge: this.bridge !== undefined },
    })
    const turn = ++this.turn
    this.clearIdleTimer()
    // A later call for the same model must start a fresh load and not join the one that is being
    // stopped here.
    this.loading = undefined
    await this.closeEngine()
    // Whoever took a newer number during the wait owns the state now. Writing idle here would
    // overwrite the warming of a load that has just begun.
    if (turn !== this.turn) return
    const idleReleaseSec = OPUS_MT_IDLE_RELEASE_SECONDS
    if (nextState === 'error') this.updateRuntimeState({ status: 'error', progress: 0, idleReleaseSec })
    else this.updateRuntimeState({ ...FRESH, status: 'idle', progress: 0 })
  }

  /** For when the model's files have gone. */
  async releaseModel(modelInfo: OpusMtModelInfo): Promise<void> {
    if (this.currentModelKey === toModelKey(modelInfo)) await this.release()
  }

  private async load(modelInfo: OpusMtModelInfo): Promise<void> {
    const { model: modelName, type } = modelInfo
    // Comes before the turn is taken, so an unknown model or an unset folder rejects without
    // disturbing the engine that is loaded.
    const modelDir = resolveModelDir(modelName)
    const turn = ++this.turn
    const letModelGo = modelUse.keep(toModelKey(modelInfo))
    this.clearIdleTimer()
    this.updateRuntimeState({ ...FRESH, status: 'warming', progress: 0, modelName })
    try {
      // The old process has to be gone before the new one starts, otherwise two models would be in
      // memory for a while.
      await this.closeEngine()
      if (turn !== this.turn) throw new Error('[MlEngineTranslationBridge] bridge stopped')
      const bridge = new MlEngineTranslationBridge()
      // Known before the start is awaited, so that a release in the middle of loading finds this
      // bridge and stops it, which rejects the start.
      this.bridge = bridge
      this.currentModelKey = toModelKey(modelInfo)
      await bridge.start({
        modelDir,
        modelType: type === OpusMTType.Fp32 ? type : OpusMTType.Q8,
        onProgress: (value = 0) => {
          if (this.bridge === bridge && !bridge.isReady) {
            this.updateRuntimeState({
              status: 'warming',
              progress: clampProgress(value * 100),
              errorMessage: undefined,
            })
          }
        },
        onDeath: () => {
          // An engine at work fails its request, which tells of it.
          if (this.bridge === bridge && this.runtimeState.status === 'active') void this.release()
        },
      })
      if (turn === this.turn) this.rest(modelName)
    } catch (error) {
      // A load that was overtaken failed because it was cut off, which says nothing about the
      // model, so its files and the state are left alone.
      if (turn === this.turn) {
        await dropDamagedFiles(modelDir).finally(() => this.failLoading(modelName, error))
      }
      throw error
    } finally {
      letModelGo()
    }
  }

  private async failLoading(modelName: string, error: unknown): Promise<void> {
    const errMsg = tryGetErrorMessage(error)
    OBS_LOGGER.error({ event: 'translation.opusmt.init.failed', extra: { errMsg } })
    const released = this.release('error')
    // `release` raises the number before its first await, so this reads the number of that very
    // release. A different one after the wait means that somebody else has taken over, and the
    // message is not written.
    const { turn } = this
    await released
    if (turn !== this.turn) return
    this.updateRuntimeState({
      ...FRESH,
      status: 'error',
      progress: 0,
      modelName,
      errorMessage: describeLocalFailure(error),
    })
  }

  private async translateNow(modelInfo: OpusMtModelInfo, texts: string[], { timeoutMs, signal }: TranslateOptions) {
    throwIfAborted(signal)
    const onAbort = () => void this.release()
    signal?.addEventListener('abort', onAbort, { once: true })
    const letModelGo = modelUse.keep(toModelKey(modelInfo))
    try {
      await this.ensureReady(modelInfo)
      // Read after `ensureReady`, since a load takes a new number of its own.
      const { turn } = this
      // Both ways through `ensureReady` can leave a countdown running, and it would end the engine
      // in the middle of a long translation.
      this.clearIdleTimer()
      this.updateRuntimeState({
        status: 'translating',
        progress: 100,
        errorMessage: undefined,
        modelName: modelInfo.model,
      })
      try {
        if (!this.bridge) throw new Error('ml-engine translate bridge 未就绪')
        const answers = await this.bridge.translate(texts, timeoutMs)
        if (turn === this.turn) this.rest(modelInfo.model)
        return answers
      } catch (error) {
        // An abort or a release from elsewhere has already changed the number and closes the
        // engine itself. Otherwise the failure is this request's own, a time-out included, and the
        // process is given up; the next request loads the model again.
        if (turn === this.turn) {
          const errMsg = tryGetErrorMessage(error)
          OBS_LOGGER.error({ event: 'translation.opusmt.translate.failed', extra: { errMsg } })
          await this.release('error')
        }
        throw new TranslationBrokenOff(error)
      }
    } catch (error) {
      // Stopping the bridge rejects the request with an error of its own, so the signal decides
      // what the caller gets to see.
      throw signal?.aborted ? createTranslationAbortError() : error
    } finally {
      // Left in place, a late abort of this finished request would end an engine that works for
      // somebody else by then.
      signal?.removeEventListener('abort', onAbort)
      letModelGo()
    }
  }

  private isModelSwitchBlocked(key: string): boolean {
    // While the previous engine closes, `currentModelKey` is undefined, and only `loading` knows
    // which model is coming.
    const activeKey = this.loading?.key ?? this.currentModelKey
    const isBusy = this.runtimeState.status === 'warming' || this.runtimeState.status === 'translating'
    return activeKey !== undefined && activeKey !== key && isBusy
  }

  private createModelSwitchBlockedError(nextModelKey: string): Error {
    const context = { currentModelKey: this.currentModelKey, nextModelKey, status: this.runtimeState.status }
    OBS_LOGGER.info({ event: 'translation.opusmt.switch.blocked', context })
    return new Error(OPUS_MT_MODEL_SWITCH_BLOCKED_ERROR)
  }

  private closeEngine(): Promise<void> {
    const { bridge } = this
    this.bridge = undefined
    this.currentModelKey = undefined
    // Each close also waits for the one before. A release that finds no bridge still completes
    // only after the earlier stop has settled.
    const earlier = this.closing
    const stopped = bridge?.stop().catch((error) => {
      OBS_LOGGER.warn({
        event: 'translation.opusmt.bridge.stop-failed',
        extra: { errMsg: tryGetErrorMessage(error) },
      })
    })
    this.closing = Promise.all([earlier, stopped]).then(() => {})
    return this.closing
  }

  private updateRuntimeState(patch: Partial<OpusMtRuntimeState>): void {
    const next = { ...this.runtimeState, ...patch }
    if (isRuntimeStateEqual(next, this.runtimeState)) return
    this.runtimeState = next
    syncDispatchAction.dispatch(IpcMainSendType.TranslationOpusMtRuntimeStateChanged, { ...next })
  }

  /** The model waits for more, and leaves the memory when nothing comes. */
  private rest(modelName: string): void {
    this.updateRuntimeState({ ...FRESH, status: 'active', progress: 100, modelName })
    this.scheduleIdleRelease()
  }

  private scheduleIdleRelease(): void {
    this.clearIdleTimer()
    this.idleReleaseDeadline = Date.now() + IDLE_RELEASE_MS
    this.updateRuntimeState({ ...FRESH, status: 'active' })
    this.idleTimer = setInterval(() => {
      // Worked out from the deadline and not by counting ticks, so late ticks do not prolong the
      // wait. With 2400 ms left it shows 3; at the deadline or past it the result is 0 and the
      // model goes.
      const idleReleaseSec = Math.max(0, Math.ceil((this.idleReleaseDeadline - Date.now()) / 1000))
      if (idleReleaseSec === 0) void this.release()
      else this.updateRuntimeState({ status: 'active', idleReleaseSec })
    }, 1000)
    // A countdown alone must not keep the app's process alive.
    this.idleTimer.unref()
  }

  private clearIdleTimer(): void {
    clearInterval(this.idleTimer)
    this.idleReleaseDeadline = 0
  }
}

export const opusMtTranslationService = new OpusMtTranslationService()

/** Only a model of the catalogue becomes a path. */
function resolveModelDir(model: string): string {
  const folder = configStore.getValue('onnxModelPath')
  if (!folder) throw new Error('OpusMT model path is not configured')
  if (!OpusMTModelData.has(model)) throw new Error(`Unknown translation model: ${model}`)
  return join(folder, model)
}
