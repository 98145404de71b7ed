import { createHash } from 'node:crypto'
import { open } from 'node:fs/promises'

const SAMPLE_BYTES = 8192

/** Tells files apart by their size, beginning and end, so that a film costs no more than a note. */
export async function getFileContentFingerprint(path: string): Promise<string> {
  const file = await open(path)
  try {
    const { size } = await file.stat()
    const head = Buffer.alloc(Math.min(SAMPLE_BYTES, size))
    const tail = Buffer.alloc(Math.min(SAMPLE_BYTES, size - head.length))
    await file.read(head, 0, head.length, 0)
    await file.read(tail, 0, tail.length, size - tail.length)
    return createHash('sha256').update(`size:${size}`).update(head).update(tail).digest('hex')
  } finally {
    await file.close()
  }
}
