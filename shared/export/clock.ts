export const pad = (value: number, digits = 2) => String(value).padStart(digits, '0')

/** Splits milliseconds for a format that counts `ticksPerSecond`. Rounding comes first, so 59.999 s can carry over. */
export function clockOf(ms: number, ticksPerSecond: number) {
  const ticks = toTicks(ms, ticksPerSecond)
  const seconds = Math.floor(ticks / ticksPerSecond)
  return {
    hours: Math.floor(seconds / 3600),
    minutes: Math.floor((seconds % 3600) / 60),
    seconds: seconds % 60,
    fraction: ticks % ticksPerSecond,
  }
}

export function toTicks(ms: number, ticksPerSecond: number): number {
  return Number.isFinite(ms) ? Math.max(0, Math.round((ms * ticksPerSecond) / 1000)) : 0
}
