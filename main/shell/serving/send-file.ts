/*
 * Answers HTTP requests for a file on disk, with validators, byte ranges and a body that is read
 * as the page takes it. `sendFile` settles the status first, trying 304, then 416, then 206 or
 * 200, and hands the chosen range to `streamOf`. `onEnd` hears one outcome, from `withoutBody` or
 * from the stream. A file that cannot be examined rejects before that, and `onEnd` then hears
 * nothing.
 */
import { constants } from 'node:fs'
import { access, type FileHandle, open, stat } from 'node:fs/promises'
import { INERT_HEADERS } from './content-types'

/** Both ends are inclusive. */
interface ByteRange {
  start: number
  end: number
}

/** How a body ended: read to its end, given up by the page, or broken by this error. */
export type SendOutcome = 'sent' | 'aborted' | Error

const CHUNK_BYTES = 1024 * 1024

/**
 * Gives `undefined` when the whole file is wanted. Of 1000 bytes, `bytes=200-` means 200 to 999,
 * `bytes=-300` means 700 to 999, and `bytes=900-5000` is cut to 999. `bytes=1000-` is invalid, as
 * are a list of ranges and any range of an empty file.
 */
export function parseRangeHeader(header: string | null, size: number): ByteRange | 'invalid' | undefined {
  if (!header) return undefined
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header.trim()) ?? []
  if (!first && !last) return 'invalid'
  const start = first ? Number(first) : Math.max(size - Number(last), 0)
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start <= end ? { start, end } : 'invalid'
}

/** Streams a file, or the range of it that is asked for. The caller has decided that the file may be served. */
export async function sendFile(
  request: Request,
  filePath: string,
  contentType: string,
  onEnd: (outcome: SendOutcome) => void = () => {},
): Promise<Response> {
  const [{ size, mtime, mtimeMs }] = await Promise.all([stat(filePath), access(filePath, constants.R_OK)])
  const etag = `"${size.toString(16)}-${mtimeMs.toString(16)}"`
  const lastModified = mtime.toUTCString()
  const headers = new Headers({
    ...INERT_HEADERS,
    'accept-ranges': 'bytes',
    'content-type': contentType,
    'cache-control': 'no-cache',
    etag,
    'last-modified': lastModified,
  })
  const withoutBody = (status: number) => {
    onEnd('sent')
    return new Response(null, { status, headers })
  }
  if (isUnchanged(request.headers, etag, lastModified)) return withoutBody(304)

  // A piece of the new file must not be joined to pieces of an older one.
  const isSameFile = [null, etag, lastModified].includes(request.headers.get('if-range'))
  // When `if-range` names another version, the range is dropped and the whole file goes out with
  // 200.
  const range = isSameFile ? parseRangeHeader(request.headers.get('range'), size) : undefined
  if (range === 'invalid') {
    headers.set('content-range', `bytes */${size}`)
    return withoutBody(416)
  }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  const status = range ? 206 : 200
  headers.set('content-length', String(end - start + 1))
  if (range) headers.set('content-range', `bytes ${start}-${end}/${size}`)
  // An empty file has `end` at -1 and a length of 0. Streamed, its first read would return nothing
  // and count as an error.
  if (request.method === 'HEAD' || size === 0) return withoutBody(status)
  return new Response(streamOf(filePath, { start, end }, onEnd), { status, headers })
}

function isUnchanged(asked: Headers, etag: string, lastModified: string): boolean {
  const known = asked.get('if-none-match')
  if (known) return known.split(',').some((tag) => tag.trim().replace(/^W\//, '') === etag)
  // A missing date parses to NaN, and comparing with NaN gives false, so the file is then sent.
  return Date.parse(asked.get('if-modified-since') ?? '') >= Date.parse(lastModified)
}

/** Opens the file at the first read, so that a body which nobody reads holds nothing. */
function streamOf(filePath: string, { start, end }: ByteRange, onEnd: (outcome: SendOutcome) => void) {
  let opening: Promise<FileHandle> | undefined
  let position = start
  let hasEnded = false
  const finish = async (outcome: SendOutcome) => {
    // Completion, failure and cancelling can overlap; the first one decides the outcome and closes
    // the file.
    if (hasEnded) return
    hasEnded = true
    onEnd(outcome)
    await opening?.then((file) => file.close()).catch(() => {})
  }
  // The high-water mark of 0 stops the stream from pulling a chunk before somebody reads.
  return new ReadableStream<Uint8Array>(
    {
      async pull(controller) {
        try {
          opening ??= open(filePath)
          // This memory is not zeroed, so after a short read just the part that was filled may be
          // passed on.
          const chunk = Buffer.allocUnsafeSlow(Math.min(CHUNK_BYTES, end - position + 1))
          const { bytesRead } = await (await opening).read(chunk, 0, chunk.length, position)
          if (bytesRead === 0) throw new Error('The file became shorter while it was being sent')
          position += bytesRead
          controller.enqueue(chunk.subarray(0, bytesRead))
          if (position <= end) return
          controller.close()
          await finish('sent')
        } catch (error) {
          await finish(error as Error)
          throw error
        }
      },
      cancel: () => finish('aborted'),
    },
    { highWaterMark: 0 },
  )
}

export async function isRegularFile(path: string): Promise<boolean> {
  return (await stat(path).catch(() => undefined))?.isFile() ?? false
}
