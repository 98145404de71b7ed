import type { CaptureMicrophone } from '@shared/capture-engine/protocol'
import type { MicrophoneState } from '@shared/types/recording'
import { sendEvent, warn } from '../output'
import type { Mixer } from './mixer'
import { listMicrophones, type ServerPart } from './sound-server'
import { SourceReader } from './source-reader'

/** A window unmutes and then names the device, one right after the other. Only the device that is meant opens. */
const SETTLE_MS = 50
const LEVEL_MS = 100

/** The microphone in a capture. It is closed until it is asked for, and whenever it is muted. */
export class Microphone {
  private reader?: SourceReader
  /** Of the device that is open. */
  private uid?: string
  /** It is the system's choice, as far as we know. */
  private isDefault = false
  private wanted?: string
  private isWanted = false
  private timer?: NodeJS.Timeout
  private readonly level: LevelMeter
  private onBegun = () => {}
  /** Resolves when something is heard for the first time, or nothing can be. */
  readonly hasBegun = new Promise<void>((resolve) => {
    this.onBegun = resolve
  })

  constructor(
    private readonly mixer: Mixer,
    private readonly sessionId: string,
  ) {
    this.level = new LevelMeter(sessionId)
  }

  /** Without a device: the one that was open last, else the system's choice. */
  open(uid = this.wanted): void {
    this.wanted = uid
    this.isWanted = true
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.connect().catch((error) => warn('microphone_failed', error)), SETTLE_MS)
  }

  unmute(): void {
    this.report('unmuted')
    this.open()
  }

  close(state: 'stopped' | 'muted'): void {
    this.isWanted = false
    clearTimeout(this.timer)
    this.disconnect()
    this.report(state)
  }

  /** A device that goes is closed at once: the server would give its recording to another one. */
  async follow(part: ServerPart): Promise<void> {
    if ((part !== 'source' && part !== 'server') || !this.reader) return
    const { uid } = this
    const devices = await listMicrophones()
    if (uid !== this.uid) return
    const device = devices.find((each) => each.uid === uid)
    // The server takes recordings of its default device along to the next one that becomes the default.
    const isMoved = this.isDefault && device?.isDefault === false && this.wanted === uid
    this.isDefault = device?.isDefault === true
    if (device && !isMoved) return
    this.disconnect()
    if (device) return this.connect()
    warn('microphone_gone', `The microphone ${uid} was disconnected`)
    this.report('stopped')
  }

  stop(): void {
    clearTimeout(this.timer)
    this.disconnect()
  }

  private async connect(): Promise<void> {
    const { wanted } = this
    const device = choose(await listMicrophones(), wanted)
    // Another one may have been asked for meanwhile.
    if (!this.isWanted || this.wanted !== wanted || (this.reader && this.uid === device?.uid)) return
    this.disconnect()
    if (wanted && device?.uid !== wanted) warn('microphone_not_found', `There is no microphone ${wanted}`)
    if (!device) return this.report('stopped')
    const { uid } = device
    const reader = new SourceReader(this.mixer, { microphone: uid }, (samples) => {
      this.onBegun()
      this.level.measure(samples)
    })
    this.reader = reader
    this.uid = uid
    this.isDefault = device.isDefault
    this.report('started')
    void reader.ended.then(() => {
      if (this.reader !== reader) return
      this.disconnect()
      this.report('stopped')
    })
  }

  private disconnect(): void {
    const { reader } = this
    this.reader = undefined
    reader?.stop()
  }

  private report(state: MicrophoneState): void {
    if (state === 'stopped') this.onBegun()
    sendEvent(`mic.${state}`, { sessionId: this.sessionId, uid: this.uid })
  }
}

/** The system's choice also takes the place of a device that is not there: better than to record no voice at all. */
function choose(devices: CaptureMicrophone[], uid?: string): CaptureMicrophone | undefined {
  return devices.find((device) => device.uid === uid) ?? devices.find(({ isDefault }) => isDefault)
}

/** Reports how loud the microphone is, ten times a second. */
class LevelMeter {
  private sum = 0
  private peak = 0
  private count = 0
  private sentAt = 0

  constructor(private readonly sessionId: string) {}

  measure(samples: Int16Array): void {
    for (const sample of samples) {
      this.sum += (sample / 32_768) ** 2
      this.peak = Math.max(this.peak, Math.abs(sample) / 32_768)
    }
    this.count += samples.length
    const now = performance.now()
    if (now - this.sentAt < LEVEL_MS || this.count === 0) return
    const { sessionId, peak } = this
    sendEvent('capture.micVolume', { sessionId, rms: Math.sqrt(this.sum / this.count), peak })
    Object.assign(this, { sum: 0, peak: 0, count: 0, sentAt: now })
  }
}
