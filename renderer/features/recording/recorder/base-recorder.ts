/*
 * Takes a recording through its life: `begin` opens the devices and starts the encoder, `pause`
 * and `resume` hold it, and `end` closes it, whether by request, by failure or by a lost device.
 * `recordingStatus` leaves `Stopped` only once the encoder runs; until then the `opening` token
 * lets a stop reach the start. The status changes before the encoder has finished, so the next
 * recording can begin while the last chunks of the one before are still being delivered. Callbacks
 * therefore hold on to their own recording and ask `isCurrent` before they touch the shared state.
 */
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { RecordingStatus } from '@shared/types/enums'
import type { RealtimePcmOptions } from './pcm-stream'
import { type RecorderEvents, type RecorderStopPayload, toError } from './recorder-events'
import { type Encoding, ON_ITS_WAY_MS, type Recording } from './recording'

/**
 * Renamed, because `Recording` is already the imported type.
 */
const { Recording: Running, Paused, Stopped } = RecordingStatus

/** Automatic gain is off, because a recording would begin almost silent while the gain rises. */
export const DEFAULT_SPEECH_MICROPHONE_AUDIO_CONFIG: MediaTrackConstraints = {
  sampleRate: 16_000,
  channelCount: 1,
  echoCancellation: true,
  autoGainControl: false,
  noiseSuppression: true,
}

interface StartOptions {
  /** Of the log. */
  event: string
  context: Record<string, unknown>
  messages: { success: string; fail: string }
  events: RecorderEvents
  /**
   * Called within the `try` of `begin`, so an error here is a failed start like any other.
   */
  create(): Recording
  /** Opens the devices, and says what to encode. */
  open(recording: Recording): Promise<Encoding>
}

/**
 * One for each screen that records, used for one recording after the other. No operation throws: a start that failed
 * leaves `isRecording` false, and its error behind.
 */
export abstract class BaseRecorder {
  recordingStatus: RecordingStatus = Stopped
  /** The newest recording, which may be over. */
  protected recording?: Recording
  /**
   * Set while a start is under way. `begin` holds the same object, and reads the flag once the
   * devices are open.
   */
  private opening?: { isAbandoned: boolean }
  private lastStopPayload?: RecorderStopPayload
  private lastStartError?: Error

  get isRecording(): boolean {
    return this.recordingStatus === Running
  }

  get micDeviceId(): string | undefined {
    // `recording` outlives its end, so without the check this would name a device that is no
    // longer in use.
    return this.isActive ? this.recording?.microphone.deviceId : undefined
  }

  /** What is being recorded, for a preview. */
  get mediaStream(): MediaStream | null {
    return (this.isActive && this.recording?.recorder?.stream) || null
  }

  getLastStopPayload = () => this.lastStopPayload
  getLastStartError = () => this.lastStartError

  clearLastStopPayload(): void {
    this.lastStopPayload = undefined
  }

  clearLastStartError(): void {
    this.lastStartError = undefined
  }

  pause(): void {
    if (!this.isRecording) return
    OBS_LOGGER.info({ event: 'recorder.pause', message: 'Recorder paused' })
    this.recording?.pause()
    this.recordingStatus = Paused
  }

  resume(): void {
    if (this.recordingStatus !== Paused) return
    OBS_LOGGER.info({ event: 'recorder.resume', message: 'Recorder resumed' })
    this.recording?.resume()
    this.recordingStatus = Running
  }

  /** The last chunks and `onRecordEnd` follow. */
  stop(): void {
    // During a start the status is still `Stopped`, so the mark is all that a stop can leave;
    // `begin` then releases the devices.
    this.abandonStart()
    if (!this.isActive) return
    OBS_LOGGER.info({ event: 'recorder.stop', message: 'Recorder stopped' })
    this.end({ reason: 'manual', timestamp: Date.now() })
  }

  cancel(): void {
    this.abandonStart()
    if (!this.isActive || !this.recording) return
    OBS_LOGGER.info({ event: 'recorder.cancel', message: 'Recorder cancelled' })
    // Set before the end, because `finish` reads it after the last chunk.
    this.recording.isCancelled = true
    this.end({ reason: 'cancel', timestamp: Date.now() })
  }

