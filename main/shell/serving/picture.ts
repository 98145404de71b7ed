import { INERT_HEADERS, UNKNOWN_CONTENT_TYPE } from './content-types'

export const LARGEST_PICTURE_BYTES = 10 * 1024 * 1024

/** How JPEG, PNG, GIF, WebP and AVIF files begin. */
const IMAGE_SIGNATURE = /^(\xff\xd8\xff|\x89PNG|GIF8|RIFF.{4}WEBP|.{4}ftypavif)/s

/** Passes on what another server calls a picture, or what begins like one. Anything else fails. */
export async function passImage(remote: Response): Promise<Response> {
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
    if (size > LARGEST_PICTURE_BYTES) throw new Error('The image is too large')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}
