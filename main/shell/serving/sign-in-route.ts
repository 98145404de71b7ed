import { OBS_LOGGER } from '@main/core/logger'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'

/** Tells the windows of its outcome itself. */
export type VerifyLogin = (refreshToken: string | null) => Promise<unknown>

const LARGEST_BODY_BYTES = 64 * 1024

/** An uninstalled build owns no link scheme, so there the web site hands a sign-in over by this route. */
export function signInRoutes(allowedOrigin: string, verifyLogin: VerifyLogin): Hono {
  return new Hono()
    .use(async (context, next) => {
      if (context.req.header('origin') !== allowedOrigin) return context.text('Not allowed by CORS', 500)
      context.header('access-control-allow-origin', allowedOrigin)
      if (context.req.method !== 'OPTIONS') return next()
      return context.body(null, 200, {
        'access-control-allow-methods': 'POST',
        'access-control-allow-headers': 'content-type',
      })
    })
    .post('/login/callback', bodyLimit({ maxSize: LARGEST_BODY_BYTES }), async (context) => {
      OBS_LOGGER.info({ event: 'server.received-login-callback' })
      const token: unknown = (await context.req.json().catch(() => undefined))?.refreshToken
      await Promise.allSettled([verifyLogin(typeof token === 'string' ? token : null)])
      return context.body(null, 202)
    })
}
