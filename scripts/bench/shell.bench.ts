/*
 * Sets the application's start, idle memory, request round trip and streaming beside plain
 * counterparts made of a browser, Node and one small local server. A first run of the application
 * only tells where its audio folder lies, so that the file to stream can be written there. The
 * starts are then timed with the application closed between them. After that it is started once
 * more and stays up for the remaining figures, whose scripts are sent to both pages as text.
 */
import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createReadStream, mkdirSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { findBrowser } from '@platform/chromium/browser/command'
import { toPageAddress } from '@shared/page-address'
import type { AppConfig } from '@shared/types/config'
import { chromium, type Page } from 'playwright-core'
import { WebSocketServer } from 'ws'
import { createApp, type TestApp } from '../../tests/support/app'
import { openBareWindow } from './bare-browser'
import { millisecondsOf, report, sideBySide } from './measure'
import { megabytesOf } from './processes'

const MB = 1024 * 1024
const FILE_MB = 256
const PIECE_MB = 4

/** The bare equivalent of everything: a page that asks once, byte ranges of one file, and a socket that echoes. */
async function startBareServer(file: string): Promise<{ server: Server; address: string }> {
  const server = createServer((request, response) => {
    // "bytes=0-4194303" gives NaN for the whole match, which is skipped, and then 0 and 4194303.
    // Without a range both stay undefined and the request gets the page instead. The path does not
    // matter for a range, which is why "/file" works.
    const [, start, end] = /(\d+)-(\d+)/.exec(request.headers.range ?? '')?.map(Number) ?? []
    if (start === undefined || end === undefined) {
      // An event of our own, sent when the page's script makes its request. It marks a page that
      // has loaded and run, where "request" would already fire for the page itself.
      if (request.url === '/ask') server.emit('asked')
      response.setHeader('content-type', 'text/html').end('<script>fetch("/ask")</script>')
    } else createReadStream(file, { start, end }).pipe(response.writeHead(206, { 'content-length': end - start + 1 }))
  })
  // The socket shares the port of the page, so the page can derive its address from its own.
  new WebSocketServer({ server }).on('connection', (socket) => socket.on('message', (data) => socket.send(`${data}`)))
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return { server, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` }
}

/** Until the log holds this event. */
async function ourStart(app: TestApp, event: string): Promise<number> {
  // The output keeps the lines of earlier starts, so the search begins where this start begins.
  // Otherwise the second round would find the event of the first and end at once.
  const from = app.output.length
  const ms = await millisecondsOf(async () => {
    app.process = app.spawn([])
    // The log is looked at every 2 ms or so, which is also about how late the figure can be.
    while (!app.output.includes(event, from)) await sleep(2)
  })
  // Outside the measured time. The quit is awaited, so that the next start does not meet this one
  // still running.
  await sleep(500)
  await app.quit()
  return ms
}

async function bareStart(app: TestApp, { server, address }: { server: Server; address: string }): Promise<number> {
  const startedAt = performance.now()
  const browser = await openBareWindow(app, () => once(server, 'asked'), address)
  const ms = performance.now() - startedAt
  await sleep(500)
  await browser.close()
  return ms
}

/**
 * `setUp` is the source of an expression that yields the asking function or a promise of it, and
 * its own time is not counted. The asks go one after another. The division is by their number and
 * not a change of unit: 250 ms for a thousand make 0.25 ms each.
 */
const roundTrip = (page: Page, setUp: string) =>
  page.evaluate<number>(`(async () => {
    const ask = await (${setUp})
    const startedAt = performance.now()
    for (let count = 0; count < 1000; count++) await ask()
    return (performance.now() - startedAt) / 1000
  })()`)

/**
 * The connection is opened once, during the set-up. Each ask replaces the message handler, which
 * holds only as long as one ask is under way at a time.
 */
const BARE_ASK = `new Promise((ready) => {
  const socket = new WebSocket(location.href.replace('http', 'ws'))
  socket.onopen = () => ready(() => new Promise((answered) => { socket.onmessage = answered; socket.send('ask') }))
})`

/**
 * Runs in the page and answers megabytes a second. Without "no-store" the browser's cache could
 * answer in place of the server. Reading the whole body both ends the transfer and shows whether
 * the piece has the full 4 MB.
 */
const streamingSpeed = (page: Page, address: string) =>
  page.evaluate<number>(`(async () => {
    const startedAt = performance.now()
    for (let start = 0; start < ${FILE_MB * MB}; start += ${PIECE_MB * MB}) {
      const range = 'bytes=' + start + '-' + (start + ${PIECE_MB * MB - 1})
      const answer = await fetch(${JSON.stringify(address)}, { headers: { range }, cache: 'no-store' })
      if ((await answer.arrayBuffer()).byteLength !== ${PIECE_MB * MB}) throw new Error('Not the range asked for')
    }
    return ${FILE_MB} / ((performance.now() - startedAt) / 1000)
  })()`)

async function bareNodeMegabytes(): Promise<number> {
  // The process ends by itself after 1.5 seconds, so nobody has to kill it. The reading after one
  // second must stay below that, or `ps` would find nothing to measure.
  const idle = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 1500)'])
  await sleep(1000)
  return megabytesOf(idle.pid)
}

const app = await createApp({ display: process.platform === 'linux' ? 'x11' : 'headless' })
try {
  // This start is not measured. It only asks for the folders.
  await app.start()
  const { dirs } = await app.page.evaluate<AppConfig>('api.config()')
  await app.quit()
  const file = join(dirs.audioLocation, 'long.wav')
  mkdirSync(dirs.audioLocation, { recursive: true })
  writeFileSync(file, randomBytes(FILE_MB * MB))
  const bare = await startBareServer(file)

  // Its time is dropped: a first start reads from the disk what later ones find in memory, and the
  // application has had its first start above.
  await bareStart(app, bare)
  const starts = await sideBySide(
    5,
    () => ourStart(app, 'ipc.config.get'),
    () => bareStart(app, bare),
  )
  report('warm start to the first answered request', { ...starts, unit: 'ms', ratioAtMost: 1.5 })
  // The first request leaves before the page's scripts have run. This figure holds them too.
  const shown = await sideBySide(
    5,
    () => ourStart(app, 'window.ready-to-show'),
    () => bareStart(app, bare),
  )
  report('warm start to the window on show', { ...shown, unit: 'ms' })

  await app.start()
  await sleep(10_000)
  // Only the main process is read, not its tree, since its counterpart is a single Node process.
  const memory = { ours: megabytesOf(app.process.pid), bare: await bareNodeMegabytes() }
  report('main process, idle', { ...memory, unit: 'MB', atMost: 120 })

  const bareBrowser = await chromium.launch({ executablePath: findBrowser() })
  const barePage = await bareBrowser.newPage()
  await barePage.goto(bare.address)
  // This expression is the asking function itself and no promise, which the `await` in `roundTrip`
  // accepts as well.
  const ourAsk = `() => api.action('feature.getTheme')`
  const trips = await sideBySide(
    5,
    () => roundTrip(app.page, ourAsk),
    () => roundTrip(barePage, BARE_ASK),
  )
  report('request round trip, logged', { ...trips, unit: 'ms', atMost: 1 })

  const ourAddress = toPageAddress(`quillmere://media${encodeURI(file)}`)
  const speeds = await sideBySide(
    5,
    () => streamingSpeed(app.page, ourAddress),
    () => streamingSpeed(barePage, '/file'),
  )
  report('range streaming into a page', { ...speeds, unit: 'MB/s', ratioAtLeast: 0.8 })
  await bareBrowser.close()
  // `close` only stops new connections. Those that are kept alive have to be ended too.
  bare.server.close().closeAllConnections()
} finally {
  await app.dispose()
}
