/*
 * Runs `fetchWhileMoving` against a real server on the loopback address, whose reply each test
 * sets through the shared `answer`. The first test controls the timers by hand to tell slow from
 * silent; the second follows a redirect to another host name. The server reads each request's body
 * whole before it calls `answer`.
 */
import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { fetchWhileMoving } from './moving-fetch'

const STANDSTILL_MS = 1000

let answer: (received: Buffer, response: ServerResponse) => unknown
const server = createServer(async (request, response) => answer(await buffer(request), response))
/**
 * Port 0 lets the system choose, so the address is known only once the server listens.
 */
const address = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`

beforeAll(() => once(server.listen(0, '127.0.0.1'), 'listening'))
afterAll(() => {
  server.close()
  server.closeAllConnections()
})

/** Stops the clock, which a busy machine would use up. It goes on by as much as is asked for, once a piece has arrived. */
function stopClock() {
  // Only these two are faked; sockets and the server go on working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const timers = vi.spyOn(globalThis, 'setTimeout')
  onTestFinished(() => {
    timers.mockRestore()
    vi.useRealTimers()
  })
  // Counts the timers started with the tested limit. A higher count after a piece was written
  // shows that the client has noticed it and begun a new wait, so the clock may now move.
  const limits = () => timers.mock.calls.filter(([, delay]) => delay === STANDSTILL_MS).length
  return async (response: ServerResponse, piece: string, ms: number) => {
    const before = limits()
    response.write(piece)
    await expect.poll(limits).toBeGreaterThan(before)
    vi.advanceTimersByTime(ms)
  }
}

test('an answer may take longer than the limit while it moves, and a silence may not', async () => {
  const sendAndWait = stopClock()
  const sent = Buffer.alloc(200_000, 'x')
  answer = async (received, response) => {
    for (let piece = 0; piece < 8; piece++) {
      // Eight pieces of 900 ms make 7,200 ms in all, far over the limit of 1,000, yet no single
      // wait reaches it.
      await sendAndWait(response, String(received.length === sent.length), STANDSTILL_MS * 0.9)
    }
    response.end()
  }
  const response = await fetchWhileMoving(address(), { method: 'PUT', body: sent }, STANDSTILL_MS)
  expect(await response.text()).toBe('true'.repeat(8))

  // Here the clock moves by the full limit after one piece, and the answer never ends.
  answer = (_received, reply) => sendAndWait(reply, 'half', STANDSTILL_MS)
  await expect(fetchWhileMoving(address(), {}, STANDSTILL_MS)).rejects.toThrow('aborted')
})

test('what was redirected is sent once more, but no key to another server', async () => {
  // The same server under another host name is another origin to the client.
  const elsewhere = address().replace('127.0.0.1', 'localhost')
  answer = (received, reply) => {
    const { url, headers } = reply.req
    if (url === '/') reply.writeHead(307, { location: `${elsewhere}/moved` }).end()
    else reply.setHeader('got-key', String(headers.authorization)).end(received)
  }
  const headers = { authorization: 'Bearer secret' }
  for (const body of ['small', 'large'.repeat(40_000)]) {
    const moved = await fetchWhileMoving(address(), { method: 'POST', headers, body }, 60_000)
    expect(await moved.text()).toBe(body)
    // The server turns a missing header into the text "undefined", so this proves that the key was
    // not sent along.
    expect(moved.headers.get('got-key')).toBe('undefined')
  }
})
