import { createInterface } from 'node:readline'
import { IGNORE_ERROR_LOGS, type StreamDecoder } from '@main/converter/stream-decoder'
import { unlessStill } from '@main/core/standstill'

/** More than an hour of speech. */
const MOST_WAITING_BYTES = 16 * 1024 * 1024
const PATIENCE_MS = 30_000

interface WebmDecoderEvents {
  /** 16 kHz mono, in signed 16-bit samples. */
  decoded(pcm: Uint8Array): void
  /** It goes on, but some sound may be lost. */
  complained(text: string): void
  failed(error: Error): void
}

/** Decodes WebM while it comes, in chunks that are cut anywhere. */
export class WebmDecoder {
  /** Whoever stops may cut the stream off. Whatever is said after that has the same reason. */
  private isCutOff = false
  private readonly ended: Promise<void>

  constructor(
    private readonly child: StreamDecoder,
    events: WebmDecoderEvents,
  ) {
    child.stdout.on('data', events.decoded)
    createInterface({ input: child.stderr }).on('line', (line) => {
      this.isCutOff ||= line.includes('ended prematurely')
      if (!this.isCutOff && !IGNORE_ERROR_LOGS.some((harmless) => line.includes(harmless))) events.complained(line)
    })
    this.ended = child.then(
      () => {},
      (error) => {
        if (!this.isCutOff) events.failed(error)
      },
    )
  }

  /** Answers false when too much waits already: that chunk is never decoded. */
  write(webm: Uint8Array): boolean {
    const hasRoom = this.child.stdin.writableLength < MOST_WAITING_BYTES
    if (hasRoom) this.child.stdin.write(webm)
    return hasRoom
  }

  /** Resolves when all that was written is decoded. */
  async finish(): Promise<void> {
    this.child.stdin.end()
    await unlessStill(() => this.child.pid, PATIENCE_MS, this.ended).catch(() => this.child.kill('SIGKILL'))
    await this.ended
  }

  async kill(): Promise<void> {
    this.isCutOff = true
    this.child.kill('SIGKILL')
    await this.ended
  }
}
