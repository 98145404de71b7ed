/*
 * Runs the real entry against a test desktop and checks how a start ends: with which exit code,
 * message, windows and terminal output. Importing the entry does not wait for the start to finish,
 * so the tests poll for the outcome. Whatever a test changes in the desktop must be in place
 * before `launch` or in its `prepare` step.
 */
import { chownSync, mkdtempSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import * as desktop from '@platform/testing'
import type { AppConfig } from '@shared/types/config'
import { afterEach, expect, test, vi } from 'vitest'

const { app, dialog, ipc, menu, windows } = desktop
const testFolder = process.env.QM_APP_USER_DATA_DIR!

/** Loads the entry as a new process would, on a data folder of its own, and keeps it away from this process. */
async function launch(prepare?: (config: AppConfig) => void): Promise<void> {
  // Without this, a second import would return the entry that is already loaded, and nothing would
  // start.
  vi.resetModules()
  vi.doMock('@platform', () => desktop)
  vi.stubEnv('QM_SKIP_HEAVY_INIT', '1')
  // The variables are set before the imports below, so modules that read them while loading see
  // the values of this launch.
  vi.stubEnv('QM_APP_USER_DATA_DIR', mkdtempSync(join(testFolder, 'launch-')))
  // The handlers that the entry installs would otherwise stay on the test process and pile up with
  // each launch.
  vi.spyOn(process, 'on').mockReturnValue(process)
  for (const stream of [process.stdout, process.stderr]) vi.spyOn(stream, 'write').mockReturnValue(true)
  const { CONFIG } = await import('@main/core/config')
  CONFIG.dirs.audioLocation = join(CONFIG.dirs.appDir, 'audio')
  // By now the configuration is loaded and the entry is not, so a test can still damage files or
  // change owners in the new data folder.
  prepare?.(CONFIG)
  await import('./index')
}

afterEach(() => {
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

test('a second copy starts nothing', async () => {
  app.requestSingleInstanceLock.mockResolvedValueOnce(false)
  await launch()
  // Code 0 tells this orderly end from a failed start, which exits with 1.
  await expect.poll(() => app.exit.mock.calls).toEqual([[0]])
  expect(app.start).not.toHaveBeenCalled()
})

test.each([
  ['no desktop', () => app.start.mockRejectedValueOnce(new Error('There is no display')), /no display/],
  ['a damaged database', (config: AppConfig) => writeFileSync(config.database.dbPath, 'x'.repeat(4096)), /damaged/],
])('with %s the user is told, and the process ends', async (_problem, prepare, reason) => {
  await launch(prepare)
  await expect.poll(() => app.exit.mock.calls).toEqual([[1]])
  expect(dialog.showErrorBox).toHaveBeenCalledExactlyOnceWith(expect.any(String), expect.stringMatching(reason))
  expect(windows.getAll()).toEqual([])
})

// Giving a folder to another user takes root rights. Where `getuid` does not exist, as on Windows,
// the comparison is false and the test is skipped.
test.runIf(process.getuid?.() === 0)('programs and notes that belong to somebody else are not trusted', async () => {
  await launch(({ dirs }) => chownSync(dirs.appDir, 4321, 4321))
  await expect.poll(() => app.exit.mock.calls).toEqual([[1]])
  expect(dialog.showErrorBox).toHaveBeenCalledWith(expect.any(String), expect.stringMatching(/another account/))
  // Ownership is checked before the lock is requested, so a foreign data folder ends the start
  // earlier.
  expect(app.requestSingleInstanceLock).not.toHaveBeenCalled()
})

test('requests are answered from the moment that the main window exists; a quiet terminal tells only of the log', async () => {
  vi.stubEnv('QM_QUIET', '1')
  const answered = new Promise((resolve) => {
    // The listener is registered before the launch and asks at the very moment of the event, so a
    // handler that came later than the window would fail this test.
    app.once('window-created', () => resolve(ipc.invoke(windows.getAll()[0]!.sender, 'qm:db', 'media.getRecentMedia')))
  })
  await launch()
  expect(await answered).toEqual([])
  await expect.poll(() => menu.describe()).not.toEqual([])
  expect(windows.getAll()[0]?.state).toMatchObject({ visible: true, bounds: { width: 1100, height: 700 } })

  const printed = () => [process.stdout, process.stderr].map(({ write }) => vi.mocked(write).mock.calls.join(''))
  await expect.poll(printed).toEqual([expect.stringMatching(/^Quillmere is open\. Its log: .+\.log\n$/), ''])
  // The logger is imported after the launch to get the instance that the entry uses, not one from
  // before the reset.
  const { OBS_LOGGER } = await import('@main/core/logger')
  OBS_LOGGER.error({ event: 'test', message: 'The disk is full' })
  expect(printed()[1]).toContain('The disk is full')
})
