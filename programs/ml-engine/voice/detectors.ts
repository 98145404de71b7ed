/*
 * Finds where speech starts and ends in a run of samples, by loudness or with the Silero model.
 * `VoiceDetector` cuts the incoming audio into frames of one length and passes each to
 * `hearFrame`, which answers the stretches that have just ended. `finish` collects what is still
 * open through `close` and sets the count back to zero. Calls must follow the order of the audio,
 * since each detector carries its state from one to the next.
 */
import { joinSamples, rmsOf, SAMPLE_RATE, type Span, samplesIn } from '../../common/samples'
import { readOnnxFile } from '../native/onnx-file'
import type { Sherpa } from '../native/sherpa'

/** Finds speech in audio that arrives in pieces of any size. Positions count from the last `finish`. */
export abstract class VoiceDetector {
  /**
   * Holds what was left over from the last push, which is less than one frame.
   */
  private unframed: Float32Array = new Float32Array()
  /**
   * While `hearFrame` runs, this is the position of the frame's first sample; it moves on only
   * afterwards.
   */
  protected position = 0

  constructor(
    private readonly frameLength: number,
    /** How many samples of speech may pass before `isSpeaking` turns true. */
    readonly lag: number,
  ) {}

  abstract get isSpeaking(): boolean
  protected abstract hearFrame(frame: Float32Array): Span[]
  protected abstract close(): Span[]

  /** Answers the stretches of speech that ended within these samples. */
  push(samples: Float32Array): Span[] {
    const ended: Span[] = []
    // With frames of 512, 300 samples left over and 1,000 new ones make 1,300: two frames are
    // heard and 276 samples wait.
    let rest = joinSamples(this.unframed, samples)
    for (; rest.length >= this.frameLength; rest = rest.subarray(this.frameLength)) {
      ended.push(...this.hearFrame(rest.subarray(0, this.frameLength)))
      this.position += this.frameLength
    }
    this.unframed = rest
    return ended
  }

  /** Answers the speech that was still going on, and starts afresh. */
  finish(): Span[] {
    // Samples that do not fill a frame are dropped without being heard.
    const open = this.close()
    this.unframed = new Float32Array()
    this.position = 0
    return open
  }
}

export interface EnergyOptions {
  frameMs: number
  minSilenceMs: number
  isLoud(rms: number): boolean
}

export class EnergyDetector extends VoiceDetector {
  /**
   * Runs from the first loud frame to the end of the last loud one, so the silence after it is not
   * included.
   */
  private speech: Span | undefined

  constructor(private readonly options: EnergyOptions) {
    // A frame of no samples would keep the loop in `push` from ever ending.
    const frameLength = Math.max(1, samplesIn(options.frameMs))
    super(frameLength, frameLength)
  }

  get isSpeaking(): boolean {
    return this.speech !== undefined
  }

  /**
   * A loud frame opens or extends the speech, and a quiet one only measures the gap. With frames
   * of 100 samples and a silence of 300, speech from 0 to 200 is closed by the quiet frame that
   * ends at 500.
   */
  protected hearFrame(frame: Float32Array): Span[] {
    const end = this.position + frame.length
    if (this.options.isLoud(rmsOf(frame))) this.speech = { start: this.speech?.start ?? this.position, end }
    else if (this.speech && end - this.speech.end >= samplesIn(this.options.minSilenceMs)) return this.close()
    return []
  }

  protected close(): Span[] {
    const open = this.speech ? [this.speech] : []
    this.speech = undefined
    return open
  }
}

export interface SileroOptions {
  model: string
  threshold?: number
  /** Durations are in seconds. */
  minSilence?: number
  minSpeech?: number
  maxSpeech?: number
}

const SILERO_WINDOW = 512
/** The library counts samples in 32 bits, which last for 37 hours. */
const RESTART_AFTER = 2 ** 30

export class SileroDetector extends VoiceDetector {
  private readonly vad
  /**
   * The position at which the library last began to count from zero; its own positions are
   * relative to this.
   */
  private origin = 0

  constructor(
    private readonly sherpa: Sherpa,
    { model, threshold = 0.5, minSilence = 0.5, minSpeech = 0.25, maxSpeech = 20 }: SileroOptions,
  ) {
    // At 16,000 samples a second the default of 0.25 seconds gives 4,000 + 1,536 = 5,536 samples
    // of lag.
    super(SILERO_WINDOW, samplesIn(minSpeech * 1000) + 3 * SILERO_WINDOW)
    readOnnxFile(model)
    // The library takes a zero for "use the default".
    const sileroVad = {
      model,
      threshold: Math.min(0.99, Math.max(0.011, threshold)),
      minSilenceDuration: Math.max(0.001, minSilence),
      minSpeechDuration: Math.max(0.001, minSpeech),
      maxSpeechDuration: maxSpeech,
      windowSize: SILERO_WINDOW,
    }
    // After the limits above, a threshold of 0 arrives as 0.011 and a silence of 0 as 0.001.
    this.vad = sherpa.createVoiceActivityDetector({ sileroVad, sampleRate: SAMPLE_RATE, numThreads: 1 }, 60)
  }

  get isSpeaking(): boolean {
    return this.sherpa.voiceActivityDetectorIsDetected(this.vad)
  }

  protected hearFrame(frame: Float32Array): Span[] {
    // Waits for a pause, since a reset would lose the speech that is going on. The limit is half
    // of what a signed 32-bit count holds, which leaves room for that. It comes before the frame
    // is handed over, so the new count starts with this frame.
    if (this.position - this.origin > RESTART_AFTER && !this.isSpeaking) this.restartAt(this.position)
    this.sherpa.voiceActivityDetectorAcceptWaveform(this.vad, frame)
    return this.takeEnded()
  }

  protected close(): Span[] {
    // The flush turns open speech into an ended stretch, which can then be taken. The restart has
    // to come last, because taking still needs the old origin.
    this.sherpa.voiceActivityDetectorFlush(this.vad)
    const open = this.takeEnded()
    this.restartAt(0)
    return open
  }

  private restartAt(origin: number): void {
    this.sherpa.voiceActivityDetectorReset(this.vad)
    this.origin = origin
  }

  /**
   * With an origin of 1,000, a stretch that starts at 200 and has 512 samples becomes 1,200 to
   * 1,712.
   */
  private takeEnded(): Span[] {
    const ended: Span[] = []
    while (!this.sherpa.voiceActivityDetectorIsEmpty(this.vad)) {
      const { start, samples } = this.sherpa.voiceActivityDetectorFront(this.vad, false)
      ended.push({ start: this.origin + start, end: this.origin + start + samples.length })
      this.sherpa.voiceActivityDetectorPop(this.vad)
    }
    return ended
  }
}
