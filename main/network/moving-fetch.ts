import { ReadableStream } from 'node:stream/web'

const PIECE_BYTES = 64 * 1024
/** What the system has taken for sending leaves at this pace at least, without a word about it. */
const SLOWEST_BYTES_PER_MS = 16
const SEND_BUFFER_BYTES = 4 * 1024 * 1024

async function encode(body: RequestInit['body']) {
  if (body === undefined || body === null) return undefined
  const encoded = new Response(body)
  return { bytes: new Uint8Array(await encoded.arrayBuffer()), type: encoded.headers.get('content-type') }
}

/**
 * A `fetch` whose limit counts standstill: each piece that leaves or arrives starts it anew, so that a slow line is no
 * failure and a silent server is one. It completes with the whole answer.
 */
export async function fetchWhileMoving(
  url: string,
  { body, headers: given, ...options }: RequestInit,
  standstillMs: number,
): Promise<Response> {
  const ending = new AbortController()
  const expire = () => ending.abort()
  let timer = setTimeout(expire, standstillMs)
  const moved = (moreMs = 0) => {
    clearTimeout(timer)
    timer = setTimeout(expire, standstillMs + moreMs)
  }
  const content = await encode(body)
  const headers = new Headers(given)
  async function* pieces({ bytes }: { bytes: Uint8Array }) {
    for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
      yield bytes.subarray(start, start + PIECE_BYTES)
      moved()
    }
    moved(Math.min(bytes.length, SEND_BUFFER_BYTES) / SLOWEST_BYTES_PER_MS)
  }
  if (content?.type && !headers.has('content-type')) headers.set('content-type', content.type)
  // Unlike a mere stream, a blob can be sent once more, should the server redirect it.
  const sent =
    content && Object.assign(new Blob([content.bytes]), { stream: () => ReadableStream.from(pieces(content)) })
  const request = { ...options, headers, signal: ending.signal, body: sent }
  try {
    const response = await fetch(url, request)
    const answer: Uint8Array[] = []
    for await (const piece of response.body ?? []) {
      moved()
      answer.push(piece)
    }
    const { status, statusText } = response
    const text = answer.length > 0 ? Buffer.concat(answer) : null
    return new Response(text, { status, statusText, headers: response.headers })
  } finally {
    clearTimeout(timer)
  }
}
