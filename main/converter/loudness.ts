/*
 * Has ffmpeg cut the sound into pieces of 20 ms and print the level of each, then reads the levels
 * from that output in order.
 */
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG } from './presets'
import { execFfmpeg } from './run-ffmpeg'

export const LEVELS_PER_SECOND = 50
const SILENT = -200
const KEY = 'lavfi.astats.Overall.RMS_level'
const LEVEL = new RegExp(`^${KEY}=(.+)$`, 'gm')

/** How loud each fiftieth of a second of a 16 kHz file is, in decibels. Times are in seconds. */
export async function readLevels(
  path: string,
  { start, end }: { start: number; end: number },
  signal?: AbortSignal,
): Promise<number[]> {
  const measure = 'astats=metadata=1:reset=1:measure_perchannel=none:measure_overall=RMS_level'
  // At 16 kHz that is 16000 / 50 = 320 samples a piece; at another rate the pieces would last
  // longer or shorter.
  const filter = `asetnsamples=${16_000 / LEVELS_PER_SECOND},${measure},ametadata=print:key=${KEY}:file=-`
  const stretch = ['-ss', String(start), '-t', String(end - start), ...mediaInput(path)]
  const { all } = await execFfmpeg([...stretch, ...FFMPEG_IGNORE_LOG, '-af', filter, '-f', 'null', '-'], { signal })
  return [...all.matchAll(LEVEL)].map(([, level]) => {
    const decibels = Number(level)
    // Digital silence is printed as `-inf`, which `Number` turns into NaN, so it becomes -200.
    return Number.isFinite(decibels) ? Math.max(decibels, SILENT) : SILENT
  })
}
