import type { RealtimeData, RealtimeOverloadPayload } from '@shared/live/stream-group'

/** What an engine process tells while it listens. Places in its sound are milliseconds from the first that it got. */
export interface SpeechEngineEvents {
  /** A preview, or text that is there to stay. */
  text(data: RealtimeData): void
  /** All sound up to this place is text, or holds none. */
  heard(place: number): void
  /** For the run log. */
  log(text: string): void
  /** How far the start has come. */
  stage(stage: string): void
  /** It hears more than it can take in. */
  overload(payload: RealtimeOverloadPayload): void
}

/** One process that turns sound into text. `Recognizer` feeds it, and knows what to do when it fails. */
export interface SpeechEngine {
  /** Its command line, where that is worth keeping. */
  readonly args?: string[]
  readonly pid: number | undefined
  /** Resolves with the reason when it has gone or can't go on, also after `end`. */
  readonly ended: Promise<Error>
  /** Resolves when it takes sound. After `end` it rejects. */
  start(): Promise<void>
  /** Resolves when the sound has left this process. Answers false when nobody is there to take it. */
  hear(pcm: Uint8Array): Promise<boolean>
  /** Resolves when all that it was sent is text, and rejects when it ends before. */
  complete(): Promise<void>
  /** After a pause, before more sound. */
  resume?(): void
  /** Answers a better text of all that it was sent between the last two pauses, or nothing. */
  revise?(): Promise<string>
  /**
   * Ends it, whatever it is doing. It tells nothing afterwards. Resolves when it has gone or, unless it is broken, waits
   * for its next user.
   */
  end(isBroken?: boolean): Promise<void>
}

/** `isLate`: it takes the place of another one, and gets all at once what that had not written yet. */
export type CreateSpeechEngine = (events: SpeechEngineEvents, isLate: boolean) => SpeechEngine
