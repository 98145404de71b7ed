import { closeSync, existsSync, openSync, readdirSync, readSync, realpathSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'

// Plain JavaScript, because the set-up asks as well, before any package is there.

/** @typedef {import('../../common/paths').Machine} Machine */

const LINUX_NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'microsoft-edge']
const LONGEST_SCRIPT = 16_384

/** What the sandbox of a fetched browser needs where only root may make namespaces. Its folder is root's own. */
export const SANDBOX_HELPER = '/opt/quillmere/chrome-sandbox'

/** @type {() => Machine} */
const thisMachine = () => ({ platform: process.platform, env: process.env, home: homedir() })

/** Where the set-up keeps the browser that it fetched, each version in a folder of its own. "browser" is its cache's. */
export const fetchedBrowsers = ({ env, home } = thisMachine()) =>
  path.join(env.XDG_CACHE_HOME || path.join(home, '.cache'), 'quillmere', 'chrome')

/** @param {string | undefined} browser */
export const isFetched = (browser) => browser?.startsWith(fetchedBrowsers() + path.sep) === true

/** @param {string} version Also a folder's name. */
export const isVersion = (version) => /^\d+(\.\d+){3}$/.test(version)

/** @param {string} folder A version's. */
export const executableIn = (folder) => path.join(folder, 'chrome-linux64', 'chrome')

/** The versions that lie there whole, newest first. */
export function fetchedVersions(machine = thisMachine()) {
  const folder = fetchedBrowsers(machine)
  const names = existsSync(folder) ? readdirSync(folder).filter(isVersion) : []
  return names
    .filter((name) => existsSync(executableIn(path.join(folder, name))))
    .sort((one, other) => other.localeCompare(one, 'en', { numeric: true }))
}

/** @param {string} path */
const isProgram = (path) => statSync(path, { throwIfNoEntry: false })?.isFile() === true

/**
 * Ubuntu's own Chromium is a snap, which may not write to hidden folders such as ours. Other names for it are scripts.
 * @param {string} program
 */
function isSnap(program) {
  const target = realpathSync(program)
  return (
    /^(\/var\/lib\/snapd)?\/snap\/|^\/usr\/bin\/snap$/.test(target) || /^#!.*\/snap\/bin\//s.test(beginningOf(target))
  )
}

/** @param {string} file */
function beginningOf(file) {
  const beginning = Buffer.alloc(LONGEST_SCRIPT)
  try {
    const opened = openSync(file, 'r')
    const length = readSync(opened, beginning)
    closeSync(opened)
    return beginning.toString('latin1', 0, length)
  } catch {
    return ''
  }
}

/** @param {Machine} machine */
function linuxBrowsers(machine) {
  const folders = [...(machine.env.PATH ?? '').split(':').filter(Boolean), '/usr/bin']
  const installed = LINUX_NAMES.flatMap((name) => folders.map((folder) => path.posix.join(folder, name)))
  const fetched = fetchedVersions(machine).map((version) => executableIn(path.join(fetchedBrowsers(machine), version)))
  return [...installed.filter((file) => isProgram(file) && !isSnap(file)), ...fetched]
}

/**
 * Where a browser may be, best first.
 * @param {Machine} machine
 */
function browserCandidates(machine) {
  const { platform, env, home } = machine
  if (env.QM_BROWSER) return [env.QM_BROWSER]
  if (platform === 'darwin') {
    return ['Chromium', 'Google Chrome', 'Microsoft Edge'].flatMap((name) =>
      ['/', home].map((root) => path.posix.join(root, 'Applications', `${name}.app`, 'Contents', 'MacOS', name)),
    )
  }
  if (platform === 'win32') {
    const roots = [env.LOCALAPPDATA, env.ProgramFiles, env['ProgramFiles(x86)']].filter((root) => root !== undefined)
    return [
      'Chromium/Application/chrome.exe',
      'Google/Chrome/Application/chrome.exe',
      'Microsoft/Edge/Application/msedge.exe',
    ].flatMap((file) => roots.map((root) => path.win32.join(root, file)))
  }
  return linuxBrowsers(machine)
}

/** The browser that draws the windows, if there is one: the user's own before the one that the set-up fetched. */
export const installedBrowser = (machine = thisMachine()) => browserCandidates(machine).find((file) => existsSync(file))
