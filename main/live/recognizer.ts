import type { RealtimeData, RealtimeOverloadPayload } from '@shared/live/stream-group'

/** What an engine tells while it listens. */
export interface RecognizerEvents {
  /** A preview, or text that is there to stay. */
  text(data: RealtimeData): void
  /** For the run log. */
  log(text: string): void
  /** How far the start has come. */
  stage(stage: string): void
  /** It hears more than it can take in. */
  overload(payload: RealtimeOverloadPayload): void
  /** It can't go on. */
  failed(error: Error): void
}

/** An engine that listens to one live session. Sound is 16 kHz mono, in signed 16-bit samples. */
export interface Recognizer {
  /** Its command line, where it has one. */
  readonly args?: string[]
  /** Resolves when the engine takes sound. After `dispose` it rejects. */
  start(): Promise<void>
  write(pcm: Uint8Array): void
  /** Settles when all that was heard before is text. */
  pause(): Promise<void>
  resume(): Promise<void>
  /** The last pause: no more sound will come. */
  finish(): Promise<void>
  /** Ends the engine, whatever it is doing. It tells nothing afterwards. */
  dispose(): Promise<void>
}
