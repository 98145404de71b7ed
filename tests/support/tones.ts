import { execFileSync } from 'node:child_process'

const RATE = 16_000

/** The sound of a media file as 16 kHz samples of one channel, each 16 bits. */
export const soundOf = (file: string): Buffer =>
  execFileSync('ffmpeg', ['-v', 'error', '-i', file, '-vn', '-ac', '1', '-ar', String(RATE), '-f', 's16le', '-'], {
    maxBuffer: 2 ** 28,
  })

/** Short enough that a gap or a jump between two of them spoils only one. */
const STRETCH = RATE / 20

/** How loud one pitch is in a part of such samples (seconds from and to), from 0 to 1. */
export function toneLevel(pcm: Buffer, hertz: number, from = 0, to = pcm.length / 2 / RATE): number {
  const [start, end] = [Math.round(from * RATE), Math.min(Math.round(to * RATE), pcm.length >> 1)]
  const levels: number[] = []
  for (let stretch = start; stretch + STRETCH <= end; stretch += STRETCH) {
    let [real, imaginary] = [0, 0]
    for (let index = stretch; index < stretch + STRETCH; index++) {
      const angle = (2 * Math.PI * hertz * index) / RATE
      const sample = pcm.readInt16LE(index * 2) / 32_768
      real += sample * Math.cos(angle)
      imaginary += sample * Math.sin(angle)
    }
    levels.push((2 * Math.hypot(real, imaginary)) / STRETCH)
  }
  return levels.reduce((sum, level) => sum + level, 0) / Math.max(levels.length, 1)
}
