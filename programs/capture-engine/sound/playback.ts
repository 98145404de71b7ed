import { descendsFrom } from '@platform/linux/process-tree'
import type { Mixer } from './mixer'
import { listPlayingStreams, monitorOf, type Part, readServerInfo, type ServerPart } from './sound-server'
import { SourceReader } from './source-reader'
import { listStreamsElsewhere } from './streams-elsewhere'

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

type Choice = (stream: Part, isHeard: boolean) => boolean

/** Some of the streams that programs play, also those that begin later. */
class StreamPlayback implements Playback {
  private readonly readers = new Map<number, SourceReader>()
  private isStopped = false
  private readonly update = repeatable(async () => {
    const [streams, isChosen] = await Promise.all([this.isStopped ? [] : listPlayingStreams(), this.prepareChoice()])
    if (this.isStopped) return
    for (const stream of streams) {
      const reader = this.readers.get(stream.index)
      if (!isChosen(stream, reader !== undefined)) reader?.stop()
      else if (!reader) this.listenTo(stream.index)
    }
  })

  constructor(
    private readonly mixer: Mixer,
    private readonly prepareChoice: () => Promise<Choice>,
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

/** What one process and its children play. */
export class ProcessPlayback extends StreamPlayback {
  /** `sandboxed` names a program in a sandbox, whose number is another's out here. */
  constructor(mixer: Mixer, program: number, sandboxed?: string) {
    super(
      mixer,
      async () =>
        ({ pid, name }, isHeard) =>
          isHeard || (sandboxed ? name === sandboxed : pid > 0 && descendsFrom(pid, program)),
    )
  }
}

/**
 * What comes out of the default output, whichever that is at the time, and what programs play on other devices: a call may
 * have a headset to itself.
 */
export class SystemPlayback implements Playback {
  private reader?: SourceReader
  private sink?: string
  private isStopped = false
  private removals = 0
  private readonly update = repeatable(async () => {
    const { removals } = this
    const defaultSink = await readServerInfo().then(
      (info) => info.defaultSink,
      () => this.sink,
    )
    if (this.isStopped) return
    if (defaultSink === this.sink) {
      if (removals === this.removals) this.reader?.hold(false)
      return
    }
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
  })

  private readonly elsewhere: Playback

  constructor(private readonly mixer: Mixer) {
    this.update()
    this.elsewhere = new StreamPlayback(mixer, async () => {
      const elsewhere = await listStreamsElsewhere()
      return ({ index }) => elsewhere.has(index)
    })
  }

  follow(part: ServerPart, isRemoved: boolean): void {
    this.elsewhere.follow(part, isRemoved)
    if (part !== 'server' && part !== 'sink') return
    // PulseAudio gives a recording whose output has gone the microphone, and on a busy computer the answer takes long.
    // Other changes come in dozens, as while the volume is turned up, and must hold nothing up.
    if (isRemoved) {
      this.reader?.hold(true)
      this.removals++
    }
    this.update()
  }

  stop(): void {
    this.isStopped = true
    this.reader?.stop()
    this.elsewhere.stop()
  }
}
