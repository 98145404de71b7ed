import type { LiveScope } from '@shared/types/live-scope'

export interface RealtimeSessionControlCommand {
  scope: LiveScope
  command: 'pause' | 'resume' | 'stop'
  /** The user has been asked already. */
  skipConfirm?: boolean
}
