import { OBS_LOGGER } from '@main/core/logger'
import { proxyRoutingService } from '@main/link/proxy/proxy-routing.service'
import { Agent } from 'undici'
import { INERT_HEADERS, UNKNOWN_CONTENT_TYPE } from './content-types'
import { isPrivateHostname, lookUpPublicOnly, PrivateAddressError, resolvesToPrivateAddress } from './public-address'

export const THUMBNAIL_TIMEOUT_MS = 15_000
export const LARGEST_THUMBNAIL_BYTES = 10 * 1024 * 1024
const MOST_REDIRECTS = 5

const REQUEST_HEADERS = {
  'user-agent': 'Quillmere/1.0',
  accept: 'image/avif,image/webp,image/apng,image/svg+xml,image/*,*/*;q=0.8',
}

/** How JPEG, PNG, GIF, WebP and AVIF files begin. */
const IMAGE_SIGNATURE = /^(\xff\xd8\xff|\x89PNG|GIF8|RIFF.{4}WEBP|.{4}ftypavif)/s

/** Checks again at the moment of connecting, since a name may answer differently the second time. */
const publicOnly = new Agent({ connect: { lookup: lookUpPublicOnly } })

/** Fetches a web link's picture for a page, which can reach no foreign address itself. */
export async function serveThumbnail(request: Request): Promise<Response> {
  const [url = '', ...surplus] = new URL(request.url).searchParams.getAll('url')
  if (surplus.length > 0) return empty(400)
  const timeLimit = new AbortController()
  const timer = setTimeout(() => timeLimit.abort(), THUMBNAIL_TIMEOUT_MS)
  try {
    const remote = await fetchThumbnail(url, timeLimit.signal)
    return remote.ok ? await passImage(remote) : empty(remote.status)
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
  let url = await parseThumbnailUrl(address)
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    const dispatcher = (await proxyRoutingService.getUndiciDispatcher(url)) ?? publicOnly
    const options = { headers: REQUEST_HEADERS, redirect: 'manual', signal, dispatcher }
    const remote = await fetch(url, options as unknown as RequestInit)
    const location = remote.status >= 300 && remote.status < 400 && remote.headers.get('location')
    if (!location) return remote
    url = await parseThumbnailUrl(location, url.href)
  }
  throw new Error('Too many redirects')
}

async function parseThumbnailUrl(address: string, base?: string): Promise<URL> {
  const url = URL.canParse(address, base) ? new URL(address, base) : undefined
  const isWeb = url?.protocol === 'http:' || url?.protocol === 'https:'
  if (!url || !isWeb || isPrivateHostname(url.hostname) || (await resolvesToPrivateAddress(url.hostname))) {
    throw new PrivateAddressError(address)
  }
  return url
}

async function passImage(remote: Response): Promise<Response> {
  const type = remote.headers.get('content-type') ?? UNKNOWN_CONTENT_TYPE
  const isDeclaredImage = /^image\/[^,]+$/i.test(type)
  if (!isDeclaredImage && type !== UNKNOWN_CONTENT_TYPE) throw new Error(`Not an image: ${type}`)
  const bytes = await readCapped(remote)
  if (!isDeclaredImage && !IMAGE_SIGNATURE.test(bytes.toString('latin1', 0, 12))) throw new Error('Not an image')
  const cacheControl = remote.headers.get('cache-control') ?? 'public, max-age=3600'
  return new Response(bytes, { headers: { ...INERT_HEADERS, 'content-type': type, 'cache-control': cacheControl } })
}

async function readCapped(remote: Response) {
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of remote.body ?? []) {
    size += chunk.length
    if (size > LARGEST_THUMBNAIL_BYTES) throw new Error('The image is too large')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}
