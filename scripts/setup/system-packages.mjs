import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { installedBrowser } from '../../platform/chromium/browser/installed.mjs'
import { findProgram, run, stop } from './commands.mjs'
import { cacheFolder } from './folders.mjs'
import { findOpenBlas, OPENBLAS_PACKAGE, wantsOpenBlas } from './openblas.mjs'

/**
 * @typedef {object} Need
 * @property {string[]} programs Any one of them will do.
 * @property {string} [file] Looked for in place of a program.
 * @property {() => boolean} [isThere] Asked in place of both.
 * @property {string} [linux] Debian packages. A platform without an entry does not have this need.
 * @property {string} [darwin] Homebrew packages.
 * @property {string} [win32] winget packages.
 */

/** @type {Need} */
const BROWSER = {
  programs: [],
  isThere: () => Boolean(process.env.QM_BROWSER || installedBrowser()),
  linux: 'chromium chromium-sandbox',
  darwin: 'google-chrome',
}

/** What the browser that we fetch needs. Newer systems offer some under longer names. */
const BROWSER_LIBRARIES = [
  'libasound2t64 | libasound2',
  ...['libatk-bridge2.0-0', 'libatk1.0-0', 'libatspi2.0-0', 'libcairo2', 'libcups2', 'libdbus-1-3', 'libexpat1'],
  ...['libgbm1', 'libglib2.0-0', 'libgtk-3-0', 'libnspr4', 'libnss3', 'libpango-1.0-0', 'libudev1', 'libx11-6'],
  ...['libxcb1', 'libxcomposite1', 'libxdamage1', 'libxext6', 'libxfixes3', 'libxkbcommon0', 'libxrandr2'],
].join(', ')

/** @type {Need[]} */
const FOR_THE_APPLICATION = [
  BROWSER,
  { programs: ['ffmpeg'], linux: 'ffmpeg', darwin: 'ffmpeg', win32: 'Gyan.FFmpeg' },
  { programs: ['xdg-open'], linux: 'xdg-utils' },
  { programs: ['pactl'], linux: 'pulseaudio-utils' },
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
  { programs: ['xcompmgr'], linux: 'xcompmgr' },
  { programs: ['xterm'], linux: 'xterm' },
  { programs: ['mousepad'], linux: 'mousepad' },
  { programs: ['setxkbmap'], linux: 'x11-xkb-utils' },
  { programs: ['xclip'], linux: 'xclip' },
  { programs: [], file: '/usr/libexec/at-spi2-registryd', linux: 'at-spi2-core' },
  { programs: ['ps'], linux: 'procps' },
  // The developer's tools mark their results with pictures.
  {
    programs: [],
    file: '/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf',
    linux: 'fonts-noto-color-emoji',
  },
  { programs: ['pip3', 'pip'], linux: 'python3-pip' },
  // A machine that has one of the two sound servers keeps it, and skips the tests on the other.
  { programs: ['pulseaudio', 'pipewire-pulse'], linux: 'pulseaudio pipewire-pulse wireplumber' },
  { programs: ['dbus-daemon'], linux: 'dbus' },
  { programs: [], file: '/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc', linux: 'fonts-noto-cjk' },
  { programs: [], file: '/usr/share/pocketsphinx/test/data/librivox', linux: 'pocketsphinx-testdata' },
]

/** The voices that live text and long recordings are measured with. */
const FOR_BENCHMARKS = ['en', 'es', 'fr', 'it'].map((language) => ({
  programs: [],
  file: `/usr/share/doc/asterisk-core-sounds-${language}-wav`,
  linux: `asterisk-core-sounds-${language} asterisk-core-sounds-${language}-wav`,
}))

/**
 * @typedef {object} Extra What Quillmere runs without.
 * @property {string} name A Debian package.
 * @property {() => boolean} isMissing
 * @property {string} without What is different then.
 */

/** @param {string} script A language by its code, or the code of pictures. */
const lacksFontFor = (script) =>
  process.platform === 'linux' && !spawnSync('fc-list', [`:lang=${script}`], { encoding: 'utf8' }).stdout

/** Only GStreamer reads what a Wayland desktop shows. @param {string} element */
const lacksGStreamer = (element) =>
  Boolean(process.env.WAYLAND_DISPLAY) && spawnSync('gst-inspect-1.0', ['--exists', element]).status !== 0

/** @type {Extra[]} */
const EXTRAS = [
  {
    name: 'fonts-noto-cjk',
    isMissing: () => ['zh-cn', 'ja', 'ko'].some(lacksFontFor),
    without: 'Chinese, Japanese and Korean show as boxes then.',
  },
  {
    name: 'fonts-noto-color-emoji',
    isMissing: () => lacksFontFor('und-zsye'),
    without: 'a few small pictures show as boxes then.',
  },
  {
    name: OPENBLAS_PACKAGE,
    isMissing: () => wantsOpenBlas() && !findOpenBlas(),
    without: 'the speech engine is only slower then.',
  },
  {
    name: 'pciutils',
    isMissing: () => process.platform === 'linux' && !findProgram('lspci'),
    without: 'the benchmark does not see graphics cards then.',
  },
  {
    name: 'procps',
    isMissing: () => process.platform === 'linux' && !findProgram('ps'),
    without: 'the benchmark shows the load of the whole computer then.',
  },
  ...[
    { name: 'gstreamer1.0-tools', element: 'fdsink' },
    { name: 'gstreamer1.0-pipewire', element: 'pipewiresrc' },
    { name: 'gstreamer1.0-plugins-good', element: 'videocrop' },
  ].map(({ name, element }) => ({
    name,
    isMissing: () => lacksGStreamer(element),
    without: 'no window or screen can be filmed on this desktop then.',
  })),
]

