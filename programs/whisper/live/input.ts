import { Socket } from 'node:net'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { samplesIn } from '../../common/samples'

const COMMAND_PIPE = 3
/** The application sends a command only when all sound before it has left. */
const QUIET_TURN_MS = 4
/** Turns are counted, not time: on a busy computer time passes without a read. */
const QUIET_TURNS = 5
/** After a wait the pipe gives seconds at once, which must become the same lines as if nobody had waited. */
const STEP = samplesIn(100)

/** Hands on each line of the command pipe, if the runner was started with one. */
export function readCommands(onCommand: (command: string) => void): void {
  try {
    const pipe = new Socket({ fd: COMMAND_PIPE, readable: true, writable: false })
    pipe.on('error', () => {}).unref()
    createInterface({ input: pipe }).on('line', (line) => onCommand(line.trim()))
  } catch {
    // Started by hand.
  }
}

/** Signed 16-bit samples, read as they come. */
export class SoundInput {
  private oddByte = Buffer.alloc(0)
  private isTaking = false
  private reads = 0

  constructor(private readonly stream: Readable) {}

  /** `take` may keep the sound waiting. */
  async readAll(take: (samples: Float32Array) => Promise<void>): Promise<void> {
    for await (const chunk of this.stream) {
      this.reads++
      this.isTaking = true
      const samples = this.toSamples(chunk)
      for (let start = 0; start < samples.length; start += STEP) await take(samples.subarray(start, start + STEP))
      this.isTaking = false
    }
  }

  /** Resolves once everything that was sent before a pause has been taken, for the command can overtake sound. */
  async drained(hasResumed: () => boolean): Promise<void> {
    for (let quietTurns = 0; quietTurns < QUIET_TURNS && !hasResumed(); quietTurns++) {
      const { reads } = this
      await sleep(QUIET_TURN_MS)
      if (this.isTaking || this.reads !== reads) quietTurns = -1
    }
  }

  private toSamples(chunk: Buffer): Float32Array {
    const bytes = Buffer.concat([this.oddByte, chunk])
    const samples = new Float32Array(bytes.length >> 1).map((_, index) => bytes.readInt16LE(2 * index) / 2 ** 15)
    this.oddByte = bytes.subarray(2 * samples.length)
    return samples
  }
}
