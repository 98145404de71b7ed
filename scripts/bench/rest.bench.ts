/*
 * Measures what the application costs at rest: first the processor time of its processes over ten
 * minutes, then their memory beside that of a bare browser window with an almost empty page. The
 * load is taken before the bare window opens, so that nothing else is started meanwhile. Both
 * memory figures are read in one go after a short pause, while both windows are open.
 */
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { startApp } from '../../tests/support/app'
import { openBareWindow } from './bare-browser'
import { report } from './measure'
import { processorTime, treeOf } from './processes'

// What the application costs while nobody uses it. Linux tells it of each process.

const MINUTES = 10

/** Memory that several processes share counts once. */
function sharedMegabytesOf(pids: number[]): number {
  // Pss splits each shared page among the processes that map it: a page shared by four adds a
  // quarter to each, so the sum holds it once.
  const sizes = pids.map((pid) => /Pss:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1])
  return sizes.reduce((sum, kilobytes) => sum + Number(kilobytes), 0) / 1024
}

const app = await startApp({ display: 'x11' })
try {
  await app.page.locator('#loading-screen').waitFor({ state: 'hidden' })
  // The start goes on behind the first screen for a while.
  await sleep(60_000)
  // The list is taken once, since both readings must cover the same processes. One that starts
  // later is not counted, and one that has gone by the second reading makes it throw.
  const pids = treeOf(app.process.pid)
  const before = processorTime(pids)
  await sleep(MINUTES * 60_000)
  // A share of one core: 6 seconds of work in 600 give 0.01, which is reported as 1 %.
  const load = (processorTime(pids) - before) / (MINUTES * 60)
  report(`${MINUTES} minutes of rest, all processes`, { ours: load * 100, unit: '% of a core', atMost: 1 })

  const server = createServer((_request, response) => response.end('<title>Bare</title>'))
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  const bare = await openBareWindow(app, () => once(server, 'request'), address)
  await sleep(10_000)
  const memory = { ours: sharedMegabytesOf(treeOf(app.process.pid)), bare: sharedMegabytesOf(treeOf(bare.pid)) }
  report('memory at rest, all processes', { ...memory, unit: 'MB' })
  await bare.close()
  server.close()
} finally {
  await app.dispose()
}