  /** Sends what is recorded to a live engine as well, until the recording ends. */
  async startRealtimePcmStream(options: RealtimePcmOptions): Promise<void> {
    if (!this.isActive || !this.recording) throw new Error('Recorder audio graph is not initialized')
    await this.recording.stream(options)
  }

  async waitForRealtimePcmIdle(): Promise<void> {
    await this.recording?.pcmIdle()
  }

  protected get isActive(): boolean {
    return this.recordingStatus !== Stopped
  }

  protected isCurrent(recording: Recording): boolean {
    return this.isActive && this.recording === recording
  }

  /** What the screen is told after the last chunk. */
  protected abstract finish(recording: Recording): Promise<void>

  protected async begin({ event, context, messages, events, create, open }: StartOptions): Promise<void> {
    // A start during another one resolves without effect, even when that one has been abandoned.
    if (this.isActive || this.opening) return
    const opening = { isAbandoned: false }
    this.opening = opening
    this.clearLastStopPayload()
    this.clearLastStartError()
    await observeOperation({
      event,
      context,
      handler: async (operation) => {
        let recording: Recording | undefined
        try {
          recording = create()
          await recording.wake()
          const encoding = await open(recording)
          // Only now are the devices there to be closed; nothing has been encoded, and `finish` is
          // not called.
          if (opening.isAbandoned) {
            recording.release()
            return operation.end({ status: 'cancel', message: 'Recorder stopped while it was starting' })
          }
          this.run(recording, encoding)
          operation.end({ status: 'success', message: messages.success })
        } catch (cause) {
          recording?.release()
          const error = toError(cause)
          this.lastStartError = error
          operation.end({ status: 'fail', message: messages.fail, extra: { ...context, errMsg: error.message } })
          events.onFailed?.(error)
        }
      },
    })
    this.opening = undefined
  }

  /** Ends the running recording. Only the first reason counts. */
  protected end(payload: RecorderStopPayload): void {
    const { recording } = this
    if (!this.isActive || !recording) return
    this.lastStopPayload = payload
    // Has to come before the encoder stops: its stop event would otherwise find the recording
    // current and count as a failure.
    this.recordingStatus = Stopped
    recording.halt()
    const close = () => {
      // Its stop event comes after the last chunk. An encoder that has already stopped by itself sends one as well.
      if (recording.recorder?.state !== 'inactive') recording.recorder?.stop()
      recording.release()
    }
    // After a manual stop the encoder runs on for `ON_ITS_WAY_MS`, so that sound already heard
    // still gets in. A cancel, an error or a lost track closes at once.
    if (payload.reason === 'manual') setTimeout(close, ON_ITS_WAY_MS)
    else close()
  }

  private abandonStart(): void {
    if (this.opening) this.opening.isAbandoned = true
  }

  private run(recording: Recording, encoding: Encoding): void {
    recording.encode(encoding, {
      onError: (cause) => this.failWhileRunning(recording, cause),
      onStop: () => {
        // Still current means that nobody has called `end`: the encoder stopped by itself.
        if (this.isCurrent(recording)) this.failWhileRunning(recording, undefined)
        void recording.delivered().then(() => this.finish(recording))
      },
    })
    // Only after `encode` has returned: if it throws, the status is still `Stopped` and `begin`
    // releases the recording.
    this.recording = recording
    this.recordingStatus = Running
    recording.clock.run()
  }

  private failWhileRunning(recording: Recording, cause: unknown): void {
    if (!this.isCurrent(recording)) return
    const error = cause ? toError(cause) : new Error('MediaRecorder error')
    const [track] = recording.recorder?.stream.getTracks() ?? []
    const { kind = 'audio', label = 'MediaRecorder', readyState = 'ended' } = track ?? {}
    OBS_LOGGER.error({
      event: 'recorder.media-recorder.error',
      message: 'MediaRecorder failed while recording',
      context: { trackKind: kind, trackReadyState: readyState },
      extra: { error: error.message, trackLabel: label },
    })
    const payload = { reason: 'runtime-error', timestamp: Date.now(), errorMessage: error.message } as const
    this.end({ ...payload, track: { kind, label, readyState } })
    // Told last, so that a screen finds the recorder stopped and the payload in place.
    recording.events.onFailed?.(error)
  }
}
