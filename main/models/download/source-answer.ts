/*
 * Requests a file with `fetch` and gathers from the response headers what the source declares
 * about the whole file: its size, digest and revision. `createRequestWithRedirects` goes from
 * address to address, carrying along a digest met on the way, and hands back the first answer that
 * is not a redirect, with its body unread and its status unjudged. The caller judges it, and
 * `refusalOf` turns a refusal into an error, for which the body must not be locked by another
 * reader.
 */
import { HEADER_SHA256_KEYS } from '@shared/models/manifest'
import { DownloadErrorKind } from '@shared/types/download'
import { DownloadError, kindOfStatus } from './failures'

const REDIRECT_STATUS_CODES = [301, 302, 303, 307, 308]
const MAX_REDIRECTS = 5
const ERROR_TEXT_LENGTH = 300

/** A source's answer, and what it declares about the whole file. */
export interface SourceAnswer {
  response: Response
  totalBytes?: number
  sha256?: string
  /** Changes when the file does. */
  revision?: string
}

/**
 * The order of `names` is the order of preference. Quotes around a value go, so `"abc"` gives
 * `abc`, and a header that is blank after that counts as absent.
 */
export function readHeaderValue(headers: Headers, names: readonly string[]): string | undefined {
  return names.map((name) => headers.get(name)?.trim().replace(/^"|"$/g, '')).find(Boolean)
}

/**
 * Zero, a negative number and text without leading digits, such as `*`, all mean that nothing was
 * declared.
 */
export function parsePositiveInteger(text: string | null | undefined): number | undefined {
  const value = Number.parseInt(text ?? '', 10)
  return value > 0 ? value : undefined
}

export function isWebPage(response: Response): boolean {
  return /^(text\/html|application\/xhtml)/i.test(response.headers.get('content-type') ?? '')
}

/** Where in the file the body of a partial answer begins. */
export function rangeStartOf(response: Response): number {
  // `bytes 500-999/1000` gives 500. Without a usable header the result is NaN, which equals no
  // offset, so a comparison with the expected start fails.
  return Number(/(\d+)-/.exec(response.headers.get('content-range') ?? '')?.[1])
}

const parseTotalBytesFromContentRange = (range: string | null) => parsePositiveInteger(range?.split('/')[1])

function resolveTotalBytesFromResponse({ headers, status }: Response): number | undefined {
  const total = parseTotalBytesFromContentRange(headers.get('content-range'))
  // The length of a compressed body, or of an error text, says nothing about the file.
  const isEncoded = (headers.get('content-encoding') ?? 'identity') !== 'identity'
  // A partial answer's content-length covers only the part sent, so it is read for status 200
  // alone.
  return total ?? (status === 200 && !isEncoded ? parsePositiveInteger(headers.get('content-length')) : undefined)
}

/** Follows redirects by hand, because the model hub declares a file's digest on the redirect. */
export async function createRequestWithRedirects(
  url: string,
  headers: Record<string, string>,
  signal: AbortSignal,
): Promise<SourceAnswer> {
  let address = new URL(url)
  let hubDigest: string | undefined
  for (let redirects = 0; ; redirects++) {
    // Checked at each hop, since a redirect can name another scheme.
    if (!/^https?:$/.test(address.protocol)) {
      throw new DownloadError(DownloadErrorKind.SourceUnavailable, `Not a web address: ${address}`)
    }
    const response = await fetch(address, { headers, signal, redirect: 'manual' })
    // The first digest found is kept through later hops.
    hubDigest ??= /\b[0-9a-f]{64}\b/.exec(response.headers.get('x-linked-etag') ?? '')?.[0]
    const location = response.headers.get('location')
    if (!location || !REDIRECT_STATUS_CODES.includes(response.status)) {
      return {
        response,
        totalBytes: resolveTotalBytesFromResponse(response),
        sha256: readHeaderValue(response.headers, HEADER_SHA256_KEYS) ?? hubDigest,
        revision: hubDigest ?? readHeaderValue(response.headers, ['etag', 'last-modified']),
      }
    }
    await response.body?.cancel()
    // Five redirects are followed; a sixth fails, after six requests.
    if (redirects === MAX_REDIRECTS) throw new DownloadError(DownloadErrorKind.Unknown, 'Too many redirects')
    // A relative location is resolved against the address that sent it.
    address = new URL(location, address)
  }
}

export async function refusalOf(response: Response): Promise<DownloadError> {
  // One chunk is enough for a reason and spares loading a long body. The markup of a web page
  // would tell the user nothing.
  const beginning = isWebPage(response) ? undefined : (await response.body?.getReader().read())?.value
  const reason = new TextDecoder().decode(beginning).trim().slice(0, ERROR_TEXT_LENGTH)
  const message = `Request failed with status code ${response.status}${reason && `: ${reason}`}`
  return new DownloadError(kindOfStatus(response.status), message, response.status)
}
