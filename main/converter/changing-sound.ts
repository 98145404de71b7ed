import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { asidePath, pathExists } from '@main/core/files'
import { removeFile } from '@main/core/remove'
import { mediaInput } from './media-input'
import { askFfmpeg } from './persistent-ffmpeg'
import { findPlayerTrouble } from './player-trouble'

// Between a programme and an advert, sound may come with another rate, or other channels. A file holds one kind.

/** Speex does not say where its one channel is heard, which AAC has to know. ffmpeg 6.1 finds out only when resampling. */
export const KNOWN_CHANNELS = 'aresample,aformat=channel_layouts=mono|stereo'
const inOneFormat = (times: string) => ['-c:a', 'aac', '-af', `${times},${KNOWN_CHANNELS}`, '-ar', '48000', '-ac', '2']
/** Of several frames in one packet, ffmpeg times all but the first by the format that came first: off by up to half a second. */
export const IN_ONE_FORMAT = inOneFormat('aresample=async=1:min_hard_comp=0.5')
/** All times of sound alone go by its first format. Without any, ffmpeg counts what it hears. */
export const COUNTED_SOUND = inOneFormat('asetpts=NAN')
/** Some two seconds. Behind a short advert with one channel that was missed, all would be silent. */
const BYTES_APART = 32_768

/** After an advert, the sound may be sampled otherwise. Each of its frames says so, and nothing else does. */
export async function isChanging(path: string): Promise<boolean> {
  await mkdir(CONFIG.whisperCpp.outputJsonDir, { recursive: true })
  const frames = asidePath(join(CONFIG.whisperCpp.outputJsonDir, 'sound.frames'))
  try {
    await askFfmpeg(['-v', 'error', ...mediaInput(path), '-map', '0:a:0', '-c', 'copy', '-f', 'data', frames])
    // A picture may have its sound elsewhere.
    return (await pathExists(frames)) && (await findPlayerTrouble(frames, BYTES_APART)) === 'changes'
  } finally {
    await removeFile(frames)
  }
}
