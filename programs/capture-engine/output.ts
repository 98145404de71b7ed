/*
 * Tells events on stderr as JSON, warnings among them.
 */
import type { CaptureEventName, CaptureEvents } from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'

export function sendEvent<Name extends CaptureEventName>(event: Name, payload: CaptureEvents[Name]): void {
  // JSON escapes line breaks in a payload, so each event stays on one line.
  process.stderr.write(`${JSON.stringify({ type: 'event', event, payload })}\n`)
}

export function warn(type: string, reason: unknown): void {
  sendEvent('capture.warning', { type, message: tryGetErrorMessage(reason) })
}
