/** Off, since a model that is kept loaded holds its memory for as long as the application runs. */
export const REALTIME_WARMUP_ENABLED: boolean = false

export interface WarmupState {
  status: 'idle' | 'warming' | 'ready' | 'in_use' | 'error'
  activeModel: string | null
  error: string | null
  memoryBytes: number | null
}

export const EMPTY_REALTIME_WARMUP_PUBLIC_STATE: WarmupState = {
  status: 'idle',
  activeModel: null,
  error: null,
  memoryBytes: null,
}
