import { existsSync } from 'node:fs'
import { tryGetErrorMessage } from '@shared/log/errors'
import { lengthOf, quietestPoint, SAMPLE_RATE, type Span, samplesIn } from '../common/samples'
import { WavReader } from '../common/wav'

/** The quiet stretch to cut in. A shorter one is as often a "t" or "p" as a pause. */
const PAUSE = samplesIn(224)

export const totalLength = (spans: readonly Span[]) => spans.reduce((sum, span) => sum + lengthOf(span), 0)

/** The file to transcribe, heard as one channel. */
export class Audio {
  private readonly wav: WavReader
  private buffer = new Float32Array(0)

  constructor(path: string) {
    if (!existsSync(path)) throw new Error(`input file not found '${path}'`)
    try {
      this.wav = new WavReader(path)
      if (this.wav.sampleRate !== SAMPLE_RATE) throw new Error(`${this.wav.sampleRate} Hz instead of ${SAMPLE_RATE} Hz`)
      if (this.wav.frames === 0) throw new Error('it holds no sound')
    } catch (error) {
      throw new Error(`failed to read audio file: ${tryGetErrorMessage(error)}`)
    }
  }

  get length(): number {
    return this.wav.frames
  }

  /** The spans one after the other. The samples are good until the next call, which reuses their memory. */
  read(spans: readonly Span[]): Float32Array {
    const length = totalLength(spans)
    // Room to spare costs nothing until it is written to, and saves a new buffer for each slightly longer piece.
    if (length > this.buffer.length) this.buffer = new Float32Array(2 * length)
    let filled = 0
    for (const span of spans) {
      this.wav.fillMono(this.buffer.subarray(filled, filled + lengthOf(span)), span.start)
      filled += lengthOf(span)
    }
    return this.buffer.subarray(0, filled)
  }

  /** Cuts a span into parts of at most `maxLength`, each ending at the quietest point of its last `searchWindow`. */
  *cutAtPauses(span: Span, maxLength: number, searchWindow: number): Generator<Span> {
    const window = Math.floor(Math.min(searchWindow, maxLength / 2))
    let start = span.start
    while (span.end - start > maxLength) {
      // Leave enough for a word: a sliver at the end decodes as nothing, or as an invention.
      const latest = Math.min(start + maxLength, span.end - Math.floor(Math.min(SAMPLE_RATE, maxLength / 4)))
      const end = latest - window + quietestPoint(this.read([{ start: latest - window, end: latest }]), PAUSE)
      yield { start, end }
      start = end
    }
    yield { start, end: span.end }
  }
}
