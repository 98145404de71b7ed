import { setImmediate as letOthersWork } from 'node:timers/promises'
import { Command } from '@main/core/command'
import { CONFIG } from '@main/core/config'
import { playedSoundOf } from './media-info'
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG } from './presets'

// What a recording sounds like: how strong each of a few tones is in it, step by step. That stays nearly the same in another
// format, with another title or loudness, and without its noise.

export const STEPS_PER_SECOND = 25
export const TONES = 16
const RATE = 8000
const STEP_SAMPLES = RATE / STEPS_PER_SECOND
/** In Hertz. Every recorder and telephone lets these pass. */
const [LOWEST, HIGHEST] = [200, 3000]

/** In a pause, the tones change by 0.27 of their strength, and in speech by more than 0.5. */
const LEAST_CHANGE = 0.35

/** Of some hours there are millions. */
const TONES_AT_ONCE = 100_000

const WAVES = Array.from({ length: TONES }, (_, tone) => {
  const turn = (2 * Math.PI * LOWEST * (HIGHEST / LOWEST) ** (tone / (TONES - 1))) / RATE
  const waveOf = (shape: (angle: number) => number) =>
    Float32Array.from(
      { length: STEP_SAMPLES },
      (_, at) => shape(turn * at) * Math.sin((Math.PI * at) / STEP_SAMPLES) ** 2,
    )
  return [waveOf(Math.cos), waveOf(Math.sin)] as const
})

function strengthOf(sound: Int16Array, [cosine, sine]: (typeof WAVES)[number]): number {
  let [real, imaginary] = [0, 0]
  for (let at = 0; at < STEP_SAMPLES; at++) {
    const sample = sound[at] as number
    real += sample * (cosine[at] as number)
    imaginary += sample * (sine[at] as number)
  }
  // The root keeps loud moments from being all that counts.
  return Math.sqrt(Math.hypot(real, imaginary))
}

/** In seconds. */
export interface Stretch {
  start: number
  length: number
}

/** The tones of each step, one step after the other. Without a stretch, of the whole file. */
export async function readTones(path: string, stretch?: Stretch): Promise<Float32Array> {
  const run = await Command.shared.getProcessRunner('FFMPEG')
  const part = stretch ? ['-ss', String(stretch.start), '-t', String(stretch.length)] : []
  const sound = await playedSoundOf(path)
  const samples = ['-map', `0:${sound?.stream ?? 'a:0'}`, '-ac', '1', '-ar', String(RATE), '-f', 's16le', 'pipe:1']
  const args = [...part, ...mediaInput(path, sound?.isFar), ...FFMPEG_IGNORE_LOG, ...samples]
  const child = run(CONFIG.libs.ffmpegBin, args, { encoding: 'buffer', buffer: { stdout: false }, stdin: 'ignore' })
  const tones: number[] = []
  let rest = Buffer.alloc(0)
  const read = async () => {
    for await (const piece of child.stdout) {
      rest = Buffer.concat([rest, piece])
      const steps = Math.floor(rest.length / 2 / STEP_SAMPLES)
      const sound = new Int16Array(new Uint8Array(rest.subarray(0, steps * STEP_SAMPLES * 2)).buffer)
      for (let step = 0; step < steps; step++) {
        const moment = sound.subarray(step * STEP_SAMPLES, (step + 1) * STEP_SAMPLES)
        for (const wave of WAVES) tones.push(strengthOf(moment, wave))
      }
      rest = rest.subarray(sound.byteLength)
    }
  }
  await Promise.all([child, read()])
  return Float32Array.from(tones)
}

/** How each tone changes: a room or a microphone leaves its mark on all the time alike. A pause tells nothing. */
export function evenOut(tones: Uint8Array | Float32Array) {
  const sums = sumsOf(tones)
  const changes = Float32Array.from(
    tones,
    (strength, at) => strength - ((sums[at % TONES] ?? 0) * TONES) / tones.length,
  )
  const change = Math.sqrt(powerOf(changes))
  return { even: changes.map((one) => one / change), isTelling: change > LEAST_CHANGE * Math.sqrt(powerOf(tones)) }
}

/** Tones to look for stretches in. The sums up to each step spare each look from adding them up again. */
export interface Searchable {
  tones: Float32Array
  sums: Float64Array
  powers: Float64Array
}

export async function makeSearchable(tones: Float32Array): Promise<Searchable> {
  const sums = new Float64Array(tones.length + TONES)
  const powers = new Float64Array(tones.length / TONES + 1)
  for (const [at, strength] of tones.entries()) {
    if (at % TONES_AT_ONCE === 0) await letOthersWork()
    const step = Math.floor(at / TONES)
    sums[at + TONES] = (sums[at] as number) + strength
    powers[step + 1] = (powers[at % TONES === 0 ? step : step + 1] as number) + strength ** 2
  }
  return { tones, sums, powers }
}

/** From -1 to 1, or 0 where the stretch would not lie within. */
export function likenessAt(step: number, even: Float32Array, { tones, sums, powers }: Searchable): number {
  const [start, steps] = [step * TONES, even.length / TONES]
  if (start < 0 || start + even.length > tones.length) return 0
  let both = 0
  for (let at = 0; at < even.length; at++) both += (even[at] as number) * (tones[start + at] as number)
  let change = (powers[step + steps] as number) - (powers[step] as number)
  for (let at = start; at < start + TONES; at++) {
    change -= ((sums[at + even.length] as number) - (sums[at] as number)) ** 2 / steps
  }
  // Digital silence does not change at all.
  return both / Math.sqrt(Math.max(change, 1))
}

/** Some steps as one, for a first look. */
export async function coarsen(tones: Float32Array, steps: number): Promise<Float32Array> {
  const coarse = new Float32Array(Math.floor(tones.length / TONES / steps) * TONES)
  for (let at = 0; at < coarse.length * steps; at++) {
    if (at % TONES_AT_ONCE === 0) await letOthersWork()
    const into = Math.floor(at / TONES / steps) * TONES + (at % TONES)
    coarse[into] = (coarse[into] as number) + (tones[at] as number)
  }
  return coarse
}

function sumsOf(tones: Uint8Array | Float32Array): Float64Array {
  const sums = new Float64Array(TONES)
  for (let at = 0; at < tones.length; at++) sums[at % TONES] = (sums[at % TONES] as number) + (tones[at] as number)
  return sums
}

function powerOf(values: Uint8Array | Float32Array | Float64Array): number {
  let power = 0
  for (let at = 0; at < values.length; at++) power += (values[at] as number) ** 2
  return power
}
