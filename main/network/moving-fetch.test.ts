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

  answer = (received, reply) =>
    received.length > 0 && reply.req.url === '/'
      ? reply.writeHead(307, { location: '/moved' }).end()
      : reply.end(received)
  const moved = await fetchWhileMoving(address(), { method: 'POST', body: 'small' }, STANDSTILL_MS)
  expect(await moved.text()).toBe('small')

  answer = (_received, reply) => reply.write('half')
  await expect(fetchWhileMoving(address(), {}, STANDSTILL_MS)).rejects.toThrow('aborted')
})
