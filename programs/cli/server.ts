/*
 * Lets other programs hand commands to this one over HTTP on 127.0.0.1. A request must pass the
 * token check before its route is looked at, so even the health check needs the token. A body for
 * /exec is read up to a limit and parsed, then run through `routes.run`. Results leave through
 * `routes.write`, and the HTTP answer carries a status alone.
 */
import { createHash, timingSafeEqual } from 'node:crypto'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { parseRecord } from '@shared/utils/parse-record'
import { readRequest, runRequest } from './requests'

interface Routes {
  run(command: string, mode: string, options: Record<string, string>): Promise<string>
  write(line: string): void
  /** Resolves when nothing borrowed is left. */
  close(): Promise<void>
}

/** A dictation of hours is shorter. */
const LONGEST_BODY = 2 ** 24

/**
 * `timingSafeEqual` throws on inputs of different length, and digests have one length whatever the
 * header holds, even when it is absent.
 */
const digest = (text: string) => createHash('sha256').update(text).digest()

async function readBody(request: IncomingMessage): Promise<Record<string, unknown> | undefined> {
  const chunks: Buffer[] = []
  let length = 0
  for await (const chunk of request) {
    length += chunk.length
    // Checked before the chunk is kept: exactly 2 ** 24 bytes still pass, one more ends in a 400.
    if (length > LONGEST_BODY) return undefined
    chunks.push(chunk)
  }
  return parseRecord(Buffer.concat(chunks))
}

/** Takes commands on the loopback address from whoever knows the token. Their results are lines of the output. */
export function serve(port: number, token: string, routes: Routes): Promise<void> {
  const expected = digest(`Bearer ${token}`)
  const answer = (response: ServerResponse, code: number, status: string) =>
    response.writeHead(code, { 'Content-Type': 'application/json' }).end(JSON.stringify({ status }))

  const server = createServer(async (request, response) => {
    if (!timingSafeEqual(digest(request.headers.authorization ?? ''), expected)) {
      return answer(response, 401, 'unauthorized')
    }
    const route = `${request.method} ${request.url}`
    if (route === 'GET /health') return answer(response, 200, 'ok')
    if (route === 'POST /shutdown') {
      // Exiting waits for `finish`, since an earlier exit could cut off the answer.
      await routes.close()
      answer(response, 200, 'ok').once('finish', () => process.exit(0))
      return response
    }
    if (route !== 'POST /exec') return answer(response, 404, 'unknown')
    // Whoever breaks off in the middle has asked for nothing.
    const body = await readBody(request).catch(() => undefined)
    const batch = body && readRequest(body)
    if (!batch) return answer(response, 400, 'invalid')
    // Sent before the work starts, so 200 means accepted, not done; `requestId` ties the later
    // lines to their request.
    answer(response, 200, 'ok')
    const { requestId } = body
    await runRequest(batch, routes.run, (result) => routes.write(`RESULT:${JSON.stringify({ requestId, ...result })}`))
    return response
  })
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve)
  })
}
