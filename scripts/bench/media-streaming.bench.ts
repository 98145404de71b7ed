/*
 * Compares how fast a large file comes through the application's scheme handler and through a
 * plain Node stream. Both listeners read the same file and take turns behind a fresh local server
 * in this very process, where `speedOf` asks for one range after another. The results are speeds,
 * so more is better and the target is a lowest ratio. The temporary folder has to be named in the
 * environment before the handler is imported, and it is removed at the end.
 */
import { once } from 'node:events'
import { createReadStream, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, get, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { finished } from 'node:stream/promises'
import { pathToFileURL } from 'node:url'
import { answerWithHandler } from '@platform/chromium/serving/fetch-handler'
import { millisecondsOf, report, sideBySide } from './measure'

const MB = 1024 * 1024
const FILE_MB = 256
/** What a player is given at a time. */
const RANGE_MB = 4

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = folder
const { handleSchemeRequest } = await import('@main/shell/serving/custom-scheme')

const file = join(folder, 'data', 'long.wav')
// The new temporary folder starts empty and nothing here makes its `data` folder, so this write
// must stay after the import above.
writeFileSync(file, Buffer.alloc(FILE_MB * MB, 1))

const ours: RequestListener = (request, response) =>
  answerWithHandler(handleSchemeRequest, `quillmere://media${pathToFileURL(file).pathname}`, request, response)

const bare: RequestListener = (request, response) => {
  // "bytes=0-4194303" becomes 0 and 4194303. Both HTTP ranges and `createReadStream` include the
  // end, so nothing is added or taken off.
  const [start, end] = String(request.headers.range).slice('bytes='.length).split('-').map(Number)
  createReadStream(file, { start, end }).pipe(response.writeHead(206))
}

/** Megabytes a second. */
async function speedOf(listener: RequestListener): Promise<number> {
  const server = createServer(listener).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const milliseconds = await millisecondsOf(async () => {
    // 256 MB in pieces of 4 MB makes 64 requests, each sent after the one before has ended. The
    // last asks for bytes 264241152 to 268435455, the final byte of the file.
    for (let start = 0; start < FILE_MB * MB; start += RANGE_MB * MB) {
      const headers = { range: `bytes=${start}-${start + RANGE_MB * MB - 1}` }
      const [answer] = await once(get({ host: '127.0.0.1', port, headers }), 'response')
      if (answer.statusCode !== 206) throw new Error(`The range was answered with ${answer.statusCode}`)
      // The content is thrown away, but it has to be read: an answer that nobody reads stays
      // paused and would not finish.
      await finished(answer.resume())
    }
  })
  server.close()
  return FILE_MB / (milliseconds / 1000)
}

try {
  const speeds = await sideBySide(
    5,
    () => speedOf(ours),
    () => speedOf(bare),
  )
  report('media streamed in byte ranges', { ...speeds, unit: 'MB/s', ratioAtLeast: 0.8 })
} finally {
  rmSync(folder, { recursive: true })
}
