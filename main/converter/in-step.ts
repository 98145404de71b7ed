import { findLostSilence, LONGEST_GAP, type Silence } from './lost-silence'
import { playedSoundOf } from './media-info'
import { wholeInput } from './media-input'
import { LATEST_START } from './played-sound'
import { FFMPEG_IGNORE_LOG } from './presets'
import { execFfmpeg, pipeFfmpeg } from './run-ffmpeg'

/** In seconds. ffmpeg takes a gap of ten in an Ogg file for a splice, and closes it. */
const KEEP_LONG_GAPS = ['-dts_delta_threshold', String(LONGEST_GAP)]
/**
 * In a broadcast that was joined from several, the sound of each follows that of the one before. ffmpeg would see to that,
 * but since version 6.1 it forgets the last packet of some formats then: AC-3 loses 32 ms at each joint.
 */
const SAME_CLOCK = `between((PTS-PREV_INPTS)*TB,0,${LONGEST_GAP})`
const COUNT_ON = `if(${SAME_CLOCK},PREV_OUTPTS+PTS-PREV_INPTS,PREV_OUTPTS+PREV_OUTDURATION)`
/**
 * Of several frames in one packet, ffmpeg times all but the first by the format that came first. Where the rate is higher
 * behind an advert, they would end behind the next packet, which then looks like a joint.
 */
const COUNT_FRAMES = ['-fflags', '+nofillin']
/** Silence fills the time before a film's sound begins, and its gaps: the engines know time only by what they hear. */
const FILL_GAPS = 'aresample=async=1:first_pts=0'
const TO_PIPE = ['-flush_packets', '0', '-f', 'nut', 'pipe:1']
const FROM_PIPE = ['-f', 'nut', '-i', 'pipe:0']
/** As ffmpeg lists decoded sound: the length of a tick, and the time of the first piece. */
const FIRST_SOUND = /^#tb 0: 1\/(\d+)$.*?^0, *(-?\d+),/ms

/** ffmpeg refuses a sum of a hundred. */
const MOST_IN_SUM = 50

/** Puts off the sound behind each of them; behind the last ones first, as their places count without the others. */
function makeRoomFor(silences: Silence[]): string {
  if (silences.length === 0) return ''
  const delays = silences.slice(0, MOST_IN_SUM).map(({ at, length }) => `gte(T,${at.toFixed(3)})*${length.toFixed(3)}`)
  return `${makeRoomFor(silences.slice(MOST_IN_SUM))}asetpts='PTS+(${delays.join('+')})/TB',`
}

/** How many seconds after a broadcast its sound begins. What is damaged before that is no reason to fail. */
async function findDelay(input: string[], track: string[], startsAt: number, signal?: AbortSignal): Promise<number> {
  const listed = [...FFMPEG_IGNORE_LOG, ...track, '-frames:a', '1', '-f', 'framecrc', '-']
  const { all } = await execFfmpeg(['-max_error_rate', '1', '-copyts', ...input, ...listed], { signal })
  const [, ticksASecond, ticks] = FIRST_SOUND.exec(all) ?? []
  const delay = Number(ticks) / Number(ticksASecond) - startsAt
  // Otherwise the clock was set anew between the first picture and the first sound.
  return delay > 0 && delay < LATEST_START ? delay : 0
}

/** Writes the samples of what a player lets be heard, each at the time at which it does. */
export async function convertInStep(
  inputPath: string,
  outputPath: string,
  preset: readonly string[],
  signal?: AbortSignal,
): Promise<void> {
  const sound = await playedSoundOf(inputPath, signal)
  const input = await wholeInput(inputPath, sound?.isFar)
  const track = sound ? ['-map', `0:${sound.stream}`] : []
  const samples = [...FFMPEG_IGNORE_LOG, ...track, ...preset]
  // Of a file without sound, ffmpeg says what is wrong.
  if (!sound || sound.kind === 'track') {
    const silence = sound?.startsAt ? ['-af', `adelay=${Math.round(sound.startsAt * 1000)}:all=1`] : []
    await execFfmpeg([...input, ...samples, ...silence, '-y', outputPath], { signal })
    return
  }
  // Where channels or rate change, ffmpeg builds its filters anew, and they would fill the time from zero again. So they
  // are left to a second run, which gets samples of one kind with their times.
  const isFilm = sound.kind === 'film'
  const delay = isFilm ? 0 : await findDelay(input, track, sound.startsAt, signal)
  const clock = isFilm ? [...KEEP_LONG_GAPS, '-itsoffset', String(sound.startsAt)] : ['-copyts', ...COUNT_FRAMES]
  const join = isFilm ? [] : ['-bsf:a', `setts=ts='if(N,${COUNT_ON},${delay}/TB)'`]
  const decode = [...clock, ...input, ...samples, ...join, ...TO_PIPE]
  const convert = (lost: Silence[]) => {
    const filters = ['-af', `${makeRoomFor(lost)}${FILL_GAPS}`]
    const write = ['-copyts', ...FROM_PIPE, ...FFMPEG_IGNORE_LOG, ...filters, ...preset, '-y', outputPath]
    return pipeFfmpeg(decode, write, signal)
  }
  // Few files have lost any. So the sound doesn't wait for this, and is kept when it fails.
  const look = isFilm ? [] : findLostSilence(inputPath, sound.track, delay, signal).catch(() => [])
  const [lost] = await Promise.all([look, convert([])])
  if (lost.length > 0) await convert(lost)
}
