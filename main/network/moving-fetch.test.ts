import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fetchWhileMoving } from './moving-fetch'

const STANDSTILL_MS = 300

let answer: (received: Buffer, response: ServerResponse) => unknown
const server = createServer(async (request, response) => answer(await buffer(request), response))
const address = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`

beforeAll(() => once(server.listen(0, '127.0.0.1'), 'listening'))
afterAll(() => {
  server.close()
  server.closeAllConnections()
})

test('an answer may take longer than the limit while it moves, and a silence may not', async () => {
  const sent = Buffer.alloc(200_000, 'x')
  answer = async (received, response) => {
    for (let piece = 0; piece < 8; piece++) {
      response.write(String(received.length === sent.length))
      await new Promise((resolve) => setTimeout(resolve, STANDSTILL_MS / 4))
    }
    response.end()
  }
  const response = await fetchWhileMoving(address(), { method: 'PUT', body: sent }, STANDSTILL_MS)
  expect(await response.text()).toBe('true'.repeat(8))

  answer = (_received, reply) => reply.write('half')
  await expect(fetchWhileMoving(address(), {}, STANDSTILL_MS)).rejects.toThrow('aborted')
})

test('what was redirected is sent once more, but no key to another server', async () => {
  const elsewhere = address().replace('127.0.0.1', 'localhost')
  answer = (received, reply) => {
    const { url, headers } = reply.req
    if (url === '/') reply.writeHead(307, { location: `${elsewhere}/moved` }).end()
    else reply.setHeader('got-key', String(headers.authorization)).end(received)
  }
  const headers = { authorization: 'Bearer secret' }
  for (const body of ['small', 'large'.repeat(40_000)]) {
    const moved = await fetchWhileMoving(address(), { method: 'POST', headers, body }, STANDSTILL_MS)
    expect(await moved.text()).toBe(body)
    expect(moved.headers.get('got-key')).toBe('undefined')
  }
})
