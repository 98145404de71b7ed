import type { NativeRecordingEnd } from '@shared/types/recording'
import type { RecorderStopPayload } from '../recorder/recorder-events'

/** Tells the end of a native recording in the words of the window's own recorder. */
export function toStopPayload({ reason, detail }: NativeRecordingEnd): RecorderStopPayload {
  const timestamp = Date.now()
  const track = { kind: 'video', label: detail, readyState: 'ended' }
  return reason === 'source-closed'
    ? { reason: 'track-ended', timestamp, track }
    : { reason: 'runtime-error', timestamp, track, errorMessage: detail }
}
