interface Box {
  width: number
  height: number
}

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/** Larger text for a larger window, in pixels. */
export function getGlobalRealtimeAutoFontSize({ width, height }: Box, floor: number): number {
  if (!width || !height) return floor
  return Math.max(floor, clamp(Math.round(Math.min(0.05 * height + 8, 0.02 * width + 4)), 15, 30))
}

/** Of the original beside its translation. */
export const secondaryFontSize = (size: number) => Math.max(12, Math.round(size * 0.82))
