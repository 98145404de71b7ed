import type { Mixer } from './mixer'
import { listPlayingStreams, monitorOf, type Part, readServerInfo, type ServerPart } from './sound-server'
import { SourceReader } from './source-reader'
import { findStreamsElsewhere } from './streams-elsewhere'

/** The other programs' sound in a capture. It is told of every change on the sound server. */
export interface Playback {
  follow(part: ServerPart, isRemoved: boolean): void
  stop(): void
}

/** Runs `work` again for as long as it was asked for while it ran. */
function repeatable(work: () => Promise<void>): () => void {
  let state: 'idle' | 'running' | 'asked again' = 'idle'
  const run = async () => {
    if (state !== 'idle') {
      state = 'asked again'
      return
    }
    state = 'running'
    await work().catch(() => {})
    const isAskedAgain = state !== 'running'
    state = 'idle'
    if (isAskedAgain) await run()
  }
  return () => void run()
}

/** Tells of each stream that plays whether it is to be heard. */
type Choose = (isHeard: (index: number) => boolean) => Promise<Map<number, boolean>>

/** Some of the streams that programs play, also those that begin later. */
class StreamPlayback implements Playback {
  private readonly readers = new Map<number, SourceReader>()
  private isStopped = false
  readonly update = repeatable(async () => {
    if (this.isStopped) return
    const streams = await this.choose((index) => this.readers.has(index))
    if (this.isStopped) return
    for (const [index, isChosen] of streams) {
      const reader = this.readers.get(index)
      if (!isChosen) reader?.stop()
      else if (!reader) this.listenTo(index)
    }
  })

  constructor(
    private readonly mixer: Mixer,
    private readonly choose: Choose,
  ) {
    this.update()
  }

  /** PipeWire does not tell of the streams that it moves when their output goes. */
  follow(part: ServerPart): void {
    if (part === 'sink-input' || part === 'sink' || part === 'server') this.update()
  }

  stop(): void {
    this.isStopped = true
    for (const reader of this.readers.values()) reader.stop()
  }

  private listenTo(index: number): void {
    const reader = new SourceReader(this.mixer, { streamIndex: index })
    this.readers.set(index, reader)
    void reader.ended.then(() => {
      // It may only have moved to another output.
      setTimeout(() => {
        this.readers.delete(index)
        this.update()
      }, reader.retryDelay)
    })
  }
}

/** What one program plays. */
export class ProcessPlayback extends StreamPlayback {
  constructor(mixer: Mixer, isOurs: (stream: Part) => boolean) {
    super(mixer, async (isHeard) => {
      const streams = await listPlayingStreams()
      return new Map(streams.map((stream) => [stream.index, isHeard(stream.index) || isOurs(stream)]))
    })
  }
}

/**
 * What comes out of the default output, whichever that is at the time, and what programs play on other devices: a call may
 * have a headset to itself.
 */
export class SystemPlayback implements Playback {
  private reader?: SourceReader
  private sink?: string
  /** Its monitor is the server's default source, as long as there is no microphone. */
  private isDefaultSource = false
  private isStopped = false
  private diversions = 0
  private readonly elsewhere: StreamPlayback
  /** One after the other: on a busy computer, each further question would make the gap longer when the output changes. */
  private readonly update = repeatable(async () => {
    await this.hearDefault()
    this.elsewhere.update()
  })

  constructor(private readonly mixer: Mixer) {
    this.elsewhere = new StreamPlayback(mixer, async () => (this.sink ? findStreamsElsewhere(this.sink) : new Map()))
    this.update()
  }

  follow(part: ServerPart, isRemoved: boolean): void {
    if (part !== 'server' && part !== 'sink' && part !== 'sink-input') return
    // PulseAudio gives a recording whose output has gone the microphone, and one of its default source the first
    // microphone that is plugged in. On a busy computer the answer takes long. Other changes come in dozens, as while the
    // volume is turned up, and must hold nothing up.
    if ((part === 'sink' && isRemoved) || (part === 'server' && this.isDefaultSource)) {
      this.reader?.hold(true)
      this.diversions++
    }
    this.update()
  }

  stop(): void {
    this.isStopped = true
    this.reader?.stop()
    this.elsewhere.stop()
  }

  private async hearDefault(): Promise<void> {
    const { diversions } = this
    const info = await readServerInfo().catch(() => undefined)
    if (this.isStopped) return
    const defaultSink = info ? info.defaultSink : this.sink
    if (info) this.isDefaultSource = info.defaultSource === monitorOf(info.defaultSink)
    if (defaultSink === this.sink && !(await this.isDiverted(info?.defaultSource))) {
      if (diversions === this.diversions) this.reader?.hold(false)
      return
    }
    if (this.isStopped) return
    this.reader?.stop()
    this.sink = defaultSink
    if (!defaultSink) return
    const reader = new SourceReader(this.mixer, { monitor: monitorOf(defaultSink) })
    this.reader = reader
    void reader.ended.then(() => {
      // The server ended it. If the output is still there, it is recorded again.
      if (this.isStopped || this.reader !== reader) return
      this.sink = undefined
      setTimeout(this.update, reader.retryDelay)
    })
  }

  /** A microphone may be gone and back before anybody has looked. Whoever moves a recording by hand wants it there. */
  private async isDiverted(defaultSource?: string): Promise<boolean> {
    if (!this.sink || defaultSource === monitorOf(this.sink)) return false
    const source = await this.reader?.findSource().catch(() => undefined)
    return source !== undefined && source === defaultSource
  }
}
