const VOLUME_SAMPLE_INTERVAL_MS = 33
const SILENCE_WARNING_MS = 3000
const FFT_SIZE = 512
/** This loud and louder reads as 100. */
const FULL_RMS = 0.18

/** From samples between -1 and 1 to a level from 0 to 100. */
export function calculateSampleLevel(samples: Float32Array): number {
  const rms = Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
  return Math.round(Math.min(rms / FULL_RMS, 1) ** 0.6 * 100)
}

/** The same from the bytes of a waveform, in which 128 is silence. */
export const calculateVolumeLevel = (waveform: Uint8Array): number =>
  calculateSampleLevel(Float32Array.from(waveform, (byte) => (byte - 128) / 128))

interface MeterOptions {
  onLevel(level: number): void
  /** Called once for each stretch of three silent seconds. */
  onSilence(): void
}

/** Follows the level of one node of the audio graph, as long as the window is drawn. */
export class LevelMeter {
  private readonly analyser: AnalyserNode
  private readonly waveform = new Uint8Array(FFT_SIZE)
  private frame?: number
  private lastSampleAt = 0
  private lastLevel = -1
  private silentSince = 0
  private hasWarned = false

  constructor(
    source: AudioNode,
    private readonly options: MeterOptions,
  ) {
    this.analyser = new AnalyserNode(source.context, { fftSize: FFT_SIZE, smoothingTimeConstant: 0.65 })
    source.connect(this.analyser)
  }

  run(): void {
    if (this.frame !== undefined) return
    this.silentSince = Date.now()
    this.hasWarned = false
    this.frame = requestAnimationFrame(this.step)
  }

  halt(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame)
    this.frame = undefined
  }

  private readonly step = () => {
    this.frame = requestAnimationFrame(this.step)
    const now = Date.now()
    if (now - this.lastSampleAt < VOLUME_SAMPLE_INTERVAL_MS) return
    this.lastSampleAt = now
    this.analyser.getByteTimeDomainData(this.waveform)
    const level = calculateVolumeLevel(this.waveform)
    if (level !== this.lastLevel) this.options.onLevel(level)
    this.lastLevel = level
    this.watchForSilence(level, now)
  }

  private watchForSilence(level: number, now: number): void {
    if (level > 0) {
      this.silentSince = now
      this.hasWarned = false
    } else if (!this.hasWarned && now - this.silentSince >= SILENCE_WARNING_MS) {
      this.hasWarned = true
      this.options.onSilence()
    }
  }
}
