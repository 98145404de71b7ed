/*
 * Runs UpdaterAction against a real HTTP server on the loopback address and a tiny build folder on
 * disk. publish() puts a zip and a feed describing it into the served map; the updater then checks
 * the feed, downloads, verifies and finally swaps the folders. Feed address, running version and
 * build folder are set on the shared BUILD and CONFIG objects before each test, and events are
 * read from an in-memory main window. The ordering of versions and the welcome status are tested
 * here as well.
 */
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, readFile, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { sha256OfFile } from '@main/core/files'
import { RUNNING_WORK } from '@main/shell/quit/running-work'
import { app, dialog, type MemoryWindow } from '@platform/testing'
import { BUILD } from '@shared/build-settings'
import { Windows } from '@shared/types/windows'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { writeZip } from '../../../scripts/build/zip'
import { openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { isNewerVersion } from './release-feed'
import { UpdaterAction } from './updater.action'
import { welcomeAction } from './welcome.action'

vi.mock('@platform', () => import('@platform/testing'))

const BUILD_FILES = ['main/index.js', 'bridge/index.js', 'renderer/main.html']
/**
 * Entries stay from test to test until they are overwritten; a path without one is answered with
 * 404.
 */
const served = new Map<string, string | Buffer>()
const server = createServer(({ url = '' }, response) =>
  response.writeHead(served.has(url) ? 200 : 404).end(served.get(url)),
)
let main: MemoryWindow
let updater: UpdaterAction

async function publish(
  version: string,
  { names = BUILD_FILES, ...claims }: { names?: string[]; sha256?: string; size?: number } = {},
) {
  const zip = join(CONFIG.dirs.appDir, 'release.zip')
  await writeZip(
    zip,
    names.map((name) => ({ name, content: Buffer.from('new'), mode: 0o100644 })),
  )
  const content = await readFile(zip)
  // The address is relative, so the reader has to resolve it against the feed's own. The claims
  // come last and can therefore contradict the real size or checksum of the zip.
  const file = { url: 'release.zip', size: content.length, sha256: await sha256OfFile(zip), ...claims }
  served.set('/release.zip', content)
  served.set('/feed.json', JSON.stringify({ version, files: { [`${CONFIG.platform}-${CONFIG.osArch}`]: file } }))
}
const installed = () => readFile(join(CONFIG.dirs.appPath, 'main/index.js'), 'utf8')

// Port 0 lets the system choose a free one, so the feed address can only be put together once the
// server is listening.
beforeAll(() => once(server.listen(0, '127.0.0.1'), 'listening'))
afterAll(() => void server.close())
beforeEach(async () => {
  BUILD.updateFeedUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/feed.json`
  // Against 1.10.0 this needs a comparison by number, 10 over 9; compared as text, 1.9.0 would
  // win.
  CONFIG.version = '1.9.0'
  // Staged folder, archive and previous build lie beside the build folder, so each test gets a
  // parent of its own in which leftovers show.
  CONFIG.dirs.appPath = join(await mkdtemp(join(CONFIG.dirs.appDir, 'install-')), 'release')
  await mkdir(join(CONFIG.dirs.appPath, 'main'), { recursive: true })
  await writeFile(join(CONFIG.dirs.appPath, 'main/index.js'), 'old')
  main = openMemoryWindow(Windows.MainWindow)
  updater = new UpdaterAction()
})

test('a newer version is downloaded, and takes the place of the old one as the process exits', async () => {
  // Captures the exit handler, so that the test can run it by hand and the real exit does not.
  const atExit = vi.spyOn(process, 'once').mockReturnValue(process)
  // Work in progress makes quitting a question to the user. The first attempt below counts as
  // refused, the second is granted by response 0.
  RUNNING_WORK.test = { isRunning: () => true }
  await publish('1.10.0')
  updater.setAutoUpdate(true)
  expect(await updater.init()).toMatchObject({ updateInfo: { version: '1.10.0' } })
  expect(await updater.init()).toBeNull()
  // Joins the download that the check started on its own, which is why a single finish event is
  // expected below.
  await updater.downloadUpdate()
  expect(receivedOn(main, 'updater.downloadProgress').at(-1)).toMatchObject({ percent: 100 })
  expect(receivedOn(main, 'updater.downloadFinish')).toMatchObject([{ version: '1.10.0' }])

  expect(await updater.quitAndInstall()).toBe(false)
  expect(atExit).not.toHaveBeenCalled()
  dialog.showMessageBox.mockResolvedValueOnce({ response: 0 })
  expect(await updater.quitAndInstall()).toBe(true)
  expect(app.relaunch).toHaveBeenCalledBefore(app.quit)
  expect(await installed()).toBe('old')
  // The swap is synchronous, so the new build can be read as soon as the handler returns.
  atExit.mock.lastCall![1]()
  atExit.mockRestore()
  expect(await installed()).toBe('new')
})

test.each([
  [{ sha256: '0'.repeat(64) }, 'checksum'],
  [{ size: 10 }, 'larger'],
  [{ names: ['main/index.js'] }, 'lacks'],
])('an update with %o is refused and leaves nothing behind', async (fault, message) => {
  // The false checksum has 64 hex digits and passes the feed's schema, so it fails only after the
  // whole download. The size of 10 fails as soon as more than 10 bytes have arrived, and the short
  // zip only after unpacking.
  await publish('2.0.0', fault)
  await updater.checkUpdate()
  await expect(updater.downloadUpdate()).rejects.toThrow(message)
  await expect(updater.quitAndInstall()).rejects.toThrow('No update')
  // Only the download reports its failure to the window; quitAndInstall() just throws.
  expect(receivedOn(main, 'updater.error')).toHaveLength(1)
  expect(await readdir(dirname(CONFIG.dirs.appPath))).toEqual(['release'])
})

test.each([
  ['1.9.0', true],
  ['1.8.0', false],
])('a feed at %s offers nothing', async (version, isLatest) => {
  await publish(version)
  // The result says whether the versions are equal, not whether an update exists: 1.8.0 gives
  // false although nothing newer is offered.
  expect(await updater.checkUpdate()).toBe(isLatest)
  expect(receivedOn(main, 'updater.notAvailable')).toHaveLength(1)
  await expect(updater.downloadUpdate()).rejects.toThrow('no update')
})

test('without a feed nothing is asked, and one that could be forged or makes no sense is an error', async () => {
  served.set('/feed.json', '<html>')
  await expect(updater.checkUpdate()).rejects.toThrow('cannot be read')
  // Refused before any request is made, since plain http is accepted for loopback hosts only.
  BUILD.updateFeedUrl = 'http://updates.example/feed.json'
  await expect(updater.checkUpdate()).rejects.toThrow('https')
  BUILD.updateFeedUrl = ''
  // init() has not run on this updater before, so null comes from the absent feed and not from a
  // repeated call.
  expect([await updater.init(), await updater.isEnabled()]).toEqual([null, false])
})

test.each([
  ['2.0.0', '2.0.0-beta.1'],
  ['2.0.0-beta.10', '2.0.0-beta.9'],
  ['2.0.0-beta.1', '1.99.0'],
])('%s is newer than %s', (newer, older) => {
  // With numeric collation beta.10 follows beta.9. For 2.0.0-beta.1 and 1.99.0 the first number
  // decides before the pre-release is looked at.
  expect([isNewerVersion(newer, older), isNewerVersion(older, newer)]).toEqual([true, false])
})

test('a first run stays one until it was seen, and any other version counts as an update', () => {
  expect(welcomeAction.getStatus()).toMatchObject({ firstRun: true, updated: false })
  welcomeAction.markSeen()
  expect(welcomeAction.getStatus()).toMatchObject({ firstRun: false, updated: false })
  // Higher than the running 1.9.0, so a step back to an older version is covered.
  configStore.setValue('lastSeenVersion', '3.0.0')
  expect(welcomeAction.getStatus()).toMatchObject({ firstRun: false, updated: true })
})
