import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { IGNORE_ERROR_LOGS, type StreamDecoder } from '@main/converter/stream-decoder'
import { unlessStill } from '@main/core/standstill'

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
  private isKilled = false
  private readonly ended: Promise<void>

  constructor(
    private readonly child: StreamDecoder,
    events: WebmDecoderEvents,
  ) {
    child.stdout.on('data', events.decoded)
    // Whoever stops may cut the stream off. Whatever is said after that has the same reason.
    let isCutOff = false
    createInterface({ input: child.stderr }).on('line', (line) => {
      isCutOff ||= line.includes('ended prematurely')
      if (!isCutOff && !IGNORE_ERROR_LOGS.some((harmless) => line.includes(harmless))) events.complained(line)
    })
    this.ended = child.then(
      () => {},
      (error) => {
        if (!this.isKilled) events.failed(error)
      },
    )
  }

  /** Resolves when there is room for more. */
  async write(webm: Uint8Array): Promise<void> {
    const { stdin } = this.child
    if (!stdin.write(webm)) await this.waitFor(once(stdin, 'drain'))
  }

  /** Resolves when all that was written is decoded. */
  async finish(): Promise<void> {
    this.child.stdin.end()
    await this.waitFor(this.ended)
  }

  kill(): Promise<void> {
    this.isKilled = true
    return this.end()
  }

  /** One that stands still is ended. */
  private async waitFor(work: Promise<unknown>): Promise<void> {
    const working = Promise.race([work, this.ended])
    await unlessStill(() => this.child.pid, PATIENCE_MS, working).catch(() => this.end())
  }

  private end(): Promise<void> {
    this.child.kill('SIGKILL')
    return this.ended
  }
}
