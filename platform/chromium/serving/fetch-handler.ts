import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { toPageAddress } from '@shared/page-address'
import type { FetchHandler } from '../../types/services'

/**
 * A player keeps an open range's connection for as long as it lives, and six players would take all that the browser
 * allows one origin. Given a piece that fits its buffer, it lets go and asks again when it needs more.
 */
const MEDIA_PIECE_BYTES = 512 * 1024

/** The request is put to the handler as one from its own origin, and the page server's cookie is none of its business. */
const WITHHELD = new Set(['cookie', 'host', 'origin', 'proxy-connection', 'referer'])

export async function answerWithHandler(
  handler: FetchHandler,
  address: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const answer = await handler(toFetchRequest(address, request))
  const headers = Object.fromEntries(answer.headers)
  if (headers.location) headers.location = toPageAddress(headers.location)
  // The browser's cache would keep a copy of every recording, and would fetch on past the piece by itself.
  if (answer.status === 206) headers['cache-control'] = 'no-store'
  // A served file is data: were it opened as a page, it must not run with the rights of ours.
  if (/document|frame|embed|object/.test(String(request.headers['sec-fetch-dest']))) {
    headers['content-security-policy'] = 'sandbox'
  }
  response.writeHead(answer.status, headers)
  if (answer.body) await pipeline(answer.body, response)
  else response.end()
}

function toFetchRequest(address: string, request: IncomingMessage): Request {
  const headers = new Headers({ host: new URL(address).host })
  for (const [name, value] of Object.entries(request.headers)) {
    if (typeof value === 'string' && !WITHHELD.has(name)) headers.set(name, value)
  }
  const openStart = /^bytes=(\d+)-$/.exec(headers.get('range') ?? '')?.[1]
  if (openStart && /^(audio|video)$/.test(headers.get('sec-fetch-dest') ?? '')) {
    headers.set('range', `bytes=${openStart}-${Number(openStart) + MEDIA_PIECE_BYTES - 1}`)
  }
  const { method } = request
  const body = method === 'GET' || method === 'HEAD' ? undefined : Readable.toWeb(request)
  return new Request(address, { method, headers, body, duplex: 'half' } as RequestInit)
}
