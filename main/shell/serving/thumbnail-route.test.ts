/*
 * Tests the thumbnail route with a stubbed name look-up and, in most places, a stubbed `fetch`.
 * `remoteAnswers` queues responses, of which each hop of a redirect takes one; an empty queue
 * fails as a dead network would. The test of a name that leads into the local network starts with
 * the real `fetch`, so that the route's own look-up runs. `afterEach` restores `fetch` and the
 * clock for the next test.
 */
import { proxyRoutingService } from '@main/network/proxy-routing.service'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { LARGEST_PICTURE_BYTES } from './picture'
import { serveThumbnail, THUMBNAIL_TIMEOUT_MS } from './thumbnail-route'

// Every name gets a public address first and a private one second, so a check of the first alone
// would let it pass.
vi.mock('node:dns', () => ({
  lookup: (_name: string, _options: unknown, answer: (error: null, addresses: object[]) => void) =>
    answer(
      null,
      ['203.0.113.7', '10.0.0.1'].map((address) => ({ address, family: 4 })),
    ),
}))

/**
 * The address goes in unencoded, which lets the case with `&url=` arrive as two parameters.
 */
const ask = (url: string) => serveThumbnail(new Request(`http://localhost/?url=${url}`))
const image = (body: Uint8Array<ArrayBuffer> | string = 'pixels') =>
  new Response(body, { headers: { 'content-type': 'image/png' } })
const redirect = (location: string) => new Response(null, { status: 302, headers: { location } })

function remoteAnswers(...answers: Response[]) {
  return vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => answers.shift() ?? Promise.reject(new Error('down')))
}

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

// `2130706434` is 127 × 2^24 + 2, which the URL parser turns into 127.0.0.2. `LOCALHOST.` needs
// both lower case and the removal of its final dot.
test.each([
  '',
  '/relative.png',
  'ftp://pictures.test/a',
  'http://a.test&url=http://b.test',
  'http://LOCALHOST./a',
  'http://quillmere.localhost/a',
  'http://printer.local/a',
  'http://[::1]/a',
  'http://[::ffff:127.0.0.1]/a',
  'http://2130706434/a',
  'http://169.254.169.254/a',
  'http://172.20.0.1/a',
])('"%s" is refused unasked', async (url) => {
  const fetch = remoteAnswers(image())
  expect((await ask(url)).status).toBe(400)
  expect(fetch).not.toHaveBeenCalled()
})

test('a picture is passed on to be kept, also after a redirect', async () => {
  const fetch = remoteAnswers(redirect('/b.png'), image())
  const answer = await ask('http://172.32.0.1/a.png')
  expect([await answer.text(), answer.headers.get('cache-control')]).toEqual([
    'pixels',
    'private, max-age=31536000, immutable',
  ])
  expect(String(fetch.mock.lastCall?.[0])).toBe('http://172.32.0.1/b.png')
})

// The answers are built by functions, so that each case gets fresh responses; a body can be read
// once.
test.each([
  ['a picture without a type', () => [new Response(Buffer.from('GIF89a'))], 200],
  ['something else without a type', () => [new Response(Buffer.from('secret'))], 502],
  ['a web page', () => [new Response('<p>', { headers: { 'content-type': 'text/html' } })], 502],
  ['an oversized picture', () => [image(new Uint8Array(LARGEST_PICTURE_BYTES + 1))], 502],
  ['a remote failure', () => [new Response('gone', { status: 404 })], 404],
  ['a redirect into the local network', () => [redirect('http://192.168.0.5/'), image()], 400],
  ['no answer', () => [], 502],
])('%s', async (_case, answers, status) => {
  remoteAnswers(...answers())
  expect((await ask('https://pictures.test/a')).status).toBe(status)
})

test('a name that leads into the local network is refused, and behind a proxy nobody looks it up here', async () => {
  // `fetch` wraps the failed look-up in an error of its own, so the route finds the reason in
  // `cause`.
  expect((await ask('http://mixed.test:65000/a')).status).toBe(400)
  onTestFinished(() => proxyRoutingService.updateConfig())
  proxyRoutingService.updateConfig({ enabled: true, host: '127.0.0.1', port: 8080 })
  remoteAnswers(image())
  expect((await ask('http://mixed.test/a')).status).toBe(200)
})

test('a server that keeps its answer open runs into the time limit', async () => {
  // The fake clock has to be in place before `ask`, which starts the route's timer.
  vi.useFakeTimers()
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_url, options) => new Promise((_, fail) => options?.signal?.addEventListener('abort', fail)),
  )
  const answer = ask('https://pictures.test/a')
  await vi.advanceTimersByTimeAsync(THUMBNAIL_TIMEOUT_MS)
  expect((await answer).status).toBe(504)
})
