import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { CONFIG } from '@main/core/config'
import { ipc, windows } from '@platform/testing'
import { BUILD } from '@shared/build-settings'
import { CRASH_REPORT_CHANNEL } from '@shared/types/ipc'
import { expect, onTestFinished, test, vi } from 'vitest'
import { sentryHelper } from './crash-reporting'

vi.mock('@platform', () => import('@platform/testing'))

test('sends nothing without a service; with one, our reports without their secrets, and those of pages', async () => {
  const bodies: string[] = []
  const service = createServer(async (request, response) => {
    bodies.push(await text(request))
    response.end()
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void service.close())
  await once(service, 'listening')

  await sentryHelper.init()
  sentryHelper.captureMessage('dropped')

  CONFIG.hasCrashService = true
  BUILD.crashServiceDsn = `http://${'a'.repeat(32)}@127.0.0.1:${(service.address() as AddressInfo).port}/1`
  await sentryHelper.init()
  sentryHelper.captureException(new TypeError('GET /?token=hidden'))
  await expect.poll(() => bodies).toHaveLength(1)
  ipc.deliver(windows.create().sender, CRASH_REPORT_CHANNEL, '{}\n{"type":"event"}\n{"message":"from a page"}')
  await expect.poll(() => bodies).toHaveLength(2)

  expect(JSON.parse(bodies[0]!.split('\n')[2]!)).toMatchObject({
    release: `quillmere@${CONFIG.version}`,
    tags: { process: 'main' },
    contexts: { systemInfo: { gpu: { model: expect.any(String) } } },
    exception: { values: [{ type: 'TypeError', value: 'GET /?token=[REDACTED]' }] },
  })
  expect(bodies[1]).toContain('from a page')
})
