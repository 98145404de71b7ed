/*
 * Ties each of these translation channels to the type of what it carries, so that a payload's type
 * can be looked up by its channel. It consists of types alone and leaves nothing at run time.
 */
import type { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { ManualTranslationJobUpdate } from './jobs'
import type { RealtimeTranslationFailure, RealtimeTranslationResult, RealtimeTranslationState } from './live'
import type { OpusMtRuntimeState } from './runtime-state'

export interface TranslationEvents {
  [Channel.RealtimeTranslationResult]: RealtimeTranslationResult
  [Channel.RealtimeTranslationError]: RealtimeTranslationFailure
  [Channel.TranslationStateChanged]: RealtimeTranslationState
  [Channel.TranslationOpusMtRuntimeStateChanged]: OpusMtRuntimeState
  [Channel.TranslationManualJobUpdated]: ManualTranslationJobUpdate
}
