import { pathExists, writeAside } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { audioCacheManager } from './cache/audio-cache-manager'
import { getPlayableCopyPath } from './cache/derived-audio'
import { playedSoundOf } from './media-info'
import { wholeInput } from './media-input'
import { findPlayerTrouble } from './player-trouble'
import { FFMPEG_IGNORE_LOG } from './presets'
import { execFfmpeg, pipeFfmpeg } from './run-ffmpeg'

const SAMPLES = ['-f', 's16le', '-ac', '2', '-ar', '44100']
/** An hour takes seconds; AAC would take ten times as long. */
const FLAC = ['-c:a', 'flac', '-compression_level', '0']
const copyLock = new KeyedLock()

/**
 * Players guess where a time lies in some files, and in two hours they are wrong by up to a minute; where the channels
 * change, as with adverts, they stop. This is the same sound in a file that they play well.
 */
export async function findPlayableCopy(filePath: string): Promise<string | undefined> {
  const path = await getPlayableCopyPath(filePath)
  return copyLock.run(path, async () => {
    if (!(await pathExists(path))) {
      const trouble = await findPlayerTrouble(filePath)
      const sound = trouble && (await playedSoundOf(filePath))
      if (!sound) return undefined
      const input = ['-itsoffset', String(sound.startsAt), ...(await wholeInput(filePath)), ...FFMPEG_IGNORE_LOG]
      const track = ['-map', `0:${sound.stream}`]
      await writeAside(path, async (aside) => {
        const output = ['-f', 'matroska', '-y', aside]
        const copy = () => execFfmpeg([...input, ...track, '-c', 'copy', ...output])
        const from = [...input, ...track, ...SAMPLES, 'pipe:1']
        const to = [...SAMPLES, '-i', 'pipe:0', ...FFMPEG_IGNORE_LOG, ...FLAC, ...output]
        // ffmpeg gives sound that changes wrong times behind the first change, and does not copy damaged AAC. Samples
        // have neither.
        const encode = () => pipeFfmpeg(from, to)
        await (trouble === 'times' ? copy().catch(encode) : encode())
      })
      audioCacheManager.scheduleMaintenance()
    }
    await audioCacheManager.touchDerivedCache(path)
    return path
  })
}
