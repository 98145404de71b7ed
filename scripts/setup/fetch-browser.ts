import { mkdir, mkdtemp, readdir, readFile, readlink, rename, rm, writeFile } from 'node:fs/promises'
import { constants, setPriority, tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { extractArchive } from '@main/core/archive'
import { download } from '@main/models/download/downloader'
import {
  executableIn,
  fetchedBrowsers,
  fetchedVersions,
  isVersion,
  SANDBOX_HELPER,
} from '@platform/chromium/browser/installed.mjs'
import { BrowserProcess } from '@platform/chromium/browser/process'
import { tryGetErrorMessage } from '@shared/log/errors'
import { formatFileSize } from '@shared/models/manifest'
import { DownloadResult } from '@shared/types/download'
import { execa } from 'execa'
import { lacksSandbox } from './browser.mjs'
import { fetchOnce } from './cached-models'
import { stop } from './commands.mjs'
import { followProxy } from './first-model'
import { say, step } from './steps.mjs'

// Chrome for Testing: the one build of Chrome that its publisher offers as an archive.
const { QM_BROWSER_MIRROR } = process.env
const VERSIONS = QM_BROWSER_MIRROR ?? 'https://googlechromelabs.github.io/chrome-for-testing'
const ARCHIVES = QM_BROWSER_MIRROR ?? 'https://storage.googleapis.com/chrome-for-testing-public'

const folder = fetchedBrowsers()
/** Beside the running application: nobody is there to type a password. */
const isRenewal = process.argv.includes('--renew')

/** Names a newer version that does not start without root's help. */
const refused = join(folder, 'refused')
/** Names one that does not start at all, or for which root was asked since. */
const givenUp = join(folder, 'given-up')

async function request(url: string, method = 'GET'): Promise<Response> {
  const { host } = new URL(url)
  const response = await fetch(url, { method }).catch(() => {
    throw new Error(`${host} is out of reach. Check the network, then try again.`)
  })
  if (!response.ok) throw new Error(`${host} answered with status ${response.status}`)
  return response
}

async function newestVersion(): Promise<string> {
  const response = await request(`${VERSIONS}/last-known-good-versions.json`)
  const { channels } = (await response.json()) as { channels: { Stable: { version: string } } }
  const { version } = channels.Stable
  if (!isVersion(version)) throw new Error(`${VERSIONS} named a version that is none`)
  return version
}

/** Starts it once, with its sandbox, as the application would. */
async function tryOut(executable: string): Promise<void> {
  const profileDir = await mkdtemp(join(tmpdir(), 'quillmere-browser-'))
  try {
    const setup = { executable, profileDir, port: 1, blankUrl: 'about:blank', isHeadless: true }
    const browser = await BrowserProcess.launch(setup, { log() {}, logAbsence() {} })
    await browser.close()
  } finally {
    await rm(profileDir, { recursive: true, force: true, maxRetries: 3 })
  }
}

/** Only root can change the helper afterwards, for it lies in a folder of root's own. */
async function installSandboxHelper(helper: string): Promise<void> {
  say(`Its sandbox needs a helper that belongs to root: ${SANDBOX_HELPER}`)
  const script = `set -e; umask 022; mkdir -p "$1"; cat >"$2.new"; chmod 4755 "$2.new"; mv "$2.new" "$2"`
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo']
  const [program = '', ...args] = [...asRoot, 'sh', '-c', script, 'sh', dirname(SANDBOX_HELPER), SANDBOX_HELPER]
  const input = await readFile(helper)
  const { failed } = await execa(program, args, { input, stdout: 'inherit', stderr: 'inherit', reject: false })
  if (failed) throw new Error('root did not install the helper of its sandbox.')
}

/** With root's help, if its sandbox needs that and somebody is there to type a password. */
async function ensureItStarts(executable: string, version: string): Promise<void> {
  try {
    await tryOut(executable)
  } catch (error) {
    const canRootHelp = /sandbox|namespace|zygote/i.test(tryGetErrorMessage(error))
    if (isRenewal) await writeFile(canRootHelp ? refused : givenUp, version)
    if (isRenewal || !canRootHelp) throw error
    await installSandboxHelper(join(dirname(executable), 'chrome_sandbox'))
    await tryOut(executable)
  }
}

/** Unpacks and tries a version aside, and gives it its name when it works. */
async function take(archive: string, version: string): Promise<void> {
  const aside = join(folder, `${version}.new`)
  try {
    await rm(aside, { recursive: true, force: true })
    await extractArchive(archive, aside)
    await ensureItStarts(executableIn(aside), version)
    // A power cut must not leave it with its name, but half on the disk.
    await execa('sync', ['-f', aside]).catch(() => {})
    await rename(aside, join(folder, version))
  } finally {
    await Promise.all([archive, aside].map((left) => rm(left, { recursive: true, force: true })))
  }
}

async function fetchVersion(version: string): Promise<void> {
  await fetchOnce(join(folder, version), async () => {
    const archive = join(folder, `${version}.zip`)
    const url = `${ARCHIVES}/${version}/linux64/chrome-linux64.zip`
    const size = Number((await request(url, 'HEAD')).headers.get('content-length'))
    const outcome = await step(`Fetching Chrome for Testing (${formatFileSize(size)})`, async (report) => {
      const outcome = await download({
        sources: [url],
        finalPath: archive,
        settings: { continueDownloads: true, maxRetryAttempts: 2, timeoutSeconds: 60 },
        onProgress: ({ percentage }) => report(`${percentage}%`),
      })
      if (outcome.result !== DownloadResult.Finish) throw new Error(outcome.details)
      return outcome
    })
    await take(archive, version)
    return outcome
  })
}

async function isRunningFrom(place: string): Promise<boolean> {
  const processes = (await readdir('/proc')).filter((name) => /^\d+$/.test(name))
  const programs = await Promise.all(processes.map((pid) => readlink(`/proc/${pid}/exe`).catch(() => '')))
  return programs.some((program) => program.startsWith(place))
}

/** Leaves the version that the next start takes, and what is kept of the one that comes after it. */
async function removeOldVersions(newest: string): Promise<void> {
  const kept = [fetchedVersions()[0] ?? newest, newest, basename(refused), basename(givenUp)]
  for (const name of await readdir(folder)) {
    const place = join(folder, name)
    if (kept.some((beginning) => name.startsWith(beginning)) || (await isRunningFrom(place))) continue
    await rm(place, { recursive: true, force: true })
  }
}

/** Without anybody there to ask. What the application runs on stays whole, and its next start takes the new version. */
async function renew(): Promise<void> {
  setPriority(constants.priority.PRIORITY_LOW)
  process.stdin.on('end', () => process.exit()).resume()
  const newest = await newestVersion()
  await removeOldVersions(newest)
  const [present = ''] = fetchedVersions()
  const turnedDown = await Promise.all([refused, givenUp].map((note) => readFile(note, 'utf8').catch(() => '')))
  const isNews = present.localeCompare(newest, 'en', { numeric: true }) < 0
  if (isNews && !turnedDown.includes(newest)) await fetchVersion(newest)
}

/** With somebody at the terminal, whom sudo can ask. */
async function setUpBrowser(): Promise<void> {
  const newest = await newestVersion()
  await rename(refused, givenUp).catch(() => {})
  // Its helper has to come out of an archive that was just fetched.
  if (lacksSandbox()) await rm(join(folder, newest), { recursive: true, force: true })
  await fetchVersion(newest)
}

if (!/^(https:\/\/|http:\/\/127\.0\.0\.1:)/.test(ARCHIVES)) stop('QM_BROWSER_MIRROR must begin with https://')
await mkdir(folder, { recursive: true })
await followProxy()
await (isRenewal ? renew() : setUpBrowser()).catch((error) => {
  const reason = tryGetErrorMessage(error)
  stop(isRenewal ? `The browser was not renewed: ${reason.split('\n')[0]}` : `No browser could be set up: ${reason}`)
})
process.exit()
