import { pathExists, writeAside } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { audioCacheManager } from './cache/audio-cache-manager'
import { getPlayableCopyPath } from './cache/derived-audio'
import { mediaInput } from './media-input'
import { findFrameTrouble } from './mpeg-frames'
import { FFMPEG_IGNORE_LOG } from './presets'
import { execFfmpeg, pipeFfmpeg } from './run-ffmpeg'

const SOUND = [...FFMPEG_IGNORE_LOG, '-map', '0:a:0']
const SAMPLES = ['-f', 's16le', '-ac', '2', '-ar', '44100']
/** An hour takes seconds; AAC would take ten times as long. */
const FLAC = ['-c:a', 'flac', '-compression_level', '0']
/** Low frequencies and FLAC are not in the standard, but players know them. */
const TO_MP4 = ['-strict', '-2', '-f', 'mp4', '-y']
const copyLock = new KeyedLock()

/**
 * Players guess where a time lies in an MP3 file with a variable bit rate, and in two hours they are wrong by up to a
 * minute; where the channels change, as with adverts, they stop. This is the same sound in a file that they play well.
 */
export async function findPlayableCopy(filePath: string): Promise<string | undefined> {
  const path = await getPlayableCopyPath(filePath)
  return copyLock.run(path, async () => {
    if (!(await pathExists(path))) {
      const trouble = await findFrameTrouble(filePath)
      if (!trouble) return undefined
      const input = [...mediaInput(filePath), ...SOUND]
      await writeAside(path, async (aside) => {
        const output = [...TO_MP4, aside]
        if (trouble === 'lengths') await execFfmpeg([...input, '-c', 'copy', ...output])
        // ffmpeg gives such a file wrong times behind the first change. Samples have none.
        else
          await pipeFfmpeg([...input, ...SAMPLES, 'pipe:1'], [...SAMPLES, '-i', 'pipe:0', ...SOUND, ...FLAC, ...output])
      })
      audioCacheManager.scheduleMaintenance()
    }
    await audioCacheManager.touchDerivedCache(path)
    return path
  })
}
