import { OBS_LOGGER } from '@main/core/logger'
import { DEFAULT_SHERPA_REALTIME_CONFIG } from '@shared/constants/live/scenes'
import type { WarmupState } from '@shared/live/warmup'
import { tryGetErrorMessage } from '@shared/log/errors'
import pLimit from 'p-limit'
import { readProcessMemory } from './process-memory'
import { MlEngineStreamBridge } from './stream-bridge'
import {
  buildDictationStreamBridgeOptions,
  buildRealtimeStreamBridgeOptions,
  type StreamBridgeStartOptions,
  type StreamModel,
  type StreamRequest,
  serializeStreamBridgeConfigKey,
} from './stream-options'

export interface WarmupServiceConfig {
  logPrefix: string
  /** Whether a lent bridge shows as "in_use". */
  trackInUse: boolean
  buildBridgeOptions(request: StreamRequest): StreamBridgeStartOptions
}

type Loan = StreamModel & { configKey: string }

const isSameModel = (first: StreamModel | undefined, second: StreamModel) =>
  first?.model === second.model && first.modelLocation === second.modelLocation

/** Keeps one engine loaded between sessions and lends it to the next one that would start the very same. */
export class WarmupServiceBase {
  private status: WarmupState['status'] = 'idle'
  private error: string | null = null
  /** The model of the bridge that is held or lent, and the one that the owner wants kept warm. */
  private active: StreamModel | undefined
  private desired: StreamModel | undefined
  private owned: { bridge: MlEngineStreamBridge; configKey: string } | undefined
  private borrowedBridge: MlEngineStreamBridge | undefined
  private readonly enqueue = pLimit(1)

  constructor(private readonly config: WarmupServiceConfig) {}

  /** What the same request gets, whether its engine is loaded ahead or only when it is needed. */
  buildBridgeOptions(request: StreamRequest): StreamBridgeStartOptions {
    return this.config.buildBridgeOptions(request)
  }

  /** A start that fails shows in the state; the call does not fail. */
  startWarmup(wish: StreamRequest): Promise<WarmupState> {
    return this.enqueue(async () => {
      this.desired = wish
      this.error = null
      const isWarm = this.status === 'ready' && isSameModel(this.active, wish) && this.heldBridge()?.isReady()
      if (!isWarm) await this.warmUp(wish)
      return this.getState()
    })
  }

  /** A lent bridge stays with its session, and is stopped when it comes back. */
  stopWarmup(): Promise<WarmupState> {
    return this.enqueue(async () => {
      this.desired = undefined
      this.enter('idle')
      await this.dropOwned('manual-stop')
      return this.getState()
    })
  }

  /** A running bridge, to be used without `start`; nothing when the caller has to start its own. */
  acquireBridge(loan: Loan): Promise<MlEngineStreamBridge | undefined> {
    return this.enqueue(async () => {
      if (!this.owned || this.status !== 'ready' || this.active?.model !== loan.model) return undefined
      const { bridge, configKey } = this.owned
      const fits = configKey === loan.configKey && isSameModel(this.active, loan)
      if (!fits || !bridge.isReady()) {
        this.enter('idle')
        await this.dropOwned(fits ? 'process-ended' : 'config-mismatch')
        return undefined
      }
      this.owned = undefined
      this.borrowedBridge = bridge
      if (this.config.trackInUse) this.status = 'in_use'
      return bridge
    })
  }

  /** Takes any session's bridge, also one that was not lent, and keeps it if its model is the wished one. */
  async releaseBridge(bridge: MlEngineStreamBridge | null | undefined, loan: Loan): Promise<void> {
    if (!bridge) return
    await this.enqueue(async () => {
      if (bridge === this.borrowedBridge) this.borrowedBridge = undefined
      if (bridge === this.owned?.bridge) this.owned = undefined
      bridge.prepareForReuse()
      const isWanted = isSameModel(this.desired, loan)
      if (isWanted && (await isClean(bridge))) {
        await this.dropOwned('replace-owned-bridge')
        this.owned = { bridge, configKey: loan.configKey }
        this.enter('ready', this.desired)
        return
      }
      await this.stopBridge(bridge, isWanted ? 'process-ended' : 'release-without-desired-model')
      if (!this.heldBridge()) this.enter('idle')
    })
  }

  async getState(): Promise<WarmupState> {
    const state = { status: this.status, activeModel: this.active?.model ?? null, error: this.error }
    return { ...state, memoryBytes: await this.resolveProcessMemoryBytes(this.getMemoryBridge()) }
  }

  private heldBridge(): MlEngineStreamBridge | undefined {
    return this.owned?.bridge ?? this.borrowedBridge
  }

  private getMemoryBridge(): MlEngineStreamBridge | undefined {
    return this.status === 'idle' ? undefined : this.heldBridge()
  }

  private enter(status: WarmupState['status'], active?: StreamModel, error: string | null = null): void {
    this.status = status
    this.active = active
    this.error = error
  }

  private async warmUp(wish: StreamRequest): Promise<void> {
    await this.dropOwned('restart-warmup')
    this.enter('warming', wish)
    const bridge = new MlEngineStreamBridge()
    try {
      const options = this.buildBridgeOptions(wish)
      await bridge.start(options)
      this.owned = { bridge, configKey: serializeStreamBridgeConfigKey(options) }
      this.enter('ready', wish)
    } catch (error) {
      await this.stopBridge(bridge, 'warmup-start-failed')
      this.enter('error', wish, tryGetErrorMessage(error))
    }
  }

  private async dropOwned(reason: string): Promise<void> {
    const bridge = this.owned?.bridge
    this.owned = undefined
    if (bridge) await this.stopBridge(bridge, reason)
  }

  private stopBridge(bridge: MlEngineStreamBridge, reason: string): Promise<void> {
    return bridge
      .stop()
      .catch((error) => this.warn('bridge.stop.failed', 'Failed to stop warmup bridge', { reason }, error))
  }

  private async resolveProcessMemoryBytes(bridge?: MlEngineStreamBridge): Promise<number | null> {
    const pid = bridge?.getPid()
    if (pid === undefined) return null
    const warn = (error: unknown) => this.warn('memory.failed', 'Failed to read warmup process memory', { pid }, error)
    return (await readProcessMemory(pid).catch(warn)) ?? null
  }

  private warn(name: string, message: string, context: Record<string, unknown>, error: unknown): undefined {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: `${this.config.logPrefix}.${name}`, message, context, extra })
  }
}

/** A cancelled session leaves audio in the engine, whose words must not turn up in the next one. */
const isClean = (bridge: MlEngineStreamBridge) =>
  bridge.reset().then(
    () => bridge.isReady(),
    () => false,
  )

export const dictationWarmupService = new WarmupServiceBase({
  logPrefix: 'dictation-warmup',
  trackInUse: true,
  buildBridgeOptions: buildDictationStreamBridgeOptions,
})

/** Lends live sessions an engine that was loaded ahead. */
export const realtimeWarmupService = new WarmupServiceBase({
  logPrefix: 'realtime-warmup',
  trackInUse: false,
  buildBridgeOptions: ({ realtimeConfig, ...request }) =>
    buildRealtimeStreamBridgeOptions({
      ...request,
      realtimeConfig: { ...DEFAULT_SHERPA_REALTIME_CONFIG, ...realtimeConfig },
    }),
})
