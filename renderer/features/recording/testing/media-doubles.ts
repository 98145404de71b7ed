import { useDeviceStore } from '@renderer/store/devices.store'
import { vi } from 'vitest'

/** The parts of a browser's sound graph and encoder that a simulated window lacks. Each test begins with fresh ones. */
export class TrackDouble extends EventTarget {
  readyState: 'live' | 'ended' = 'live'
  readonly enabled = true
  readonly muted = false

  constructor(
    readonly kind: 'audio' | 'video',
    readonly label: string,
  ) {
    super()
  }

  stop(): void {
    this.readyState = 'ended'
  }

  /** As when a device is unplugged. */
  end(): void {
    this.stop()
    this.dispatchEvent(new Event('ended'))
  }

  getSettings = () => ({})
}

export class StreamDouble {
  constructor(readonly tracks: readonly TrackDouble[] = []) {}
  getTracks = () => this.tracks
  getAudioTracks = () => this.tracks.filter(({ kind }) => kind === 'audio')
  getVideoTracks = () => this.tracks.filter(({ kind }) => kind === 'video')
}

class NodeDouble {
  readonly gain = { value: 1 }
  readonly stream = new StreamDouble([new TrackDouble('audio', 'mix')])
  readonly port = { postMessage: vi.fn(), onmessage: undefined as ((event: { data: unknown }) => void) | undefined }
  constructor(readonly context: unknown) {}
  connect = (next: unknown) => next
  disconnect = () => {}
  getByteTimeDomainData = () => {}
}

class AudioContextDouble {
  state = 'running'
  readonly sampleRate = 48_000
  readonly destination = {}
  readonly audioWorklet = { addModule: async () => {} }
  createMediaStreamDestination = () => new NodeDouble(this)
  createMediaStreamSource = () => new NodeDouble(this)
  close = async () => {
    this.state = 'closed'
  }
}

/** Hands over a last chunk, and then its stop event, only when the test says so. */
export class EncoderDouble {
  static isTypeSupported = () => true
  state: 'inactive' | 'recording' | 'paused' = 'inactive'
  ondataavailable?: (event: { data: Blob }) => void
  onstop?: () => void
  onerror?: (event: { error: Error }) => void

  constructor(readonly stream: StreamDouble) {
    media.encoders.push(this)
  }

  start(): void {
    this.state = 'recording'
  }
  pause(): void {
    this.state = 'paused'
  }
  resume(): void {
    this.state = 'recording'
  }
  stop(): void {
    this.state = 'inactive'
  }

  deliver(text: string): void {
    this.ondataavailable?.({ data: new Blob([text]) })
  }
  finish(): void {
    this.onstop?.()
  }
}

/** Hears a track without the sound graph. */
class ProcessorDouble {
  private source!: ReadableStreamDefaultController<unknown>
  readonly readable = new ReadableStream({
    start: (source) => {
      this.source = source
    },
  })

  constructor() {
    media.processors.push(this)
  }

  /** A tenth of a second that was made at that time. */
  hear(level: number, madeAt: number): void {
    const copyTo = (samples: Float32Array) => void samples.fill(level)
    const size = { numberOfFrames: 4800, numberOfChannels: 1, sampleRate: 48_000 }
    this.source.enqueue({ ...size, timestamp: madeAt * 1000, copyTo, close: () => {} })
  }
}

export const media = {
  processors: [] as ProcessorDouble[],
  encoders: [] as EncoderDouble[],
  taps: [] as NodeDouble[],
  /** The microphones opened so far, in their order. */
  opened: [] as TrackDouble[],
  /** What `getDisplayMedia` gives. */
  display: new StreamDouble(),
  /** Replace it to make a microphone slow, or to refuse it. */
  open: async (_deviceId: string): Promise<void> => {},
}

export function installMedia(devices: string[]): void {
  const display = new StreamDouble([new TrackDouble('video', 'window'), new TrackDouble('audio', 'its sound')])
  Object.assign(media, { processors: [], encoders: [], taps: [], opened: [], display, open: async () => {} })
  const node = class extends NodeDouble {}
  vi.stubGlobal('AudioContext', AudioContextDouble)
  for (const name of ['GainNode', 'DynamicsCompressorNode', 'AnalyserNode', 'MediaStreamAudioSourceNode'])
    vi.stubGlobal(name, node)
  vi.stubGlobal(
    'AudioWorkletNode',
    class extends NodeDouble {
      constructor(context: unknown) {
        super(context)
        media.taps.push(this)
      }
    },
  )
  vi.stubGlobal('MediaStream', StreamDouble)
  vi.stubGlobal('MediaRecorder', EncoderDouble)
  vi.stubGlobal('MediaStreamTrackProcessor', ProcessorDouble)
  const mediaDevices = {
    enumerateDevices: async () => devices.map((deviceId) => ({ kind: 'audioinput', deviceId, label: deviceId })),
    getDisplayMedia: async () => media.display,
    async getUserMedia({ audio }: { audio: { deviceId?: { exact: string } } }) {
      const deviceId = audio.deviceId?.exact ?? 'default'
      await media.open(deviceId)
      const track = new TrackDouble('audio', deviceId)
      media.opened.push(track)
      return new StreamDouble([track])
    },
  }
  vi.stubGlobal('navigator', { mediaDevices, userAgent: 'test' })
}

/** The desk's microphone is the chosen one, and the system prefers this one. */
export function preferMicrophone(name: 'desk' | 'headset'): void {
  const inputDevices = ['desk', 'headset'].map((value) => ({
    ...{ value, label: value, isVirtual: false, default: value === name },
  }))
  useDeviceStore.setState({ inputDevice: 'desk', inputDevices })
}
