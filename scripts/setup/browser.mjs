import { spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import {
  fetchedBrowsers,
  installedBrowser,
  isFetched,
  SANDBOX_HELPER,
} from '../../platform/chromium/browser/installed.mjs'
import { networkOfNpm, runScript, stop } from './commands.mjs'
import { ROOT } from './folders.mjs'

const FETCH = join('setup', 'fetch-browser.ts')
const ADVICE = 'Install Google Chrome, Edge or a Chromium that is no snap, or name a browser in QM_BROWSER.'
const AFTER_THE_START_MS = 60_000
const ONE_DAY_MS = 24 * 60 * AFTER_THE_START_MS

/** Ubuntu since 23.10, and whoever switches this off, gives unknown programs no namespaces for their sandbox. */
const NO_NAMESPACES = [
  ['kernel/apparmor_restrict_unprivileged_userns', '1'],
  ['kernel/unprivileged_userns_clone', '0'],
  ['user/max_user_namespaces', '0'],
]

export function lacksSandbox() {
  /** @param {string} name */
  const read = (name) => (existsSync(`/proc/sys/${name}`) ? readFileSync(`/proc/sys/${name}`, 'utf8').trim() : '')
  return !existsSync(SANDBOX_HELPER) && NO_NAMESPACES.some(([name = '', value]) => read(name) === value)
}

/** A newer version waits for root's help. */
const isUpdateRefused = () => existsSync(join(fetchedBrowsers(), 'refused'))

/** Fetches a browser where apt has none. One that was fetched before may need root's help once more. */
export function ensureBrowser() {
  const { QM_BROWSER } = process.env
  if (QM_BROWSER && !existsSync(QM_BROWSER)) stop(`QM_BROWSER has to name a browser by its whole path: ${QM_BROWSER}`)
  if (process.platform !== 'linux' || QM_BROWSER) return
  const browser = installedBrowser()
  if (browser && !(isFetched(browser) && (lacksSandbox() || isUpdateRefused()))) return
  if (process.arch !== 'x64') stop(`There is no browser here that Quillmere could draw its windows with. ${ADVICE}`)
  if (!runScript(FETCH) && !installedBrowser()) stop(ADVICE)
}

/** Nobody else renews the browser that we fetched. That happens beside the running application, and ends with it. */
export function keepBrowserFresh() {
  const renew = () => {
    if (!isFetched(installedBrowser())) return
    const command = ['--import', 'tsx', join(ROOT, 'scripts', FETCH), '--renew']
    const env = { ...process.env, ...networkOfNpm() }
    const child = spawn(process.execPath, command, { cwd: ROOT, env, stdio: ['pipe', 'ignore', 'inherit'] })
    child.on('error', () => {}).unref()
  }
  setTimeout(renew, AFTER_THE_START_MS).unref()
  setInterval(renew, ONE_DAY_MS).unref()
}
