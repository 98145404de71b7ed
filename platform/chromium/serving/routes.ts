import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import path from 'node:path'
import { fromPageAddress } from '@shared/page-address'
import type { StartOptions } from '../../types/app'
import type { FetchHandler, Protocol } from '../../types/services'
import { forwardToDevServer } from './dev-server'
import { answerWithHandler } from './fetch-handler'

/** The page that lives at "/", and at every route that it gives itself. */
export const HOME_PAGE = 'main.html'
export const DIALOG_PAGE = '@shell/dialog'

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** What lies at each address of the pages' origin. */
export class PageRoutes implements Protocol {
  private scheme?: FetchHandler
  private localServer?: FetchHandler

  handle(_scheme: 'quillmere', handler: FetchHandler): void {
    this.scheme = handler
  }

  handleLocalServer(handler: FetchHandler): void {
    this.localServer = handler
  }

  async answer(options: StartOptions, url: URL, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const original = fromPageAddress(url.pathname + url.search)
    if (original) {
      const handler = original.startsWith('http:') ? this.localServer : this.scheme
      return handler ? answerWithHandler(handler, original, request, response) : notFound(response)
    }
    if (url.pathname === `/${DIALOG_PAGE}`) {
      return sendFile(path.join(options.buildDir, 'platform'), '/dialog.html', request, response)
    }
    // The browser asks for this when a page names no icon, and makes it the window's.
    if (url.pathname === '/favicon.ico' && options.icon) {
      return sendFile(path.dirname(options.icon), path.basename(options.icon), request, response)
    }
    const isRoute = request.headers['sec-fetch-dest'] === 'document' && !url.pathname.endsWith('.html')
    const file = isRoute ? `/${HOME_PAGE}` : url.pathname
    if (options.devServerUrl) return forwardToDevServer(options.devServerUrl, file + url.search, request, response)
    return sendFile(path.join(options.buildDir, 'renderer'), file, request, response)
  }
}

async function sendFile(root: string, urlPath: string, request: IncomingMessage, response: ServerResponse) {
  let file: string
  let content: Buffer
  try {
    // Normalised as an absolute path first, so that no ".." is left to climb out of the root.
    file = path.join(root, path.normalize(decodeURIComponent(urlPath).replace(/^[/\\]*/, '/')))
    content = await readFile(file)
  } catch {
    return notFound(response)
  }
  response.writeHead(200, {
    'content-type': CONTENT_TYPES[path.extname(file)] ?? 'application/octet-stream',
    'content-length': content.length,
    // Bundles carry their content's hash in their name; kept, they are not compiled again at the next start.
    'cache-control': /^\/assets\/.+-[\w-]{8}\.\w+$/.test(urlPath) ? 'max-age=31536000, immutable' : 'no-cache',
  })
  response.end(request.method === 'HEAD' ? undefined : content)
}

function notFound(response: ServerResponse): void {
  response.writeHead(404).end()
}
