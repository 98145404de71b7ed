import type { RecognizerEvents } from '@main/live/recognizer'
import type { DictationSystemConfig } from '@shared/dictation/system'

/** What an engine tells while somebody dictates. */
export type DictationEngineEvents = Pick<RecognizerEvents, 'text' | 'log' | 'failed'>

export type DictationEngineConfig = Pick<DictationSystemConfig, 'engineType' | 'modelLocation' | 'engineParams'>

/** An engine that one dictation after the other can use. Sound is 16 kHz mono, in signed 16-bit samples. */
export interface DictationEngine {
  /** Resolves when the engine takes sound. After `dispose` it rejects. */
  start(): Promise<void>
  /** Takes any amount at once, and drops nothing. */
  write(pcm: Uint8Array): void
  /**
   * Answers all text since the start or the last pause, once everything that was heard is text. With `isRevised`, an
   * engine that can do better with the whole dictation at hand decodes it anew.
   */
  pause(isRevised?: boolean): Promise<string>
  /** After a pause, before more sound. */
  resume(): Promise<void>
  /** Ends the engine, whatever it is doing. It tells nothing afterwards. */
  dispose(): Promise<void>
}
