/*
 * Records one microphone through the audio graph of a `Recording`: `start` hands `begin` the steps
 * that open the device, amplify it and name the stream to encode. The encoder listens to the
 * graph's destination and not to the device, which is why `switchDevice` can replace the
 * microphone while the same encoder runs on. A track that ends stops the recording at once, or at
 * the resume if it was paused. After the last chunk, `finish` hands the sound to `onRecordEnd`.
 */
import {
  buildAudioArchiveRecorderInfo,
  DEFAULT_MEDIA_RECORDER_TIMESLICE_MS,
  type RecoveryRequest,
} from '@renderer/config/recording'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { generateFileName } from '@renderer/utils/file-name'
import { RecordingMode, RecordingStatus } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { BaseRecorder, DEFAULT_SPEECH_MICROPHONE_AUDIO_CONFIG } from './base-recorder'
import { RecorderMimeType } from './media-types'
import { describeTrack, type RecorderEvents, toError } from './recorder-events'
import { Recording } from './recording'

/** Speech is recorded at twice the level that microphones deliver. */
const MICROPHONE_GAIN = 2

interface SaveOptions {
  isSave?: boolean
  recovery?: RecoveryRequest
}

/** Records one microphone, which may be changed for another meanwhile. */
export class MicrophoneRecorder extends BaseRecorder {
  /** Where the next recording goes, named after the present moment. */
  static generateMicrophoneFileInfo(options: boolean | SaveOptions = {}): SaveInfo {
    // `true` is short for `{ isSave: true }`.
    const { isSave, recovery } = typeof options === 'boolean' ? { isSave: options } : options
    const { audioSaveLocation, audioArchivePreset } = useConfigStore.getState()
    return buildAudioArchiveRecorderInfo({
      saveLocation: audioSaveLocation,
      fileStem: generateFileName('Record-{date}').name,
      preset: audioArchivePreset,
      recoveryScene: 'microphone-record',
      isSave,
      recovery,
    })
  }

  /**
   * A failure shows in `getLastStartError` and `onFailed`; the promise resolves all the same.
   */
  start(deviceId: string, events: RecorderEvents = {}, { timesliceMs }: { timesliceMs?: number } = {}): Promise<void> {
    return this.begin({
      event: 'recorder.microphone.start',
      context: { deviceId },
      messages: { success: 'Microphone recorder started', fail: 'Failed to start microphone recorder' },
      events,
      create: () =>
        new Recording({
          events,
          microphoneConstraints: DEFAULT_SPEECH_MICROPHONE_AUDIO_CONFIG,
          onMicrophoneEnded: (track) => {
            // During a pause the loss is passed over here; `resume` looks at the track again.
            if (this.isRecording) this.endWithTrack(track)
          },
        }),
      open: async (recording) => {
        // First, because a device that cannot be opened then fails the start before anything is
        // encoded.
        await recording.microphone.use(deviceId)
        recording.amplifyMicrophone(MICROPHONE_GAIN)
        recording.measure(recording.mixBus)
        return {
          stream: recording.destination.stream,
          mimeType: RecorderMimeType[RecordingMode.Audio],
          timesliceMs: timesliceMs ?? DEFAULT_MEDIA_RECORDER_TIMESLICE_MS,
        }
      },
    })
  }

  /** The recording goes on without a break. When the device cannot be opened it ends, and keeps what it has. */
  async switchDevice(deviceId: string): Promise<void> {
    const { recording } = this
    // `use` takes over the new id at once, so asking again for a device that is still being opened
    // returns here.
    if (!this.isActive || !recording || deviceId === this.micDeviceId) return
    await observeOperation({
      event: 'recorder.microphone.switch-device',
      context: { deviceId },
      handler: async (operation) => {
        try {
          await recording.microphone.use(deviceId)
          operation.end({ status: 'success', message: 'Microphone device switched' })
        } catch (cause) {
          const error = toError(cause)
          const message = 'Failed to switch microphone device'
          operation.end({ status: 'fail', message, extra: { deviceId, errMsg: error.message } })
          recording.events.onFailed?.(error)
          // By now the recording may have been stopped and another started, which this failure
          // must not end.
          if (this.isCurrent(recording)) this.stop()
        }
      },
    })
  }

  override resume(): void {
    const track = this.recording?.microphone.track
    // It went during the pause. Going on would record silence.
    if (this.recordingStatus === RecordingStatus.Paused && track?.readyState === 'ended') this.endWithTrack(track)
    else super.resume()
  }

  protected async finish(recording: Recording): Promise<void> {
    // Cancelled recordings reach this too, and end without a word to the screen.
    if (recording.isCancelled) return
    OBS_LOGGER.debug({ event: 'recorder.microphone.stop', message: 'Microphone recorder stopped' })
    await recording.events.onRecordEnd?.(recording.blob(RecorderMimeType[RecordingMode.Audio]))
  }

  private endWithTrack(track: MediaStreamTrack): void {
    const stopped = describeTrack(track)
    OBS_LOGGER.warn({
      event: 'recorder.microphone.track-ended',
      message: 'Microphone track ended',
      context: { ...stopped },
    })
    // Does nothing when the recording is already over; otherwise it closes without the delay of a
    // manual stop.
    this.end({ reason: 'track-ended', timestamp: Date.now(), track: stopped })
  }
}
