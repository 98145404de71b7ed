import type { Server } from 'node:http'
import { createAdaptorServer } from '@hono/node-server'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { protocol } from '@platform'
import { BUILD } from '@shared/build-settings'
import { Hono } from 'hono'
import { captionRoutes } from './caption-routes'
import { serveLocalFile } from './files-route'
import { signInRoutes, type VerifyLogin } from './sign-in-route'

/** Files, transcripts and pictures. The desktop layer hands these requests over for our own pages only. */
export const pageRoutes = new Hono()
  .get('/files', ({ req }) => serveLocalFile(req.raw))
  .route('/api/captions', captionRoutes)
  // Loaded when first asked for: its HTTP client would slow down every start.
  .get('/api/link-transcription/thumbnail', async ({ req }) =>
    (await import('./thumbnail-route')).serveThumbnail(req.raw),
  )
  .onError((error, context) => {
    OBS_LOGGER.error({
      event: 'server.request-failed',
      context: { route: context.req.path },
      extra: { error: String(error) },
    })
    return context.text('Internal Server Error', 500)
  })

/** Returns before the port is bound. If it cannot be, pages are still served: they do not come through it. */
export function initServer(port: number, verifyLogin?: VerifyLogin): Server {
  protocol.handleLocalServer((request) => pageRoutes.fetch(request))
  // Left to itself the adapter would replace the process's own Request and Response classes.
  const server = createAdaptorServer({ fetch: openRoutes(verifyLogin).fetch, overrideGlobalObjects: false }) as Server
  server.on('error', (error) => {
    OBS_LOGGER.error({
      event: 'server.listen-failed',
      context: { localServerPort: port },
      extra: { error: String(error) },
    })
  })
  return server.listen(port, '127.0.0.1', () => {
    OBS_LOGGER.info({ event: 'server.listening', context: { localServerPort: port } })
  })
}

/** What the port offers. Any program on this computer, and any web site that it shows, can reach it. */
function openRoutes(verifyLogin?: VerifyLogin): Hono {
  const routes = new Hono().use(async (context, next) => {
    // A web site can point its own name at this computer; the Host header then still bears that name.
    const isOwnName = /^(localhost|127\.0\.0\.1)(:\d+)?$/i.test(context.req.header('host') ?? '')
    return isOwnName ? next() : context.body(null, 403)
  })
  if (!CONFIG.isPacked && verifyLogin && URL.canParse(BUILD.websiteUrl)) {
    routes.route('/api/auth', signInRoutes(new URL(BUILD.websiteUrl).origin, verifyLogin))
  }
  return routes.all('*', (context) => context.body(null, context.req.path.startsWith('/api/auth') ? 404 : 403))
}
