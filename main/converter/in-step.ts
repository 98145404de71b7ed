import { playedSoundOf } from './media-info'
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG } from './presets'
import { execFfmpeg, pipeFfmpeg } from './run-ffmpeg'

/** In seconds. ffmpeg takes a gap of ten in a transport stream for a splice, and closes it. */
const KEEP_LONG_GAPS = ['-dts_delta_threshold', '600']
/** Silence fills the time before a film's sound begins, and its gaps: the engines know time only by what they hear. */
const FILL_GAPS = ['-af', 'aresample=async=1:first_pts=0']
const TO_PIPE = ['-flush_packets', '0', '-f', 'nut', 'pipe:1']
const FROM_PIPE = ['-copyts', '-f', 'nut', '-i', 'pipe:0']
const TO_NOBODY = ['-c', 'copy', '-f', 'null', '-']

/** Writes the samples of what a player lets be heard, each at the time at which it does. */
export async function convertInStep(
  inputPath: string,
  outputPath: string,
  preset: readonly string[],
  signal?: AbortSignal,
): Promise<void> {
  const sound = await playedSoundOf(inputPath, signal)
  const input = mediaInput(inputPath, sound?.isFar)
  const track = sound ? ['-map', `0:${sound.stream}`] : []
  const samples = [...FFMPEG_IGNORE_LOG, ...track, ...preset]
  // Of a file without sound, ffmpeg says what is wrong.
  if (!sound || sound.kind === 'track') {
    await execFfmpeg([...input, ...samples, '-y', outputPath], { signal })
    return
  }
  // Where channels or rate change, ffmpeg builds its filters anew, and they would fill the time from zero again. So they
  // are left to a second run, which gets samples of one kind with their times.
  const decode = [...KEEP_LONG_GAPS, '-itsoffset', String(sound.startsAt), ...input, ...samples, ...TO_PIPE]
  // ffmpeg lets the clock of a broadcast begin with what it reads, and so it has to read the picture too.
  const withPicture = sound.kind === 'broadcast' ? ['-map', '0:v:0?', ...track, ...TO_NOBODY] : []
  const write = [...FROM_PIPE, ...FFMPEG_IGNORE_LOG, ...FILL_GAPS, ...preset, '-y', outputPath]
  await pipeFfmpeg([...decode, ...withPicture], write, signal)
}
