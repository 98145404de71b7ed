export interface SoundFormat {
  /** Frames per second. */
  rate: number
  /** Samples in each frame. */
  channels: number
}

/** What is mixed at a time. Short enough for live text, long enough to cost nothing. */
export const BLOCK_MS = 20

export const framesIn = ({ rate }: SoundFormat, ms: number) => Math.round((rate * ms) / 1000)