/** @param {string} name */
const triedMark = (name) => cacheFolder(`tried-to-install-${name === OPENBLAS_PACKAGE ? 'openblas' : name}`)

/**
 * Those that apt can install: Mint has Chromium without the package of its sandbox, and Ubuntu only a snap of it.
 * @param {string[]} packages
 */
function offeredByApt(packages) {
  const env = { ...process.env, LC_ALL: 'C' }
  const { stdout } = spawnSync('apt-cache', ['policy', ...packages], { encoding: 'utf8', env })
  const offered = [...stdout.matchAll(/^(\S+):\n.*\n {2}Candidate: [^(]/gm)].map(([, name]) => name)
  return packages.filter((name) => offered.includes(name))
}

/**
 * @param {string[]} packages
 * @param {Extra[]} extras
 */
function installWithApt(packages, extras) {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo']
  /** @param {string[]} args */
  const apt = (args) => {
    // A new Ubuntu installs its own updates for the first minutes, and lets nobody else in.
    const command = ['env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '-qq', '-o', 'DPkg::Lock::Timeout=600']
    const [program = '', ...rest] = [...asRoot, ...command, ...args]
    return run(program, rest)
  }
  console.log('Quillmere needs programs that are missing here. Installing them, after any updates that are under way…')
  // Who may not use sudo is asked for a password here, and then never again.
  const mayInstall = asRoot.length === 0 || (findProgram('sudo') !== undefined && run('sudo', ['true']))
  // One unreachable source makes the update fail, though the others may have all that we need.
  if (mayInstall) apt(['update'])
  /** @param {string[]} names */
  const install = (names) => {
    if (!mayInstall) return false
    console.log(`Installing ${names.join(', ')}…`)
    return apt(['install', '-y', '--no-install-recommends', ...names])
  }
  const offered = offeredByApt(packages)
  if (offered.length > 0 && !install(offered)) return false
  if (packages.includes('chromium') && !offered.includes('chromium') && mayInstall) {
    console.log('Installing what a browser needs…')
    apt(['satisfy', '-y', '--no-install-recommends', BROWSER_LIBRARIES])
  }
  for (const { name, without } of extras) {
    if (!install([name])) console.log(`Going on without ${name}: ${without}`)
    mkdirSync(cacheFolder(), { recursive: true })
    writeFileSync(triedMark(name), '')
  }
  return true
}

/**
 * Each is tried once, not at each start.
 * @param {string[]} packages Those that are installed anyway.
 */
function missingExtras(packages) {
  return EXTRAS.filter(({ name, isMissing }) => !packages.includes(name) && !existsSync(triedMark(name)) && isMissing())
}

/**
 * @param {Need[]} needs
 * @param {'linux' | 'darwin' | 'win32'} platform
 */
function missingPackages(needs, platform) {
  /** @param {Need} need */
  const isThere = ({ isThere, file, programs }) =>
    isThere?.() ?? (file ? existsSync(file) : findProgram(...programs) !== undefined)
  const missing = needs.filter((need) => need[platform] && !isThere(need))
  return [...new Set(missing.flatMap((need) => need[platform]?.split(' ') ?? []))]
}

/** @param {{ forTests: boolean, forBenchmarks: boolean }} options */
export function ensureSystemPackages({ forTests, forBenchmarks }) {
  const platform = process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux'
  /** @type {Need[]} */
  const needs = [...FOR_THE_APPLICATION, ...(forTests ? FOR_TESTS : []), ...(forBenchmarks ? FOR_BENCHMARKS : [])]
  const packages = missingPackages(needs, platform)
  const extras = missingExtras(packages)
  if (packages.length + extras.length === 0) return
  const hasApt = platform === 'linux' && findProgram('apt-get') !== undefined
  const isDone = hasApt && installWithApt(packages, extras)
  // What apt did not have may be something that only a test needs, and a browser can be fetched.
  const needed = FOR_THE_APPLICATION.filter((need) => need !== BROWSER)
  const missing = isDone ? missingPackages(needed, platform) : packages
  if (missing.length === 0) return
  const offered = hasApt ? offeredByApt(missing) : []
  const left = offered.length > 0 ? offered : missing
  const installers = { linux: hasApt && 'sudo apt-get install', darwin: 'brew install', win32: 'winget install' }
  const advice = installers[platform]
    ? `Run this, then try again: ${installers[platform]} ${left.join(' ')}`
    : `Install them, then try again. Debian's names for their packages: ${left.join(', ')}`
  stop(`Quillmere needs programs that are missing here. ${advice}`)
}
