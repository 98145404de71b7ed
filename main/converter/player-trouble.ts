import { open } from 'node:fs/promises'
import { findFrameTrouble, type PlayerTrouble } from './mpeg-frames'
import { readOggSound } from './ogg-pages'

/** Nothing for a file that is played well, or not at all. */
export async function findPlayerTrouble(path: string): Promise<PlayerTrouble | undefined> {
  const file = await open(path)
  try {
    const ogg = await readOggSound(file)
    if (!ogg) return await findFrameTrouble(file, path)
    // After a seek, players take the beginning of a page for its end, except with Opus.
    return ogg.isChain ? 'changes' : ogg.isOpus ? undefined : 'times'
  } finally {
    await file.close()
  }
}
