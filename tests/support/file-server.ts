import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'

export type Answer = (request: IncomingMessage, response: ServerResponse) => void

export const answerWith =
  (code: number, body = '', headers = {}): Answer =>
  (_request, response) =>
    void response.writeHead(code, headers).end(body)

export interface SendOptions {
  headers?: Record<string, string>
  /** Sends only this many bytes of the body, and then hangs up, or falls silent for good or until then. */
  cutAfter?: number
  after?: 'drop' | 'stall' | Promise<void>
}

/** Answers with `content`, or with the range of it that was asked for. */
export function sendFile(content: Buffer, { headers, cutAfter, after = 'drop' }: SendOptions = {}): Answer {
  return (request, response) => {
    const start = Number(/bytes=(\d+)-/.exec(request.headers.range ?? '')?.[1] ?? 0)
    if (start >= content.length)
      return void response.writeHead(416, { 'content-range': `bytes */${content.length}` }).end()
    const body = content.subarray(start)
    const range = start > 0 && { 'content-range': `bytes ${start}-${content.length - 1}/${content.length}` }
    response.writeHead(start > 0 ? 206 : 200, { 'content-length': body.length, ...range, ...headers })
    if (cutAfter === undefined) return void response.end(body)
    response.write(body.subarray(0, cutAfter), () => after === 'drop' && response.socket?.end())
    if (after instanceof Promise) void after.then(() => response.end(body.subarray(cutAfter)))
  }
}

/** A loopback server for the running test. Each request takes the next answer; the last one serves all the rest. */
export async function serve(...answers: Answer[]) {
  const requests: IncomingMessage[] = []
  const server = createServer((request, response) => {
    const answer = answers[requests.length] ?? answers.at(-1)!
    requests.push(request)
    answer(request, response)
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => {
    server.close()
    server.closeAllConnections()
  })
  const { port } = server.address() as AddressInfo
  return {
    url: `http://127.0.0.1:${port}`,
    port,
    server,
    requests,
    ranges: () => requests.map((one) => one.headers.range),
  }
}
