import { OBS_LOGGER } from '@main/core/logger'
import { proxyRoutingService } from '@main/network/proxy-routing.service'
import { Agent } from 'undici'
import { passImage } from './picture'
import { isPrivateHostname, lookUpPublicOnly, PrivateAddressError } from './public-address'

export const THUMBNAIL_TIMEOUT_MS = 15_000
const MOST_REDIRECTS = 5

const REQUEST_HEADERS = {
  'user-agent': 'Quillmere/1.0',
  accept: 'image/avif,image/webp,image/apng,image/svg+xml,image/*,*/*;q=0.8',
}

/** The browser keeps it: a site is asked once, not whenever somebody looks at the list. */
const KEPT = 'private, max-age=31536000, immutable'

/** A name is looked up only where no proxy does that: nobody else is to learn it, and it may be blocked here. */
const publicOnly = new Agent({ connect: { lookup: lookUpPublicOnly } })

/** Fetches a web link's picture for a page, which can reach no foreign address itself. */
export async function serveThumbnail(request: Request): Promise<Response> {
  const [url = '', ...surplus] = new URL(request.url).searchParams.getAll('url')
  if (surplus.length > 0) return empty(400)
  const timeLimit = new AbortController()
  const timer = setTimeout(() => timeLimit.abort(), THUMBNAIL_TIMEOUT_MS)
  try {
    const remote = await fetchThumbnail(url, timeLimit.signal)
    if (!remote.ok) return empty(remote.status)
    const picture = await passImage(remote)
    picture.headers.set('cache-control', KEPT)
    return picture
  } catch (error) {
    if ([error, (error as Error).cause].some((reason) => reason instanceof PrivateAddressError)) return empty(400)
    const { aborted } = timeLimit.signal
    OBS_LOGGER.warn({
      event: 'link-transcription.thumbnail.fetch-failed',
      message: 'Failed to proxy link transcription thumbnail',
      context: { url, timeoutMs: THUMBNAIL_TIMEOUT_MS, aborted },
      extra: { error: String(error) },
    })
    return empty(aborted ? 504 : 502)
  } finally {
    clearTimeout(timer)
    // Lets go of whatever body was not read to its end.
    timeLimit.abort()
  }
}

const empty = (status: number) => new Response(null, { status })

/** Follows redirects by hand, so that every address on the way is checked. */
async function fetchThumbnail(address: string, signal: AbortSignal): Promise<Response> {
  let url = parseThumbnailUrl(address)
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    const dispatcher = (await proxyRoutingService.getUndiciDispatcher(url)) ?? publicOnly
    const options = { headers: REQUEST_HEADERS, redirect: 'manual', signal, dispatcher }
    const remote = await fetch(url, options as unknown as RequestInit)
    const location = remote.status >= 300 && remote.status < 400 && remote.headers.get('location')
    if (!location) return remote
    url = parseThumbnailUrl(location, url.href)
  }
  throw new Error('Too many redirects')
}

function parseThumbnailUrl(address: string, base?: string): URL {
  const url = URL.canParse(address, base) ? new URL(address, base) : undefined
  const isWeb = url?.protocol === 'http:' || url?.protocol === 'https:'
  if (!url || !isWeb || isPrivateHostname(url.hostname)) throw new PrivateAddressError(address)
  return url
}
