/*
 * Turns the text of flags into numbers that the programs can work with. `count` and `within` bring
 * a value into range and tell so through `warn`, whereas a negative duration is refused with a
 * UsageError. Durations come out as whole samples.
 */
import { type Flags, UsageError } from './flags'
import { SAMPLE_RATE } from './samples'

export type Warn = (message: string) => void

export const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/** The flag's number, made usable by `fit`. */
export function within(flags: Flags, name: string, warn: Warn, fit: (asked: number) => number): number | undefined {
  const asked = flags.number(name)
  if (asked === undefined) return undefined
  const used = fit(asked)
  // An absent flag returns before this and never warns; `count` with 2.7 uses 2 and says so.
  if (used !== asked) warn(`${name} ${asked} is out of range, using ${used}`)
  return used
}

/** A whole number from 1 to `limit`. */
export function count(flags: Flags, name: string, limit: number, warn: Warn): number | undefined {
  return within(flags, name, warn, (asked) => clamp(Math.floor(asked), 1, limit))
}

/** Answers samples. */
export function seconds(flags: Flags, name: string, fallback: number, unit = 1): number {
  const value = flags.number(name) ?? fallback
  if (value < 0) throw new UsageError(`${name} must not be negative`)
  // 1500 with a `unit` of 0.001 is 1.5 seconds, so 24000 samples.
  return Math.round(value * unit * SAMPLE_RATE)
}

/** Answers samples. */
export function milliseconds(flags: Flags, name: string, fallback: number): number {
  return seconds(flags, name, fallback, 0.001)
}
