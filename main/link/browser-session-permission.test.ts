/*
 * Checks what the probe of a browser's cookie files answers, and when that answer becomes a task
 * error. The first test uses real files below a temporary home folder, the second a made-up
 * refusal.
 */
import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { BrowserSessionPermissionProbeStatus as ProbeStatus } from '@shared/link/downloader'
import { expect, test, vi } from 'vitest'
import { BrowserSessionPermissionService } from './browser-session-permission'

vi.mock('@platform', () => import('@platform/testing'))

const session = { mode: 'always', browser: 'chrome', profile: '' } as const

test("the first of the browser's cookie stores that exists decides, on macOS only", async () => {
  const home = await mkdtemp(join(CONFIG.dirs.appDir, 'home-'))
  const onMac = new BrowserSessionPermissionService(true, home)
  expect(await onMac.checkPermission('chrome')).toEqual({ status: ProbeStatus.Unknown })
  // A name that each object inherits: without the check for own keys, the lookup would give a
  // function instead of a list of paths.
  expect(await onMac.checkPermission('constructor')).toEqual({ status: ProbeStatus.Unknown })

  // The second candidate for this browser. The one under Network is missing, so the search has to
  // go on to this one.
  const older = join(home, 'Library/Application Support/Google/Chrome/Default/Cookies')
  await mkdir(dirname(older), { recursive: true })
  // Empty will do, since the probe opens the file and reads nothing.
  await writeFile(older, '')
  expect(await onMac.checkPermission('chrome')).toEqual({ status: ProbeStatus.Granted, checkedPath: older })
  expect(await new BrowserSessionPermissionService(false, home).checkPermission('chrome')).toEqual({
    status: ProbeStatus.Unknown,
  })
  expect(await onMac.getRuntimePermissionError(session, 'download')).toBeUndefined()
})

test('a store that may not be read fails the task, with advice', async () => {
  const service = new BrowserSessionPermissionService(true)
  const refused = { status: ProbeStatus.Denied, checkedPath: '/home/ann/Cookies' }
  vi.spyOn(service, 'checkPermission').mockResolvedValue(refused)
  expect(await service.getRuntimePermissionError(session, 'download')).toMatchObject({
    type: 'browser-session-unavailable',
    stage: 'download',
    details: 'Browser session permission denied: /home/ann/Cookies',
    suggestion: { action: 'openBrowserSessionSettings' },
  })
  // The probe would still answer "denied" here, but a session that is off returns before it is
  // asked.
  expect(await service.getRuntimePermissionError({ ...session, mode: 'off' }, 'download')).toBeUndefined()
})
