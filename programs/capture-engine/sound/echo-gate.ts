import { BLOCK_MS } from './sound-format'

/** A microphone hears loudspeakers at most at this share of what they play. Whoever is louder speaks. */
const MOST_ECHO = 0.5
/** A room goes on sounding, and its sound comes late. */
const DECAY_DB_PER_SECOND = 30
const DECAY = 10 ** ((-DECAY_DB_PER_SECOND * BLOCK_MS) / 1000 / 20)
/** What is left of the echo. */
const REST = 0.05

/** Keeps what loudspeakers play from being recorded a second time, through the microphone. */
export class EchoGate {
  private echo = 0
  private gain = 1

  /** Adds a block of the microphone to what was played meanwhile. */
  add(voice: Int32Array, mix: Int32Array): void {
    this.echo = Math.max(loudnessOf(mix) * MOST_ECHO, this.echo * DECAY)
    const next = loudnessOf(voice) > this.echo ? 1 : REST
    const step = (next - this.gain) / mix.length
    for (let index = 0; index < mix.length; index++) {
      mix[index] = (mix[index] as number) + (voice[index] as number) * (this.gain + step * index)
    }
    this.gain = next
  }
}

const loudnessOf = (block: Int32Array) => Math.sqrt(block.reduce((sum, value) => sum + value ** 2, 0) / block.length)
