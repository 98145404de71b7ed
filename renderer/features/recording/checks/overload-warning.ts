import { OBS_LOGGER } from '@renderer/services/log'
import { sendWarning } from '@renderer/utils/notification'
import type { RealtimeOverloadPayload } from '@shared/live/stream-group'

/** What a live session has already been warned of. */
export interface OverloadWarningState {
  ofDelay?: boolean
  ofLoss?: boolean
}

interface OverloadWarning {
  payload: RealtimeOverloadPayload
  state: OverloadWarningState
  logEvent: string
  logMessage: string
  formatWarningMessage(backlog: string): string
}

/** Warns once of the delay, and once more when sound is lost. Answers whether it did. */
export function notifySherpaRealtimeOverloadWarning(warning: OverloadWarning): boolean {
  const { payload, state, logEvent, logMessage, formatWarningMessage } = warning
  if (payload.droppedAudio ? state.ofLoss : state.ofDelay) return false
  state.ofDelay = true
  state.ofLoss ||= payload.droppedAudio
  sendWarning(formatWarningMessage(payload.backlogSec.toFixed(1)))
  const { backlogSec, thresholdSec, maxBacklogSec, droppedAudio } = payload
  OBS_LOGGER.warn({
    event: logEvent,
    message: logMessage,
    context: { backlogSec, thresholdSec, maxBacklogSec, droppedAudio },
  })
  return true
}
