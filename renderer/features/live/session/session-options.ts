import type { BaseRecorder } from '@renderer/features/recording/recorder/base-recorder'
import type { RecorderEvents } from '@renderer/features/recording/recorder/recorder-events'
import type { LiveRunningInfo } from '@renderer/store/live/live-fields'
import type { AnalyticsParams } from '@shared/analytics'
import type { LiveScope } from '@shared/types/live-scope'
import type { SaveInfo } from '@shared/types/recording'
import type { LiveEngine } from './engines'

export interface PageSessionStore {
  setRunningInfo(change: Partial<LiveRunningInfo>): void
  setRecordingTime(text: string, milliseconds: number): void
  /** Forgets the session before. */
  resetSession(): void
}

/** What one source's screen brings to its sessions. */
export interface PageSessionOptions {
  scope: LiveScope
  /** Hears for the session where no capture engine does. */
  recorder: BaseRecorder
  startRecorder(events: RecorderEvents): Promise<void>
  /** A translation key. */
  explainRecorderFailure(error: unknown): string
  store(): PageSessionStore
  chooseEngine(): LiveEngine
  /** Makes the screen's own checks, and says where the recording goes. Without an answer there is no start. */
  prepare(): Promise<SaveInfo | undefined>
  /** What the user reads while the recording is saved: a translation key. */
  savingText(): string
  /** Which microphone or window it is. */
  describeSource?(): AnalyticsParams
  /** Unless it is false, a stop asks first. */
  asksAtStop?: boolean
  onStarted?(): void
  /** Once everything is stored. */
  onEnded?(): void
}
