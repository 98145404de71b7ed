/*
 * Works out the standard folders from a platform, an environment and a home folder, by default
 * those of the running process. User data builds on the configuration folder, and so does the
 * search for the file in which a Linux desktop lists renamed folders. Where that file gives no
 * answer, the usual English names serve.
 */
import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import path from 'node:path'
import type { PathName } from '../types/app'

export interface Machine {
  platform: NodeJS.Platform
  env: NodeJS.ProcessEnv
  home: string
}

export const thisMachine = (): Machine => ({ platform: process.platform, env: process.env, home: homedir() })

const USER_FOLDERS = {
  desktop: { usual: 'Desktop', xdg: 'XDG_DESKTOP_DIR' },
  documents: { usual: 'Documents', xdg: 'XDG_DOCUMENTS_DIR' },
  downloads: { usual: 'Downloads', xdg: 'XDG_DOWNLOAD_DIR' },
  music: { usual: 'Music', xdg: 'XDG_MUSIC_DIR' },
}

export function systemPath(name: PathName, machine = thisMachine()): string {
  const { platform, env, home } = machine
  // Follows the given platform, not the running one, so Windows paths can be built anywhere.
  const { join } = platform === 'win32' ? path.win32 : path.posix
  switch (name) {
    case 'home':
      return home
    case 'temp':
      // Comes from the running process, whatever machine was passed in.
      return tmpdir()
    case 'userData':
      return join(systemPath('appData', machine), 'quillmere')
    case 'appData':
      if (platform === 'darwin') return join(home, 'Library', 'Application Support')
      // An empty variable counts as unset, here and for the XDG ones.
      if (platform === 'win32') return env.APPDATA || join(home, 'AppData', 'Roaming')
      return env.XDG_CONFIG_HOME || join(home, '.config')
    default: {
      const { usual, xdg } = USER_FOLDERS[name]
      return (platform === 'linux' && renamedUserFolder(xdg, machine)) || join(home, usual)
    }
  }
}

/** Linux desktops name the user's folders in the user's language, and list them in a file. */
function renamedUserFolder(key: string, machine: Machine): string | undefined {
  try {
    const list = readFileSync(path.join(systemPath('appData', machine), 'user-dirs.dirs'), 'utf8')
    // The replacement is a function, so a "$" in the home path is taken literally. "$HOME/Musik"
    // with home /home/a gives /home/a/Musik.
    return new RegExp(`^${key}="(.+)"`, 'm').exec(list)?.[1]?.replace('$HOME', () => machine.home)
  } catch {
    return undefined
  }
}

export const xdgDataHome = ({ env, home } = thisMachine()) => env.XDG_DATA_HOME || path.join(home, '.local', 'share')
