import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'
import { ROOT } from '../setup/folders.mjs'

/** Ships the media player's icons with the pages, straight from its package, so that they always match its version. */
export function playerIcons(): Plugin {
  const source = readFileSync(join(ROOT, 'node_modules', 'plyr', 'dist', 'plyr.svg'))
  return {
    name: 'player-icons',
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'icons/plyr.svg', source })
    },
  }
}
