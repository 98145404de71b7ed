import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { dictationWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { modelUse } from '@main/models/model-use'
import type { DictationEngineType, EngineMemoryMode } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { withTimeout } from '@shared/utils/with-timeout'
import { engineToLoadAhead } from './create-engine'
import type { DictationEngine, DictationEngineConfig, DictationEngineEvents } from './dictation-engine'
import { DictationListener } from './dictation-listener'
import { wordEngineFailure } from './engine-failure'

/** An engine that is longer at work for nobody is slower than a new one. */
const REST_MS = 5000

export type EngineLifecycleEvent =
  'dictation_enabled' | 'dictation_disabled' | 'dictation_activated' | 'dictation_deactivated' | 'memory_mode_changed'

export interface EngineState {
  isLoaded: boolean
  isLoading: boolean
  memoryMode: EngineMemoryMode
  engineType?: DictationEngineType
  lastLoadTime?: Date
  lastReleaseTime?: Date
}

interface Owned {
  engine: DictationEngine
  ready: Promise<void>
  /** Between two dictations: settles when the next one can have it, or must load another. */
  resting?: Promise<void>
  isLoaded: boolean
  letModelGo(): void
}

/** Owns the one dictation engine: it loads it on demand or keeps it, and lends it to each dictation. */
export class EngineLifecycleManager {
  static readonly shared = new EngineLifecycleManager()

  private config?: DictationEngineConfig
  private memoryMode: EngineMemoryMode = 'on_demand'
  private times: Pick<EngineState, 'lastLoadTime' | 'lastReleaseTime'> = {}
  private owned?: Owned
  /** The dictation in progress. It hears nothing before it has the engine: that may still speak of the last one. */
  private borrower?: DictationEngineEvents
  private listener?: DictationEngineEvents
  private isEnabled = false
  /** Since somebody began to dictate, other settings were chosen. */
  private isOutdated = false
  /** Ends the hold on the model of an engine that was loaded ahead. */
  private endWarmup?: () => Promise<void>

  /** An engine that was loaded with other settings ends, once no dictation uses it. */
  async initialize(config: DictationEngineConfig, memoryMode: EngineMemoryMode = 'on_demand'): Promise<void> {
    const context = { engineType: config.engineType, memoryMode }
    OBS_LOGGER.info({ event: 'dictation.engine.initialize', message: 'Engine lifecycle manager initialized', context })
    this.memoryMode = memoryMode
    if (JSON.stringify(config) === JSON.stringify(this.config)) return
    this.config = structuredClone(config)
    if (this.borrower) this.isOutdated = true
    else await this.renew()
  }

  /** Never fails: `lendEngine` tells why there is no engine. */
  async handleEvent(event: EngineLifecycleEvent): Promise<void> {
    const context = { event, memoryMode: this.memoryMode }
    OBS_LOGGER.debug({ event: 'dictation.engine.lifecycle', message: 'Handle lifecycle event', context })
    const keepsEngine = this.memoryMode === 'resident' && this.isEnabled
    if (event === 'dictation_enabled') {
      this.isEnabled = true
      await this.prepare()
    } else if (event === 'dictation_disabled') {
      this.isEnabled = false
      this.borrower = this.listener = undefined
      await this.renew()
    } else if (event === 'dictation_activated') {
      this.load()
    } else if (event === 'dictation_deactivated') {
      this.borrower = this.listener = undefined
      if (this.isOutdated) void this.renew()
      else if (keepsEngine) this.rest()
      else await this.release()
    } else if (!keepsEngine && !this.borrower) {
      await this.release()
    }
  }

  /**
   * For one dictation, until "dictation_deactivated". It takes sound at once. Fails when it can't be loaded, or when the
   * dictation ends before; the message is a translation key.
   */
  async lendEngine(events: DictationEngineEvents): Promise<DictationEngine> {
    this.borrower = events
    await this.owned?.resting
    const owned = this.borrower === events ? this.load() : undefined
    try {
      if (!owned) throw new Error('Engine not initialized')
      await owned.ready
      if (this.borrower === events) await owned.engine.resume()
    } catch (error) {
      if (owned && this.borrower === events) this.fail(owned, error)
      throw wordEngineFailure(error)
    }
    if (this.borrower !== events) throw wordEngineFailure(new Error('The dictation has ended'))
    this.listener = events
    return owned.engine
  }

  /** Counts from the next event on. */
  setMemoryMode(memoryMode: EngineMemoryMode): void {
    this.memoryMode = memoryMode
  }

  getMemoryMode(): EngineMemoryMode {
    return this.memoryMode
  }

  getEngineState(): EngineState {
    const { owned, memoryMode, config, times } = this
    const isLoaded = owned?.isLoaded ?? false
    return { isLoaded, isLoading: !!owned && !isLoaded, memoryMode, engineType: config?.engineType, ...times }
  }

  private async renew(): Promise<void> {
    this.isOutdated = false
    await this.release()
    await this.endWarmup?.()
    if (this.isEnabled) await this.prepare()
  }

  private async prepare(): Promise<void> {
    if (!this.config) return
    this.startWarmup(this.config)
    if (this.memoryMode === 'resident') await this.load()?.ready.catch(() => {})
  }

  /** A failure shows when the next dictation loads an engine of its own. */
  private startWarmup(config: DictationEngineConfig): void {
    const request = engineToLoadAhead(config)
    if (!request || this.endWarmup) return
    const letModelGo = modelUse.keep(request.model, I18nKey.warning.modelHeldByDictation)
    this.endWarmup = async () => {
      this.endWarmup = undefined
      await dictationWarmupService.stopWarmup()
      letModelGo()
    }
    void dictationWarmupService.startWarmup(request)
  }

  /** Joins a load that is under way. */
  private load(): Owned | undefined {
    const { config } = this
    if (this.owned || !config) return this.owned
    const engine = this.createEngine(config, () => owned)
    const owned: Owned = {
      engine,
      isLoaded: false,
      letModelGo: modelUse.keep(config.modelLocation, I18nKey.warning.modelHeldByDictation),
      ready: observeOperation({
        event: 'dictation.engine.load',
        context: { engineType: config.engineType },
        handler: async (operation) => {
          await engine.start()
          owned.isLoaded = true
          this.times.lastLoadTime = new Date()
          operation.end({ status: 'success', message: 'Engine loaded' })
        },
      }),
    }
    this.owned = owned
    // The next dictation must not find the engine that failed.
    owned.ready.catch(() => this.discard(owned))
    return owned
  }

  private createEngine(config: DictationEngineConfig, getOwned: () => Owned): DictationEngine {
    const events: DictationEngineEvents = {
      text: (data) => this.listener?.text(data),
      log: (text) => this.listener?.log(text),
      failed: (error) => {
        this.fail(getOwned(), error)
        this.listener?.failed(wordEngineFailure(error))
      },
    }
    return new DictationListener(config, events)
  }

  /** What a dictation left behind must not turn up in the next one, nor keep it waiting. */
  private rest(): void {
    const { owned } = this
    if (!owned?.isLoaded) return
    const replace = () => {
      if (this.owned !== owned) return
      void this.discard(owned)
      void this.prepare()
    }
    owned.resting = withTimeout(owned.engine.pause(), REST_MS).then(({ timedOut }) => {
      if (timedOut) replace()
    }, replace)
  }

  private async release(): Promise<void> {
    if (!this.owned) return
    await this.discard(this.owned)
    this.times.lastReleaseTime = new Date()
  }

  private fail(owned: Owned, error: unknown): void {
    const message = `The dictation engine failed: ${tryGetErrorMessage(error)}`
    OBS_LOGGER.error({ event: 'dictation.engine.error', message })
    void this.discard(owned)
  }

  private async discard(owned: Owned): Promise<void> {
    if (this.owned === owned) this.owned = undefined
    await owned.engine.dispose().catch((error) => {
      const message = `Engine release failed: ${tryGetErrorMessage(error)}`
      OBS_LOGGER.warn({ event: 'dictation.engine.release', message })
    })
    owned.letModelGo()
  }
}
