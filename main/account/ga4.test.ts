/*
 * Runs the analytics service against a real HTTP server on the loopback address, so the checks see
 * what actually goes over the wire. Settings are first written into `BUILD`, then `startService`
 * copies them into a freshly loaded set of modules and constructs the service there. A setting
 * changed after that call would not reach the service.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { BUILD } from '@shared/build-settings'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * Covers a name that starts with a digit, a duration to round, a parameter to drop and a boolean
 * to convert.
 */
const EVENT = { event: '3 Clicks!', params: { duration_ms: 1234.6, userEmail: 'ann@example.org', isNew: true } }

interface Received {
  url: string
  body: { client_id: string; events: { name: string; params: Record<string, unknown> }[] }
}

/** Receives what a build with an analytics property sends, and answers the validation with a complaint. */
async function startReceiver(): Promise<Received[]> {
  const received: Received[] = []
  // The request is recorded before it is answered, so it is in the list once `trackEvent`
  // resolves.
  const server = createServer(async (request, response) => {
    received.push({ url: request.url!, body: JSON.parse(await text(request)) })
    response.end(JSON.stringify({ validationMessages: [{ description: 'odd' }] }))
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  // Port 0 lets the system pick a free port, which can be read only once the server is listening.
  await once(server, 'listening')
  BUILD.gaUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return received
}

async function startService() {
  // After the reset, the import below yields a new `BUILD` object, not the one the tests write to;
  // hence the copy.
  vi.resetModules()
  vi.stubEnv('QM_E2E', '')
  const { BUILD: fresh } = await import('@shared/build-settings')
  Object.assign(fresh, BUILD)
  return new (await import('./ga4.service')).Ga4Service()
}

beforeEach(() => {
  // Tests overwrite the shared settings, so these are restored before each one.
  Object.assign(BUILD, { gaEnabled: 'yes', gaMeasurementId: 'G-ABCDEFGHIJ', gaApiSecret: 'hush', gaDebug: '1' })
})

test('an event arrives with clean names, without what could name its user, and is validated', async () => {
  const received = await startReceiver()
  const service = await startService()
  await service.trackEvent(EVENT)
  await service.trackEvent({ event: '?!', params: { duration_ms: Number.NaN, note: ' '.repeat(9) } })

  // Each event makes two requests when debugging, so the third one belongs to the second event.
  const [first, checked, second] = received
  expect(received.map(({ url }) => url.split('?')[0])).toEqual([
    '/mp/collect',
    '/debug/mp/collect',
    '/mp/collect',
    '/debug/mp/collect',
  ])
  expect(first!.url).toContain('measurement_id=G-ABCDEFGHIJ&api_secret=hush')
  expect(checked!.body).toEqual(first!.body)
  expect(first!.body.events).toMatchObject([
    { name: 'qm_3_clicks', params: { surface: 'app_desktop', engagement_time_msec: 1235, isnew: 1, debug_mode: 1 } },
  ])
  expect(JSON.stringify(first!.body)).not.toContain('ann@')
  // "?!" leaves no usable character and takes the fallback name; NaN takes the default time.
  expect(second!.body.events[0]).toMatchObject({ name: 'qm_event', params: { engagement_time_msec: 1000 } })
  expect(second!.body.events[0]!.params).not.toHaveProperty('note')
  expect(second!.body.client_id).toBe(first!.body.client_id)
})

test.each([
  ['only the switch', { gaMeasurementId: '', gaApiSecret: '' }],
  ['no switch', { gaEnabled: '' }],
])('with %s nothing is sent', async (_case, settings) => {
  const received = await startReceiver()
  Object.assign(BUILD, settings)
  await (await startService()).trackEvent(EVENT)
  expect(received).toEqual([])
})

test('a receiver that cannot be reached costs the caller nothing', async () => {
  // The connection is expected to fail, which leads into the `catch` of `trackEvent`.
  BUILD.gaUrl = 'http://127.0.0.1:1'
  await expect((await startService()).trackEvent(EVENT)).resolves.toBeUndefined()
})
