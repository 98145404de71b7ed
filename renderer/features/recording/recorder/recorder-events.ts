/** What a screen hears of one recording. */
export interface RecorderEvents {
  /** Keeps the chunks in memory for `onRecordEnd`, unless it is false. A screen that sends them on needs no copy. */
  bufferData?: boolean
  /** Gets each piece of the encoded stream. The recording's end waits for a promise that it answers. */
  onData?(chunk: Blob): unknown
  onFailed?(error: Error): void
  /** Once a second; pauses don't count. */
  onUpdateTime?(text: string, milliseconds: number): void
  /** 0 to 100, whenever it changes. */
  onMicVolume?(level: number): void
  /** Awaited once everything has been handed over. */
  onRecordEnd?(recorded?: Blob): unknown
}

export interface StoppedTrack {
  kind: string
  label: string
  readyState: string
}

/** Why the last recording ended. */
export interface RecorderStopPayload {
  reason: 'manual' | 'cancel' | 'track-ended' | 'runtime-error'
  /** Milliseconds since the epoch. */
  timestamp: number
  track?: StoppedTrack
  errorMessage?: string
}

export const describeTrack = ({ kind, label, readyState }: MediaStreamTrack): StoppedTrack => ({
  kind,
  label,
  readyState,
})

export const toError = (cause: unknown): Error => (cause instanceof Error ? cause : new Error(String(cause)))
