import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { asidePath } from '@main/core/files'
import { displays, session } from '@platform/testing'
import { expect, onTestFinished, test, vi } from 'vitest'
import { initFolderTask } from './folders'
import { initPermission } from './permissions'
import { initLocalServerPort, serveOnFreePort } from './server-port'

// Vitest moves this above the imports, so the steps under test load the testing platform too.
vi.mock('@platform', () => import('@platform/testing'))
// With `spy` the real functions still run, and folders are really made, until a test replaces one
// of them.
vi.mock('node:fs/promises', { spy: true })

test('a port that is taken is passed over, and pages learn the one in use', async () => {
  // Port 0 lets the system pick a free one, which is then taken and serves as the start of the
  // search.
  const other = createServer().listen(0, '127.0.0.1')
  await once(other, 'listening')
  const taken = (other.address() as AddressInfo).port
  CONFIG.server.localServerPort = taken
  const port = await initLocalServerPort()
  other.close()
  expect(port).not.toBe(taken)
  expect(CONFIG.server.localServerPort).toBe(port)
})

test('a port that another copy has taken since it was found free is left to it', async () => {
  const [other, own] = [createServer(), createServer()]
  // The first `listen` of `own` fails, so this event comes only from the second one, which may be
  // after `serveOnFreePort` has returned.
  const isListening = new Promise((resolve) => own.once('listening', resolve))
  // Plays the other copy: it takes the port just before `own` asks for it, which brings about
  // `EADDRINUSE`.
  await serveOnFreePort((port) => {
    other.listen(port, '127.0.0.1')
    return own.listen(port, '127.0.0.1')
  })
  await isListening
  expect(own.address()).toMatchObject({ port: CONFIG.server.localServerPort })
  other.close()
  own.close()
})

test('pages get the listed permissions, and only the capture source that the user chose', async () => {
  configStore.init()
  initPermission()
  const [isAllowed] = session.setPermissionRequestHandler.mock.lastCall!
  const capture = () =>
    session.setDisplayMediaRequestHandler.mock.lastCall![0]({ videoRequested: true, audioRequested: false })
  expect([isAllowed('media'), isAllowed('geolocation')]).toEqual([true, false])

  const sources = [
    { id: 'screen:0:0', name: 'Screen' },
    { id: 'window:5:0', name: 'Call' },
  ]
  displays.getCaptureSources.mockResolvedValue(sources)
  // Nothing has been chosen yet, and no listed source is given out in its place.
  expect(await capture()).toBeUndefined()
  configStore.setValue('displayMediaId', 'window:5:0')
  expect(await capture()).toBe(sources[1])
  displays.getCaptureSources.mockRejectedValue(new Error('no display'))
  expect(await capture()).toBeUndefined()
})

test('what a killed unpacking or import left behind is gone after the next start', async () => {
  const models = join(CONFIG.dirs.appDir, 'chosen')
  configStore.setModelSaveLocation(models)
  const folders = [CONFIG.dirs.binDir, models]
  for (const folder of folders) {
    const leftover = asidePath(join(folder, 'archive'))
    for (const path of [leftover, join(folder, 'kept')]) mkdirSync(path, { recursive: true })
    // Dates the leftover to one second after the start of 1970, long before this run.
    utimesSync(leftover, 1, 1)
  }
  CONFIG.dirs.audioLocation = join(CONFIG.dirs.appDir, 'audio')
  await initFolderTask()
  // Polled, because the clean-up may end later than the call that began it.
  await expect.poll(() => folders.map((folder) => readdirSync(folder))).toEqual([['kept'], ['kept']])
})

test.runIf(process.platform === 'linux')('the disk of the usual folder is known before it is used', async () => {
  // On Linux this is a mount of its own, so the disk found can't be confused with that of the
  // other test folders.
  CONFIG.dirs.audioLocation = mkdtempSync('/dev/shm/qm-audio-')
  onTestFinished(() => rmSync(CONFIG.dirs.audioLocation, { recursive: true }))
  await initFolderTask()
  await expect.poll(() => configStore.getValue('watchedDisks')).toContain('/dev/shm')
})

test('nobody waits for the folder of recordings, whose disk may hang', async () => {
  vi.mocked(mkdir).mockImplementation(async (path) => {
    // A promise that never settles acts as the hanging disk. If the step waited for it, the test
    // would time out.
    if (path === CONFIG.dirs.audioLocation) await new Promise(() => {})
    return undefined
  })
  await initFolderTask()
  expect(mkdir).toHaveBeenCalledWith(CONFIG.dirs.audioLocation, { recursive: true })
})
