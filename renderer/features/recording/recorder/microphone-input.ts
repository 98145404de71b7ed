import { openMicrophone } from '@renderer/services/open-microphone'

interface InputOptions {
  /** Where its sound goes. */
  output: AudioNode
  constraints: MediaTrackConstraints
  /** Not called for a device that was closed here. */
  onEnded?(track: MediaStreamTrack): void
}

/** The one microphone that a recording listens to. */
export class MicrophoneInput {
  deviceId?: string
  stream?: MediaStream
  private source?: MediaStreamAudioSourceNode
  private turn: Promise<void> = Promise.resolve()
  private isClosed = false

  constructor(private readonly options: InputOptions) {}

  get track(): MediaStreamTrack | undefined {
    return this.stream?.getAudioTracks()[0]
  }

  /** Changes to another device, or to none: one change at a time, and only the last one asked for has to be made. */
  use(deviceId: string | undefined): Promise<void> {
    if (deviceId === this.deviceId) return this.turn
    this.deviceId = deviceId
    const isWanted = () => !this.isClosed && this.deviceId === deviceId
    const change = async () => {
      if (!isWanted()) return
      this.disconnect()
      if (!deviceId) return
      try {
        const stream = await openMicrophone(deviceId, this.options.constraints, () => this.reopen())
        if (isWanted()) this.connect(stream)
        else stopTracks(stream)
      } catch (error) {
        if (!isWanted()) return
        this.deviceId = undefined
        throw error
      }
    }
    this.turn = this.turn.catch(() => {}).then(change)
    return this.turn
  }

  /** For good: a device that opens later is closed at once. */
  close(): void {
    this.isClosed = true
    this.disconnect()
  }

  private connect(stream: MediaStream): void {
    const { output, onEnded } = this.options
    this.stream = stream
    this.source = new MediaStreamAudioSourceNode(output.context as AudioContext, { mediaStream: stream })
    this.source.connect(output)
    for (const track of stream.getTracks()) {
      track.addEventListener('ended', () => {
        if (this.stream === stream) onEnded?.(track)
      })
    }
  }

  private reopen(): void {
    const { deviceId, track } = this
    this.deviceId = undefined
    this.use(deviceId).catch(() => track && this.options.onEnded?.(track))
  }

  private disconnect(): void {
    this.source?.disconnect()
    if (this.stream) stopTracks(this.stream)
    this.source = undefined
    this.stream = undefined
  }
}

export function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}
