import type { Readable } from 'node:stream'

/** A read may end within a line, or within a character. Answers the function that hands over the last, open line. */
export function readLines(stream: Readable, onLines: ((lines: string) => void) | undefined): () => void {
  let open = Buffer.alloc(0)
  stream.on('data', (read: Buffer) => {
    // Some GPU back ends print lone dots while they load.
    if (open.length === 0 && read.length === 1 && read.toString() === '.') return
    const bytes = Buffer.concat([open, read])
    const whole = bytes.lastIndexOf('\n') + 1
    open = bytes.subarray(whole)
    if (whole > 0) onLines?.(bytes.toString('utf8', 0, whole))
  })
  return () => open.length > 0 && onLines?.(open.toString())
}
