import { cleanWhisperText } from '@main/engines/clean-text'
import type { AsrStage } from '@shared/asr/drop-rules'
import type { RealtimeData, SoundSpan } from '@shared/live/stream-group'
import type { WhisperLanguage } from '@shared/types/enums'
import { RealtimeTextAggregator } from '../text-aggregator'

const SAMPLES_PER_MS = 16
const READY = '[RUN_START]'
const UTTERANCE_END = 'NEW_LINE'
/** How much of the sound it was sent is text now, in samples. */
const HEARD = /^HEARD:(\d+)$/
/** The samples that the next line was heard in. */
const SPOKEN = /^SPOKEN:(\d+)-(\d+)$/
const PREFIXED = /^(PREVIEW|COMMIT_DONE|COMMIT):(.*)$/s

interface TranscriptOutlets {
  language(): WhisperLanguage | undefined
  /** The runner takes sound from now on. */
  onReady(): void
  onHeard?(samples: number): void
  onData(data: RealtimeData): void
}

/** Turns the lines of a live runner into previews and new text. */
export class RunnerTranscript {
  private latest: RealtimeData = { text: '', isNew: false }
  private span?: SoundSpan
  /** What earlier runners have heard, in samples. */
  private heardBefore = 0
  private isReady = false
  private readonly aggregator = new RealtimeTextAggregator()

  constructor(private readonly outlets: TranscriptOutlets) {}

  /** Takes the lines of one read together. */
  read(lines: readonly string[]): void {
    const news = lines.map((line) => line.trim()).filter((line) => line && !this.takesAsNotice(line))
    const [first = '', second] = news
    if (news.length === 2 && second === UTTERANCE_END && first !== UTTERANCE_END && !PREFIXED.test(first)) {
      const text = this.clean(first, 'commit')
      if (text) this.handOver({ text, isNew: true })
      return
    }
    for (const line of news) this.readLine(line)
  }

  /** Another runner goes on, from a new utterance and from this sample on. */
  expectRunner(position: number): void {
    this.heardBefore = position
    this.aggregator.resetUtterance()
    this.isReady = false
  }

  private takesAsNotice(line: string): boolean {
    const [, heard] = HEARD.exec(line) ?? []
    if (heard) this.outlets.onHeard?.(Number(heard))
    if (heard) return true
    if (this.isReady || line !== READY) return false
    this.isReady = true
    this.outlets.onReady()
    return true
  }

  private readLine(line: string): void {
    const [, kind = 'PREVIEW', text = line] = PREFIXED.exec(line) ?? []
    const spoken = SPOKEN.exec(line)
    if (spoken) this.span = this.spanOf(Number(spoken[1]), Number(spoken[2]))
    else if (line === UTTERANCE_END) this.endUtterance()
    else if (kind === 'PREVIEW') this.preview(text)
    // "COMMIT_DONE" answers a command that is sent in dictations only.
    else if (kind === 'COMMIT') this.commit(text)
  }

  private preview(rawText: string): void {
    const text = this.clean(rawText, 'preview')
    const data = text && this.aggregator.pushPreview(text)
    if (data) this.handOver(data)
  }

  private commit(rawText: string): void {
    const text = this.clean(rawText, 'commit')
    const data = text && this.aggregator.pushFinal(text)
    if (data) this.handOver(data)
    // Its preview was a guess at a text that turned out to be nothing new.
    else if (!this.latest.isNew && this.latest.text) this.handOver({ text: '', isNew: false })
  }

  /** What was last committed stays as it is. */
  private endUtterance(): void {
    const { text, isNew } = this.latest
    const data = !isNew && text && this.aggregator.pushFinal(text)
    this.aggregator.resetUtterance()
    if (data) this.handOver(data)
  }

  private spanOf(start: number, end: number): SoundSpan {
    const [startMs = 0, endMs = 0] = [start, end].map((samples) => (this.heardBefore + samples) / SAMPLES_PER_MS)
    return { startMs, endMs }
  }

  private handOver(given: RealtimeData): void {
    const data = given.isNew && this.span ? { ...given, span: this.span } : given
    this.latest = data
    this.outlets.onData(data)
  }

  private clean(text: string, stage: AsrStage): string {
    return cleanWhisperText(text, stage, this.outlets.language())
  }
}
