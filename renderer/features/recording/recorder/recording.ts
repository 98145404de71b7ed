import { OBS_LOGGER } from '@renderer/services/log'
import { DataWrites } from './data-writes'
import { LevelMeter } from './level-meter'
import { MicrophoneInput, stopTracks } from './microphone-input'
import { type RealtimePcmOptions, RealtimePcmStream } from './pcm-stream'
import type { RecorderEvents } from './recorder-events'
import { RecordingClock } from './recording-clock'

export interface Encoding {
  stream: MediaStream
  mimeType: string
  timesliceMs: number
}

/** What is said while the user presses "Pause" or "Stop" comes out of the sound graph so much later. */
export const ON_ITS_WAY_MS = 250

const LIMITER = { threshold: -6, knee: 0, ratio: 20, attack: 0.001 }
/** By its definition a compressor makes all sound louder, that which it leaves alone too. This takes it back. */
const AFTER_LIMITER = 0.67

/** TypeScript doesn't know the sink yet. */
interface GraphOptions extends AudioContextOptions {
  sinkId: { type: 'none' }
}

/**
 * Nobody hears a recording as it is made. In step with the loudspeakers, or in shorter pieces, a busy computer loses some
 * of it; in longer ones their times jump, and a film has gaps.
 */
const UNHEARD: GraphOptions = { latencyHint: 0.05, sinkId: { type: 'none' } }

interface RecordingOptions {
  events: RecorderEvents
  microphoneConstraints: MediaTrackConstraints
  onMicrophoneEnded?(track: MediaStreamTrack): void
}

/**
 * Everything that belongs to one recording: its devices, its sound graph and its chunks. Each recording has its own,
 * so that what comes late from the last one never reaches the next.
 */
export class Recording {
  readonly events: RecorderEvents
  readonly clock: RecordingClock
  readonly microphone: MicrophoneInput
  readonly audioContext = new AudioContext(UNHEARD)
  readonly destination = this.audioContext.createMediaStreamDestination()
  /** All sound that is recorded passes here. */
  readonly mixBus = new GainNode(this.audioContext)
  /** The microphone alone. */
  readonly microphoneBus = new GainNode(this.audioContext)
  /** Other streams that end with the recording. */
  readonly inputs: MediaStream[] = []
  readonly size = { chunks: 0, bytes: 0 }
  isCancelled = false
  recorder?: MediaRecorder
  private readonly writes: DataWrites
  private readonly chunks: Blob[] = []
  private meter?: LevelMeter
  private pcm?: RealtimePcmStream
  private isPaused = false
  /** Resolves when nothing more is heard after a pause. */
  private pausing?: Promise<void>

  constructor({ events, microphoneConstraints, onMicrophoneEnded }: RecordingOptions) {
    this.events = events
    this.clock = new RecordingClock(events.onUpdateTime)
    this.writes = new DataWrites(events.onFailed)
    this.microphoneBus.connect(this.mixBus).connect(this.destination)
    this.microphone = new MicrophoneInput({
      output: this.microphoneBus,
      constraints: microphoneConstraints,
      onEnded: onMicrophoneEnded,
    })
  }

  /** The browser may start a sound graph suspended, and it would record silence. */
  async wake(): Promise<void> {
    if (this.audioContext.state !== 'running') await this.audioContext.resume()
  }

  /** Amplifies the microphone. What would be too loud then is held back: sound that was cut off can't be repaired. */
  amplifyMicrophone(gain: number): void {
    const { audioContext: context, microphoneBus, mixBus } = this
    microphoneBus.gain.value = gain
    microphoneBus.disconnect()
    microphoneBus
      .connect(new DynamicsCompressorNode(context, LIMITER))
      .connect(new GainNode(context, { gain: AFTER_LIMITER }))
      .connect(mixBus)
  }

  encode({ stream, mimeType, timesliceMs }: Encoding, handlers: { onStop(): void; onError(cause: unknown): void }) {
    const recorder = new MediaRecorder(stream, { mimeType })
    recorder.ondataavailable = ({ data }) => this.keep(data)
    recorder.onstop = handlers.onStop
    recorder.onerror = (event) => handlers.onError('error' in event ? event.error : undefined)
    this.recorder = recorder
    recorder.start(timesliceMs)
  }

  /** Shows the level of the given bus, when anybody wants to know it. */
  measure(bus: AudioNode): void {
    const { onMicVolume } = this.events
    if (!onMicVolume) return
    this.meter = new LevelMeter(bus, { onLevel: onMicVolume, onSilence: () => this.warnOfSilence() })
    this.meter.run()
  }

  async stream(options: RealtimePcmOptions): Promise<void> {
    this.pcm?.tap.stop()
    const pcm = new RealtimePcmStream(this.audioContext, this.mixBus, options)
    await pcm.tap.start()
    this.pcm = pcm
  }

  /** Tells nobody any more how long and how loud it is. */
  halt(): void {
    this.clock.halt()
    this.meter?.halt()
  }

  pause(): void {
    this.meter?.halt()
    this.isPaused = true
    this.pausing = new Promise((resolve) => setTimeout(resolve, ON_ITS_WAY_MS)).then(() => {
      if (!this.isPaused || this.recorder?.state === 'inactive') return
      this.clock.halt()
      this.recorder?.pause()
      this.pcm?.tap.pause()
    })
  }

  resume(): void {
    this.isPaused = false
    this.clock.run()
    this.recorder?.resume()
    this.pcm?.tap.resume()
    this.meter?.run()
  }

  /** Closes every device. What the encoder still holds follows in its last chunk. */
  release(): void {
    this.halt()
    this.pcm?.tap.stop()
    this.microphone.close()
    for (const stream of [this.destination.stream, ...this.inputs]) stopTracks(stream)
    if (this.audioContext.state !== 'closed') void this.audioContext.close()
  }

  /** Resolves when the screen has dealt with every chunk, and the live engine with every sample. */
  async delivered(): Promise<void> {
    await this.writes.idle()
    await this.pcm?.idle()
  }

  async pcmIdle(): Promise<void> {
    await this.pausing
    await this.pcm?.idle()
  }

  /** Nothing when the chunks were not kept. */
  blob(type: string): Blob | undefined {
    return this.chunks.length > 0 ? new Blob(this.chunks, { type }) : undefined
  }

  private keep(chunk: Blob): void {
    if (chunk.size === 0) return
    this.size.chunks += 1
    this.size.bytes += chunk.size
    if (this.events.bufferData !== false) this.chunks.push(chunk)
    this.writes.track(this.events.onData?.(chunk))
  }

  private warnOfSilence(): void {
    const { track, deviceId } = this.microphone
    if (!track) return
    const state = `muted=${track.muted}, enabled=${track.enabled}, readyState=${track.readyState}`
    OBS_LOGGER.warn({
      event: 'recorder.microphone.silent',
      message: `Microphone silent >=3s (${state})`,
      context: { volume: 0, micDeviceId: deviceId, trackLabel: track.label },
    })
  }
}
