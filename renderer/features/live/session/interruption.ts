import { showAlert } from '@renderer/components/dialog/alert-dialog-provider'
import { notifyAppRecorderInterruption } from '@renderer/features/recording/checks/interruption-alert'
import type { RecorderStopPayload } from '@renderer/features/recording/recorder/recorder-events'
import type { LiveFailure } from '@shared/live/session-content'
import type { PageSessionOptions } from './session-options'

/** For a capture engine that failed: what a window's recorder would have said. */
const describeCaptureFailure = (errorMessage: string): RecorderStopPayload => ({
  reason: 'runtime-error',
  timestamp: Date.now(),
  errorMessage,
  track: { kind: 'audio', label: 'capture-engine', readyState: 'ended' },
})

/** Tells the user when the sound stopped coming, whoever captured it. Call it before the recorder is stopped. */
export function tellInterruption(
  { scope, recorder }: Pick<PageSessionOptions, 'scope' | 'recorder'>,
  { startedAt, isStopRequested }: { startedAt?: number; isStopRequested: boolean },
  failure?: LiveFailure,
): void {
  const stopPayload = failure?.isCaptureFailure ? describeCaptureFailure(failure.error) : recorder.getLastStopPayload()
  recorder.clearLastStopPayload()
  void notifyAppRecorderInterruption({
    scene: scope,
    alert: showAlert,
    sessionStartedAt: startedAt,
    userStopRequested: isStopRequested,
    stopPayload,
  })
}
