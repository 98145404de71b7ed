/** The origin of the main window's page. It never changes, so what pages have stored survives. */
export const PAGE_HOST = 'quillmere.localhost'
export const PAGE_ORIGIN = `http://${PAGE_HOST}`

const SCHEME = /^quillmere:\/\//i
const LOCAL_SERVER = /^http:\/\/(?:localhost|127\.0\.0\.1):(?=\d+(?:[/?#]|$))/i
const SCHEME_PATH = '/@scheme/'
const LOCAL_SERVER_PATH = '/@local/'

/**
 * The address to give an element, a worklet or `fetch` for a "quillmere://" or local-server address; others pass
 * unchanged. The answer has no origin, because windows with a storage partition have one of their own.
 */
export function toPageAddress(address: string): string {
  return address.replace(SCHEME, SCHEME_PATH).replace(LOCAL_SERVER, LOCAL_SERVER_PATH)
}

/** The way back, from a path with its query. Undefined for the pages' own files and routes. */
export function fromPageAddress(path: string): string | undefined {
  if (path.startsWith(SCHEME_PATH)) return `quillmere://${path.slice(SCHEME_PATH.length)}`
  const local = `http://localhost:${path.slice(LOCAL_SERVER_PATH.length)}`
  return path.startsWith(LOCAL_SERVER_PATH) && LOCAL_SERVER.test(local) ? local : undefined
}
