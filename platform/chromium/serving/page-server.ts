import { randomBytes, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { PAGE_HOST, PAGE_ORIGIN } from '@shared/page-address'
import type { WebSocket, WebSocketServer } from 'ws'
import type { HostLog } from '../../common/app-events'
import type { StartOptions } from '../../types/app'
import { SOCKET_PATH, STORED_PATH } from '../controls'
import type { PageStorage } from '../page-storage'
import { tunnelToDevServer } from './dev-server'
import type { PageRoutes } from './routes'

export const BLANK_PATH = '/@shell/blank-'
const COOKIE = 'shell'
const LARGEST_MESSAGE = 2 ** 31 - 1

export interface WindowDoor {
  /** Takes the socket of one load of the window's page. */
  take(socket: WebSocket, loadId: string): void
  /** The browser has lost the server's cookie, as it does when its network process ends. */
  renewCookie(): void
}

const isOurHost = (host: string) => host === PAGE_HOST || host.endsWith(`.${PAGE_HOST}`)

/**
 * The browser's proxy for every address. It answers the pages' own origin and refuses the rest, so pages reach
 * nothing else. Other programs can connect to its port, but lack the cookie that only our browser is given.
 */
export class PageServer {
  readonly cookie = { name: COOKIE, value: randomBytes(24).toString('hex') }
  /** By the key of each window. */
  readonly doors = new Map<string, WindowDoor>()
  private readonly server = createServer({ keepAliveTimeout: 0 })
  private sockets?: Promise<WebSocketServer>

  static async listen(
    options: StartOptions,
    routes: PageRoutes,
    storage: PageStorage,
    log: HostLog,
  ): Promise<PageServer> {
    const pages = new PageServer(options, routes, storage, log)
    await once(pages.server.listen(0, '127.0.0.1'), 'listening')
    return pages
  }

  private constructor(
    private readonly options: StartOptions,
    private readonly routes: PageRoutes,
    readonly storage: PageStorage,
    log: HostLog,
  ) {
    this.server.on('request', (request, response) =>
      this.answer(request, response).catch((error) => {
        // A player that seeks drops its request halfway; that is no failure.
        if (error?.code !== 'ERR_STREAM_PREMATURE_CLOSE') log.log('error', 'serve', 'A page was not answered', error)
        if (response.headersSent) response.destroy()
        else response.writeHead(500).end()
      }),
    )
    this.server.on('connect', (request, socket) => this.tunnel(request, socket))
    this.server.on('upgrade', (request, socket, head) => this.upgrade(request, socket, head))
  }

  get port(): number {
    return (this.server.address() as AddressInfo).port
  }

  close(): void {
    this.server.close().closeAllConnections()
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = addressOf(request)
    if (url?.pathname.startsWith(BLANK_PATH)) {
      void this.socketServer()
      // The window keeps the empty page that it begins with.
      response.writeHead(204).end()
    } else if (url && this.isFromOurPages(request)) {
      if (url.pathname === STORED_PATH) {
        response.writeHead(200, { 'cache-control': 'no-store' }).end(JSON.stringify(this.storage.get(url.host)))
        return
      }
      await this.routes.answer(this.options, url, request, response)
    } else {
      response.writeHead(403).end()
    }
  }

  /** A browser sends a WebSocket through its proxy as a tunnel. Ours lead back into this server. */
  private tunnel(request: IncomingMessage, socket: Duplex): void {
    socket.on('error', () => socket.destroy())
    const [host = '', port] = (request.url ?? '').split(':')
    if (isOurHost(host) && port === '80') {
      socket.write('HTTP/1.1 200 Connection Established\r\n\r\n')
      this.server.emit('connection', socket)
    } else refuse(socket)
  }

  private async upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    socket.on('error', () => socket.destroy())
    const url = addressOf(request)
    const door = this.doors.get(url?.searchParams.get('key') ?? '')
    const isOurs = this.isFromOurPages(request)
    if (!isOurs) door?.renewCookie()
    if (!url || !isOurs || request.headers.origin !== url.origin) return refuse(socket)
    if (url.pathname !== SOCKET_PATH) {
      const { devServerUrl } = this.options
      return devServerUrl ? tunnelToDevServer(devServerUrl, request, socket) : refuse(socket)
    }
    if (!door) return refuse(socket)
    const sockets = await this.socketServer()
    sockets.handleUpgrade(request, socket, head, (opened) => door.take(opened, url.searchParams.get('load') ?? ''))
  }

  /** Loaded while the browser is starting, not before it. */
  private socketServer(): Promise<WebSocketServer> {
    this.sockets ??= import('ws').then((ws) => new ws.WebSocketServer({ noServer: true, maxPayload: LARGEST_MESSAGE }))
    return this.sockets
  }

  private isFromOurPages({ headers }: IncomingMessage): boolean {
    const sent = new RegExp(`(?:^|; )${COOKIE}=([0-9a-f]{48})(?:;|$)`).exec(headers.cookie ?? '')?.[1]
    return sent !== undefined && timingSafeEqual(Buffer.from(sent), Buffer.from(this.cookie.value))
  }
}

/** The address asked for, when it is one of ours. */
function addressOf(request: IncomingMessage): URL | undefined {
  const url = URL.parse(request.url ?? '', request.headers.host ? `http://${request.headers.host}` : PAGE_ORIGIN)
  return url?.protocol === 'http:' && isOurHost(url.host) ? url : undefined
}

function refuse(socket: Duplex): void {
  socket.end('HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n')
}
