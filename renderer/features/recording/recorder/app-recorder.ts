/*
 * Records a captured window or screen, mixing the system's sound with an optional microphone into
 * one track. Starting captures the display, connects its sound to the mix, attaches the microphone
 * and hands the resulting stream and format to the base class. While it runs, the microphone can
 * be exchanged inside the mix, and a captured track that ends by itself ends the recording. The
 * static helpers prepare the save information for video and for audio, and a separate function
 * turns a failed start into a text key for the user.
 */
import {
  buildAudioArchiveRecorderInfo,
  clampRecordingFrameRate,
  DEFAULT_MEDIA_RECORDER_TIMESLICE_MS,
  type RecoveryRequest,
  recoveryOf,
  resolveAppRecorderMicrophoneAudioConfig,
} from '@renderer/config/recording'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { generateFileName } from '@renderer/utils/file-name'
import { sendWarning } from '@renderer/utils/notification'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { RecordingMode } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { BaseRecorder } from './base-recorder'
import { RecorderMimeType, resolveVideoMimeType, type VideoCodecProfile } from './media-types'
import { describeTrack, type RecorderEvents, toError } from './recorder-events'
import { Recording } from './recording'

/** A capture always brings a picture. When only its sound is wanted, the picture should cost next to nothing. */
const AUDIO_ONLY_DISPLAY_CAPTURE_FRAME_RATE = { ideal: 1, max: 5 }

/** By default the browser turns the system's own volume down while it "improves" a voice. */
const SYSTEM_SOUND: MediaTrackConstraints = { echoCancellation: false, autoGainControl: false, noiseSuppression: false }

/**
 * A class of its own lets the failure text be chosen by type, without comparing messages.
 */
export class DisplayAudioTrackMissingError extends Error {
  override name = 'DisplayAudioTrackMissingError'
  constructor(message = 'Display audio track missing') {
    super(message)
  }
}

export const isDisplayAudioTrackMissingError = (error: unknown): error is DisplayAudioTrackMissingError =>
  error instanceof DisplayAudioTrackMissingError

/** What only a Wayland desktop brings, and its user can mend. */
const DESKTOP_FAULTS: string[] = [I18nKey.recordingApp.nothingChosen, I18nKey.recordingApp.gstreamerMissing]

/**
 * Only the missing sound track and the listed desktop faults get their own text. A key found in
 * the message but not on that list still ends as the general failure, so other internal keys do
 * not reach the user from here.
 */
export function getRecorderStartFailureI18nKey(error: unknown): string {
  if (isDisplayAudioTrackMissingError(error)) return I18nKey.error.displayAudioTrackMissing
  const key = extractI18nKeyFromMessage(tryGetErrorMessage(error))
  return key && DESKTOP_FAULTS.includes(key) ? key : I18nKey.error.startRecordingFailed
}

export interface AppRecorderOptions {
  /** `Video` when not given. */
  recordingMode?: RecordingMode
  /** None records without a microphone. */
  micDeviceId?: string
  /** In place of the configured one. */
  frameRateOverride?: number
  videoCodecProfile?: VideoCodecProfile
  timesliceMs?: number
}

/** Records the window or screen that was chosen before, with the system's sound and, if wanted, a microphone. */
export class AppRecorder extends BaseRecorder {
  static generateSaveVideoFileInfo(recovery?: RecoveryRequest): SaveInfo {
    // Generated once, so the temporary WebM file and the final MP4 share the same stem.
    const { name } = generateFileName('Record-{date}')
    const { audioSaveLocation, recordingFrameRate } = useConfigStore.getState()
    return {
      saveLocation: audioSaveLocation,
      tempFileName: `${name}.webm`,
      saveFileName: `${name}.mp4`,
      recordingMode: RecordingMode.Video,
      isSave: true,
      frameRate: clampRecordingFrameRate(recordingFrameRate),
      recovery: recoveryOf(recovery, 'app-record'),
    }
  }

  /**
   * Reads the settings at the moment of the call, so a changed folder or preset counts from the
   * next recording on.
   */
  static generateSaveAudioFileInfo(recovery?: RecoveryRequest): SaveInfo {
    const { audioSaveLocation, audioArchivePreset } = useConfigStore.getState()
    return buildAudioArchiveRecorderInfo({
      saveLocation: audioSaveLocation,
      fileStem: generateFileName('Record-{date}').name,
      preset: audioArchivePreset,
      recoveryScene: 'realtime-app',
      recovery,
    })
  }

