import { CUSTOM_PROTOCOL_MEDIA } from '@shared/constants/custom-scheme'
import { withForwardSlashes } from './windows-path'

function decodeOrKeep(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

/** Takes a path, a file address or a media address, and answers the path with forward slashes and a leading one. */
function normalizeMediaProtocolPath(text: string): string {
  const isAddress = /^file:\/\//i.test(text) || text.startsWith(`${CUSTOM_PROTOCOL_MEDIA}/`)
  const path = withForwardSlashes(isAddress ? decodeOrKeep(new URL(text).pathname) : text)
  return path.startsWith('/') ? path : `/${path}`
}

/** Decoding the address's path gives the file's path back, also when a name holds "%", "#" or "?". */
export function toCustomProtocolMediaUrl(filePath?: string | null): string {
  const text = filePath?.trim()
  if (!text) return ''
  const address = new URL(CUSTOM_PROTOCOL_MEDIA)
  address.pathname = normalizeMediaProtocolPath(text).replace(/[%\\\t\n\r]/g, encodeURIComponent)
  return address.href
}
