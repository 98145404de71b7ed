import { CONFIG } from '@main/core/config'
import { stageFfmpeg } from '../../scripts/build/staging'

/** Puts real ffmpeg where this test file's `CONFIG` expects it. Needs no build. */
export function installFfmpeg(): Promise<void> {
  return stageFfmpeg({ folder: CONFIG.dirs.binDir })
}