  async start(events: RecorderEvents = {}, options: AppRecorderOptions = {}): Promise<void> {
    const { micDeviceId, recordingMode = RecordingMode.Video, timesliceMs } = options
    /** Besides the microphone's. */
    let hasSound = false
    await this.begin({
      event: 'recorder.app.start',
      context: { micDeviceId },
      messages: { success: 'App recorder started', fail: 'Failed to start app recorder' },
      events,
      // The echo setting is read here, when the Recording is made. Changing it later does not
      // alter the constraints this one was given.
      create: () =>
        new Recording({
          events,
          microphoneConstraints: resolveAppRecorderMicrophoneAudioConfig(useConfigStore.getState().reduceSpeakerEcho),
        }),
      open: async (recording) => {
        const display = await captureDisplay(recordingMode, options.frameRateOverride)
        // Handed over before the sound check, which may throw: by then the recording already holds
        // the stream that was opened.
        recording.inputs.push(display)
        requireSystemSound(display, recordingMode)
        hasSound = display.getAudioTracks().length > 0
        // The guard is needed because createMediaStreamSource throws for a stream without an audio
        // track.
        if (hasSound) recording.audioContext.createMediaStreamSource(display).connect(recording.mixBus)
        await recording.microphone.use(micDeviceId)
        // Measures the microphone's bus and not the mix, to which the system's sound was connected
        // above.
        recording.measure(recording.microphoneBus)
        this.watchForEnd(recording, display)

        // Taken from the end of the mix, not from the display. The recorded stream so keeps the
        // same audio track when the microphone is switched, which matters because a MediaRecorder
        // fails once the tracks of its stream change.
        const sound = recording.destination.stream.getAudioTracks()
        const isVideo = recordingMode === RecordingMode.Video
        // Without a video track both sizes are undefined, and the type is resolved without them.
        const { width, height } = display.getVideoTracks()[0]?.getSettings() ?? {}
        return {
          stream: new MediaStream(isVideo ? [...display.getVideoTracks(), ...sound] : sound),
          mimeType: isVideo
            ? resolveVideoMimeType({ width, height, profile: options.videoCodecProfile })
            : RecorderMimeType[RecordingMode.Audio],
          timesliceMs: timesliceMs ?? DEFAULT_MEDIA_RECORDER_TIMESLICE_MS,
        }
      },
    })
    // Reached only on platforms where missing system sound does not stop the start. The recording
    // goes on, perhaps with a microphone alone, so the user gets a warning instead of an error.
    if (this.isRecording && !hasSound) sendWarning(I18nKey.error.displayAudioTrackMissing)
  }

  /** Changes the microphone in the mix, or takes it out. Without one the recording goes on all the same. */
  async switchMicrophone(deviceId?: string): Promise<void> {
    const { recording } = this
    // Asking for the device already in use does nothing, and neither does detaching when there is
    // none, since undefined equals undefined. Repeated calls from an effect therefore cost
    // nothing.
    if (!this.isActive || !recording || deviceId === this.micDeviceId) return
    await observeOperation({
      event: 'recorder.app.switch-microphone',
      context: { deviceId },
      handler: async (operation) => {
        try {
          await recording.microphone.use(deviceId)
          operation.end({ status: 'success', message: deviceId ? 'Microphone switched' : 'Microphone detached' })
        } catch (cause) {
          // Anything can be thrown in JavaScript, so the cause is made an Error before its message
          // is read.
          const error = toError(cause)
          operation.end({
            status: 'fail',
            message: 'Failed to switch microphone',
            extra: { deviceId, errMsg: error.message },
          })
          // The failure goes to the listener and is not thrown again, so callers may leave the
          // promise unawaited. Nothing here ends the recording.
          recording.events.onFailed?.(error)
        }
      },
    })
  }

  /** Also after a cancel: the screen tells the cases apart by the stop payload. */
  protected async finish(recording: Recording): Promise<void> {
    OBS_LOGGER.info({
      event: 'recorder.app.stop',
      message: 'App recorder stopped',
      context: { isCancel: recording.isCancelled, reason: this.getLastStopPayload()?.reason, ...recording.size },
    })
    // Awaited, so finishing lasts until the listener's own work is done.
    await recording.events.onRecordEnd?.()
  }

  /**
   * Watches sound and picture alike, also when only the sound is recorded: either one ending stops
   * the recording. Browsers fire this event when the source goes away, as when the user stops
   * sharing, and not when the page itself calls stop() on a track.
   */
  private watchForEnd(recording: Recording, display: MediaStream): void {
    for (const track of display.getTracks()) {
      track.addEventListener('ended', () => {
        // A late event from an earlier recording must not end the one that runs now.
        if (!this.isCurrent(recording)) return
        const stopped = describeTrack(track)
        OBS_LOGGER.warn({
          event: 'recorder.app.track-ended',
          message: 'Recording track ended',
          context: { ...stopped, ...recording.size },
        })
        this.end({ reason: 'track-ended', timestamp: Date.now(), track: stopped })
      })
    }
  }
}

async function captureDisplay(mode: RecordingMode, frameRateOverride?: number): Promise<MediaStream> {
  const { recordingFrameRate } = useConfigStore.getState()
  const isVideo = mode === RecordingMode.Video
  // An override is used as given, while the configured rate is clamped first. For sound alone
  // neither counts, and the low fixed rate applies.
  const ideal = frameRateOverride ?? clampRecordingFrameRate(recordingFrameRate)
  const display = await navigator.mediaDevices.getDisplayMedia({
    video: { frameRate: isVideo ? { ideal } : AUDIO_ONLY_DISPLAY_CAPTURE_FRAME_RATE },
    audio: SYSTEM_SOUND,
  })
  OBS_LOGGER.info({
    event: 'recorder.app.display-stream.ready',
    context: { mode, audioTracks: display.getAudioTracks().length, videoTracks: display.getVideoTracks().length },
  })
  return display
}

/**
 * Only Windows treats missing system sound as an error, in both modes. Elsewhere the capture
 * passes, and start sends its warning once the recording runs.
 */
function requireSystemSound(display: MediaStream, mode: RecordingMode): void {
  if (!runtimePlatformFlags.isWindowsPlatform || display.getAudioTracks().length > 0) return
  OBS_LOGGER.warn({
    event: 'recorder.app.display-stream.audio-missing',
    message: 'Display stream is missing required system audio track',
    context: { mode },
  })
  throw new DisplayAudioTrackMissingError()
}
