import { open } from 'node:fs/promises'
import { findFrameTrouble, type PlayerTrouble } from './mpeg-frames'
import { readOggSound } from './ogg-pages'
import { LATEST_START } from './played-sound'
import { goesOnBehindEnd } from './wav-header'

/** Nothing for a file that is played well, or not at all. */
export async function findPlayerTrouble(path: string, bytesApart?: number): Promise<PlayerTrouble | undefined> {
  // They stop at the end that it tells of.
  if (await goesOnBehindEnd(path)) return 'changes'
  const file = await open(path)
  try {
    const ogg = await readOggSound(file)
    if (!ogg) return await findFrameTrouble(file, path, bytesApart)
    if (ogg.isChain) return 'changes'
    // After a seek, players are off by up to a page, except with Opus. By a clock of days, they find nothing.
    return ogg.opusStart !== undefined && ogg.opusStart < LATEST_START ? undefined : 'times'
  } finally {
    await file.close()
  }
}
