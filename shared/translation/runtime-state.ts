/** Seconds without use after which the local model leaves the memory. */
export const OPUS_MT_IDLE_RELEASE_SECONDS = 300

/** What the one loaded translation model is doing. */
export interface OpusMtRuntimeState {
  status: 'idle' | 'warming' | 'active' | 'translating' | 'error'
  /** From 0 to 100. */
  progress: number
  /** Seconds. */
  idleReleaseSec: number
  /** A model's id, or "OpusMT" before any was loaded. */
  modelName: string
  /** A translation key, or the engine's own words. */
  errorMessage?: string
}

export const createDefaultRuntimeState = (): OpusMtRuntimeState => ({
  status: 'idle',
  progress: 0,
  idleReleaseSec: OPUS_MT_IDLE_RELEASE_SECONDS,
  modelName: 'OpusMT',
})

export const isRuntimeStateEqual = (one: OpusMtRuntimeState, other: OpusMtRuntimeState) =>
  one.status === other.status &&
  one.progress === other.progress &&
  one.idleReleaseSec === other.idleReleaseSec &&
  one.modelName === other.modelName &&
  one.errorMessage === other.errorMessage

/** A percentage as it is shown: whole, and from 0 to 100. */
export const clampProgress = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(100, Math.max(0, Math.round(value))) : 0
