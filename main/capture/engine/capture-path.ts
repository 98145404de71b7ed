/*
 * Settles whether the capture engine or a window records, and remembers the answer for each
 * target. `decide` looks at the debug override first, then at the stored decisions, and only then
 * awaits a capability check, whose result `decideBy` turns into a path. A fresh decision for the
 * window is also told to the subscribers. The runtime policy is separate: it answers at once,
 * stores nothing and reads the same override.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { runtimeDebugState } from '@main/core/runtime-debug-state'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  type Capability,
  type CapabilityReason,
  type CaptureTarget,
  checkCaptureEngineBasicCapability,
  checkCaptureEngineCapability,
  HARD_FALLBACK_REASONS,
} from './capability'

export interface CaptureDecision {
  /** "webview": a window captures, and sends what it gets. */
  path: 'capture-engine' | 'webview'
  fallbackReason?: CapabilityReason
  /**
   * May be set on either path, so only `path` tells who captures.
   */
  fallbackDetail?: string
}

function decideBy(capability: Capability): CaptureDecision {
  if (capability.available) return { path: 'capture-engine' }
  const { reason, detail } = capability
  // Only a hard reason hands the capture to a window. With any other reason the engine is tried
  // all the same, and the reason survives in the detail alone.
  if (HARD_FALLBACK_REASONS.has(reason)) return { path: 'webview', fallbackReason: reason, fallbackDetail: detail }
  // The system asks for a missing permission when the engine captures. A window would need the same one.
  return { path: 'capture-engine', fallbackDetail: `ignore-soft-unavailable: ${reason} ${detail ?? ''}`.trim() }
}

/** Decides who captures, once for each target. Each user has one of its own. */
export class CaptureEngineFallbackManager {
  private readonly decisions = new Map<CaptureTarget, CaptureDecision>()
  private readonly listeners = new Set<(decision: CaptureDecision) => void>()

  get currentDecision(): CaptureDecision | undefined {
    return this.decisions.get('screen-audio')
  }

  async decide(target: CaptureTarget = 'screen-audio'): Promise<CaptureDecision> {
    // The override is read on each call and is not stored, so once it is lifted an earlier
    // decision counts again. Subscribers do not hear of it.
    const override = runtimeDebugState.getCaptureEngineOverride()
    if (override === 'force-webview') {
      return { path: 'webview', fallbackDetail: 'dev-tools override: force-webview' }
    }
    if (override === 'force-capture-engine') return { path: 'capture-engine' }
    const known = this.decisions.get(target)
    if (known) return known

    const decision = decideBy(await checkCaptureEngineCapability(target))
    // Stored only after the check has answered. A check that throws leaves no decision, and the
    // next call asks again.
    this.decisions.set(target, decision)
    const context = { target, ...decision }
    OBS_LOGGER.info({ event: 'audio-capture.path.decision', message: 'Audio capture path resolved', context })
    if (decision.path === 'webview') this.tell(decision)
    return decision
  }

  invalidate(): void {
    this.decisions.clear()
    OBS_LOGGER.debug({ event: 'audio-capture.path.invalidated', message: 'The next capture decides anew' })
  }

  /**
   * Decides only screen audio again. The other targets have lost their decisions too, and get new
   * ones at their next `decide`.
   */
  reevaluate(): Promise<CaptureDecision> {
    this.invalidate()
    return this.decide()
  }

  /** Called with every new decision against the engine. Answers the function that unsubscribes. */
  onFallback(listener: (decision: CaptureDecision) => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  private tell(decision: CaptureDecision): void {
    for (const listener of this.listeners) {
      // A listener that throws must not keep the others from hearing, nor make `decide` fail.
      try {
        listener(decision)
      } catch (error) {
        OBS_LOGGER.error({ event: 'audio-capture.path.listener-error', message: tryGetErrorMessage(error) })
      }
    }
  }
}

export type RuntimePolicy =
  | { enabled: true; capability: Capability }
  | { enabled: false; reason: 'basic_capability_unavailable' | 'force_webview'; capability: Capability }

/** Whether the engine serves this run of the application at all. */
export function getCaptureEngineRuntimePolicy(): RuntimePolicy {
  // The basic check goes first, so a debug override that forces the engine cannot enable it where
  // this check fails.
  const capability = checkCaptureEngineBasicCapability()
  if (!capability.available) return { enabled: false, reason: 'basic_capability_unavailable', capability }
  if (runtimeDebugState.getCaptureEngineOverride() === 'force-webview') {
    return { enabled: false, reason: 'force_webview', capability }
  }
  return { enabled: true, capability }
}

export const shouldUseCaptureEngineRuntime = (): boolean => getCaptureEngineRuntimePolicy().enabled
