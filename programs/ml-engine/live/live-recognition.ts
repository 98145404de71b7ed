import { joinTexts } from '@shared/utils/join-texts'
import { joinSamples, millisecondsOf, quietestPoint, rmsOf, SAMPLE_RATE, samplesIn } from '../../common/samples'
import type { Message } from '../output'
import type { Recognize } from '../recognizer'
import type { VoiceDetector } from '../voice/detectors'
import type { LiveOptions } from './options'

/** Audio is judged in slices of this length, so that the size of the packets changes nothing. */
const SLICE = samplesIn(100)
/** Models make up words for a window in which there is nothing at all. */
const INAUDIBLE_RMS = 0.0001

/** A text, and where on the session's clock it was said. */
interface Held {
  text: string
  start: number
  end: number
}

/**
 * Live text from a model that only decodes whole pieces. The open window is decoded again every step, as a preview,
 * and one last time, as a commit, when the speaker pauses or the window is full. No audio is committed twice.
 */
export class LiveRecognition {
  private window: Float32Array = new Float32Array()
  /** Where the window starts for the detector, and how far the session's clock is ahead of the detector's. */
  private windowStart = 0
  private clockOffset = 0
  private isOpen = false
  private sincePreview = 0
  private lastPreview = ''
  private held: Held | undefined
  private committed = ''

  constructor(
    private readonly options: LiveOptions,
    private readonly detector: VoiceDetector,
    private readonly recognize: Recognize,
    private readonly send: (message: Message) => void,
  ) {}

  /** While `isBehind`, previews are left out: they cost most of the time, and commits matter more. */
  async hear(samples: Float32Array, isBehind: boolean): Promise<void> {
    for (let start = 0; start < samples.length; start += SLICE) {
      await this.hearSlice(samples.subarray(start, start + SLICE), isBehind)
    }
  }

  /** Audio that was dropped unheard still took its time. */
  skip(samples: number): void {
    this.clockOffset += samples
  }

  /** Commits what is held, and answers all that was committed since the last flush or reset. */
  async flush(): Promise<string> {
    if (this.isOpen) await this.commit(this.window.length, 'flush')
    this.sendHeld()
    const text = this.committed
    this.restartAt(this.clockOffset + this.windowStart + this.window.length)
    return text
  }

  reset(): void {
    this.restartAt(0)
  }

  private async hearSlice(slice: Float32Array, isBehind: boolean): Promise<void> {
    const { waitsForSpeech, keep, longest, step, minDecode } = this.options
    this.window = joinSamples(this.window, slice)
    const ended = this.detector.push(slice).at(-1)
    this.isOpen ||= !waitsForSpeech || this.detector.isSpeaking || ended !== undefined
    if (!this.isOpen) {
      this.take(Math.max(0, this.window.length - keep - this.detector.lag))
      return
    }

    this.sincePreview += slice.length
    if (ended) {
      const middleOfPause = (Math.max(0, ended.end - this.windowStart) + this.window.length) >> 1
      await this.commit(middleOfPause, 'pause')
      this.isOpen = this.detector.isSpeaking
    } else if (this.window.length >= longest) {
      await this.commit(this.findCut(), 'window-full')
    } else if (this.sincePreview >= step && this.window.length >= minDecode && !isBehind) {
      await this.preview()
    }
  }

  private findCut(): number {
    const { earliestCut, boundaryKeep, quietStretch } = this.options
    const latest = Math.max(earliestCut, this.window.length - boundaryKeep)
    return earliestCut + quietestPoint(this.window.subarray(earliestCut, latest), quietStretch)
  }

  private async preview(): Promise<void> {
    this.sincePreview = 0
    const text = joinTexts(this.held?.text ?? '', await this.decode(this.window, 'preview', 'step'))
    const key = this.options.smartPreviewDedup ? text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '') : text
    if (!text || text.length < this.options.previewMinChars || key === this.lastPreview) return
    this.lastPreview = key
    this.send({ type: 'preview', text })
  }

  private async commit(length: number, reason: string): Promise<void> {
    const start = this.clockOffset + this.windowStart
    const text = await this.decode(this.take(length), 'commit', reason)
    const wasPreviewed = this.lastPreview !== ''
    this.sincePreview = 0
    this.lastPreview = ''
    if (!text) {
      // A preview was a wrong guess, perhaps by an engine that died, and nothing else would take it from the screen.
      if (!this.held) this.sendCommit({ text: '', start, end: start + length })
      else if (wasPreviewed) this.send({ type: 'preview', text: this.held.text })
      return
    }
    this.held = {
      text: joinTexts(this.held?.text ?? '', text),
      start: this.held?.start ?? start,
      end: start + length,
    }
    if (this.held.text.length >= this.options.minCommitChars) this.sendHeld()
  }

  private sendHeld(): void {
    if (!this.held) return
    const { held } = this
    this.held = undefined
    this.committed = joinTexts(this.committed, held.text)
    this.sendCommit(held)
  }

  private sendCommit({ text, start, end }: Held): void {
    this.send({ type: 'commit', text, start_sec: start / SAMPLE_RATE, end_sec: end / SAMPLE_RATE })
  }

  private async decode(samples: Float32Array, phase: string, reason: string): Promise<string> {
    if (rmsOf(samples) < INAUDIBLE_RMS) return ''
    // Sent first, so that after a crash the main process knows what was being decoded.
    this.send({
      type: 'decode_trace',
      phase,
      mode: this.options.mode,
      buffer_ms: millisecondsOf(samples.length),
      reason,
    })
    return (await this.recognize(samples)).text
  }

  private take(length: number): Float32Array {
    const taken = this.window.subarray(0, length)
    this.window = this.window.subarray(length)
    this.windowStart += length
    return taken
  }

  private restartAt(clock: number): void {
    this.detector.finish()
    this.window = new Float32Array()
    this.windowStart = 0
    this.clockOffset = clock
    this.isOpen = false
    this.sincePreview = 0
    this.lastPreview = ''
    this.held = undefined
    this.committed = ''
  }
}
