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
  /** So much of the sound is text now, in milliseconds. */
  onHeard?(place: number): void
  onData(data: RealtimeData): void
  /** Answers a pause that asked for its text. */
  onPaused?(text: string): void
}

/** Turns the lines of a live runner into previews and new text. */
export class RunnerTranscript {
  private latest: RealtimeData = { text: '', isNew: false }
  private span?: SoundSpan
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

  private takesAsNotice(line: string): boolean {
    const [, heard] = HEARD.exec(line) ?? []
    if (heard) this.outlets.onHeard?.(Number(heard) / SAMPLES_PER_MS)
    if (heard) return true
    if (this.isReady || line !== READY) return false
    this.isReady = true
    this.outlets.onReady()
    return true
  }

  private readLine(line: string): void {
    const [, kind = 'PREVIEW', text = line] = PREFIXED.exec(line) ?? []
    const spoken = SPOKEN.exec(line)
    if (spoken) this.span = { startMs: Number(spoken[1]) / SAMPLES_PER_MS, endMs: Number(spoken[2]) / SAMPLES_PER_MS }
    else if (line === UTTERANCE_END) this.endUtterance()
    else if (kind === 'PREVIEW') this.preview(text)
    else if (kind === 'COMMIT') this.commit(text)
    else this.outlets.onPaused?.(this.clean(text, 'commit_done'))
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
    // Its preview, perhaps by a runner that died, was a guess at a text that turned out to be nothing new.
    else if (!this.latest.isNew) this.handOver({ text: '', isNew: false })
  }

  /** What was last committed stays as it is. */
  private endUtterance(): void {
    const { text, isNew } = this.latest
    const data = !isNew && text && this.aggregator.pushFinal(text)
    this.aggregator.resetUtterance()
    if (data) this.handOver(data)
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
