/*
 * Passes the page's HTTP requests and WebSocket upgrades on to the development server, leaving the
 * cookie out of both.
 */
import { once } from 'node:events'
import { request as httpRequest, type IncomingMessage, type ServerResponse } from 'node:http'
import { connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { pipeline } from 'node:stream/promises'

export async function forwardToDevServer(
  devServerUrl: string,
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const forwarded = httpRequest(devServerUrl, { path, method: request.method, headers: withoutCookie(request) })
  // A connection error makes once reject, so the caller of this function gets it.
  const [answer] = (await once(request.pipe(forwarded), 'response')) as [IncomingMessage]
  await pipeline(answer, response.writeHead(answer.statusCode ?? 502, answer.headers))
}

/** The WebSocket on which the development server announces edits. */
export function tunnelToDevServer(devServerUrl: string, request: IncomingMessage, socket: Duplex): void {
  const { hostname, port } = new URL(devServerUrl)
  // The URL keeps the brackets of an IPv6 host, which connect does not take: [::1] becomes ::1.
  const upstream = connect(Number(port), hostname.replace(/^\[|\]$/g, ''))
  const headers = Object.entries(withoutCookie(request)).map(([name, value]) => `${name}: ${value}\r\n`)
  // Node has already parsed the request's head off the socket, so it is written out again; the
  // answer to the upgrade then flows back unchanged.
  upstream.write(`GET ${request.url} HTTP/1.1\r\n${headers.join('')}\r\n`)
  // Either end hanging up is the ordinary way for this to finish.
  pipeline(socket, upstream, socket).catch(() => {})
}

function withoutCookie({ headers: { cookie, ...others } }: IncomingMessage) {
  return others
}
