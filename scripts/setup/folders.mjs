import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'

export const ROOT = resolve(fileURLToPath(import.meta.url), '../../..')

/** @param {{ darwin: string, win32: string | undefined, linux: string }} folders */
function forThisPlatform({ darwin, win32, linux }) {
  if (process.platform === 'win32') return win32 ?? homedir()
  return process.platform === 'darwin' ? darwin : linux
}

/**
 * Where things are kept that are slow to fetch or compile. It outlives the clone.
 * @param {...string} names
 */
export function cacheFolder(...names) {
  const base = forThisPlatform({
    darwin: join(homedir(), 'Library', 'Caches'),
    win32: process.env.LOCALAPPDATA,
    linux: process.env.XDG_CACHE_HOME || join(homedir(), '.cache'),
  })
  return join(base, 'quillmere', ...names)
}

/** The folder that the application will keep its data in. */
export function userDataFolder() {
  const base = forThisPlatform({
    darwin: join(homedir(), 'Library', 'Application Support'),
    win32: process.env.APPDATA,
    linux: process.env.XDG_CONFIG_HOME || join(homedir(), '.config'),
  })
  return resolve(process.env.QM_APP_USER_DATA_DIR || join(base, 'quillmere'))
}

/** @param {'release' | 'development'} flavour */
export function buildFolder(flavour = 'release') {
  return resolve(ROOT, process.env.QM_BUILD_DIR || join('dist', flavour))
}
