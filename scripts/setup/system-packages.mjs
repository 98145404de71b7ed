import { existsSync } from 'node:fs'
import { findProgram, run, stop } from './commands.mjs'

/**
 * @typedef {object} Need
 * @property {string[]} programs Any one of them will do.
 * @property {string} [file] Looked for in place of a program.
 * @property {string} [linux] Debian packages. A platform without an entry does not have this need.
 * @property {string} [darwin] Homebrew packages.
 * @property {string} [win32] winget packages.
 */

const BROWSERS = [
  ...(process.env.QM_BROWSER ? [process.env.QM_BROWSER] : []),
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
]

/** @type {Need[]} */
const FOR_THE_APPLICATION = [
  { programs: BROWSERS, linux: 'chromium chromium-sandbox fonts-noto-cjk', darwin: 'google-chrome' },
  { programs: ['ffmpeg'], linux: 'ffmpeg', darwin: 'ffmpeg', win32: 'Gyan.FFmpeg' },
  { programs: ['xdg-open'], linux: 'xdg-utils' },
  { programs: ['c++'], linux: 'g++', darwin: 'llvm' },
  {
    programs: [],
    file: 'C:/Program Files (x86)/Microsoft Visual Studio/Installer/vswhere.exe',
    win32: 'Microsoft.VisualStudio.2022.BuildTools',
  },
  { programs: ['make'], linux: 'make', darwin: 'make' },
  { programs: ['cmake'], linux: 'cmake', darwin: 'cmake', win32: 'Kitware.CMake' },
  { programs: ['python3', 'python'], linux: 'python3', darwin: 'python', win32: 'Python.Python.3.12' },
]

/** @type {Need[]} */
const FOR_TESTS = [
  { programs: ['Xvfb'], linux: 'xvfb' },
  { programs: ['openbox'], linux: 'openbox' },
  { programs: ['xdotool'], linux: 'xdotool' },
  { programs: ['xprop'], linux: 'x11-utils' },
  { programs: ['ps'], linux: 'procps' },
  { programs: ['dbus-daemon'], linux: 'dbus' },
  { programs: [], file: '/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc', linux: 'fonts-noto-cjk' },
  { programs: [], file: '/usr/share/pocketsphinx/test/data/librivox', linux: 'pocketsphinx-testdata' },
]

/** @param {string[]} packages */
function installWithApt(packages) {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo']
  if (!findProgram('apt-get') || !asRoot.every((program) => findProgram(program))) return false
  /** @param {string[]} args */
  const apt = (args) => {
    const [program = '', ...rest] = [...asRoot, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '-qq', ...args]
    return run(program, rest)
  }
  console.log(`Installing ${packages.join(', ')}…`)
  // One unreachable source makes the update fail, though the others may have all that we need.
  apt(['update'])
  return apt(['install', '-y', '--no-install-recommends', ...packages])
}

/** @param {{ forTests: boolean }} options */
export function ensureSystemPackages({ forTests }) {
  const platform = process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux'
  const missing = [...FOR_THE_APPLICATION, ...(forTests ? FOR_TESTS : [])]
    .filter((need) => need[platform] && !(need.file ? existsSync(need.file) : findProgram(...need.programs)))
    .flatMap((need) => need[platform]?.split(' ') ?? [])
  const packages = [...new Set(missing)]
  if (packages.length === 0 || (platform === 'linux' && installWithApt(packages))) return
  const install = { linux: 'sudo apt-get install', darwin: 'brew install', win32: 'winget install' }[platform]
  stop(`Quillmere needs programs that are missing here. Run this, then try again: ${install} ${packages.join(' ')}`)
}
