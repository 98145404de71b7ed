import type { ChildProcess } from 'node:child_process'
import { endOf, startHelper } from '../children'
import type { Mixer } from './mixer'
import { SoundQueue } from './sound-queue'
import { findSourceOf } from './sound-server'

/** One thing that can be heard: a microphone, what an output plays, or one of the streams that it plays. */
export type SoundSource = { microphone: string } | { monitor: string } | { streamIndex: number }

const RETRY_MS = 1000

function propertiesFor(source: SoundSource): string[] {
  const properties = {
    // PipeWire gives a recording whose source has gone another one instead: the microphone.
    'node.dont-reconnect': true,
    // Whoever once muted or moved one kind of recording on the desktop meant neither the other kind nor the next time.
    'module-stream-restore.id': 'microphone' in source ? 'quillmere-microphone' : 'quillmere-playback',
    'state.restore-target': false,
  }
  return Object.entries(properties).map(([name, value]) => `--property=${name}=${value}`)
}

function targetOf(source: SoundSource): string[] {
  if ('streamIndex' in source) return [`--monitor-stream=${source.streamIndex}`]
  return ['-d', 'microphone' in source ? source.microphone : source.monitor]
}

/** Records one source into the mix until `stop`, or until the source ends. */
export class SourceReader {
  readonly ended: Promise<void>
  private readonly child: ChildProcess
  private readonly queue: SoundQueue
  private readonly startedAt = performance.now()
  private hasBegun = false
  private isStopped = false

  constructor(
    private readonly mixer: Mixer,
    source: SoundSource,
    onSamples?: (samples: Int16Array) => void,
  ) {
    const { rate, channels } = mixer.format
    this.queue = new SoundQueue(mixer.format)
    const format = ['--raw', '--format=s16le', `--rate=${rate}`, `--channels=${channels}`, '--latency-msec=20']
    // Under this name the desktop shows who listens.
    const identity = ['--client-name=Quillmere', ...propertiesFor(source)]
    this.child = startHelper('parec', [...format, ...identity, ...targetOf(source)], ['ignore', 'pipe', 'ignore'])
    this.child.stdout?.on('data', (bytes: Buffer) => {
      this.hasBegun = true
      if (this.isStopped) return
      const samples = this.queue.push(bytes)
      onSamples?.(samples)
    })
    mixer.add(this.queue)
    this.ended = endOf(this.child).then(() => mixer.remove(this.queue))
  }

  /** How long to wait before the source is tried again after its end: one that fails at once would keep us busy. */
  get retryDelay(): number {
    return this.hasBegun || performance.now() - this.startedAt > RETRY_MS ? 0 : RETRY_MS
  }

  /** Not always the one that was asked for: see `SystemPlayback`. */
  findSource(): Promise<string | undefined> {
    return findSourceOf(this.child.pid)
  }

  /** Keeps back what has not been mixed yet, until it is clear whether it is to be heard. */
  hold(isHeld: boolean): void {
    this.queue.isHeld = isHeld
  }

  /** What has not been mixed yet is never heard: it may come from a device that took the place of the right one. */
  stop(): void {
    this.isStopped = true
    this.mixer.remove(this.queue)
    this.child.kill()
  }
}
