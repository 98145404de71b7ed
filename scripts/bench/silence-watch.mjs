// Runs inside the main process. For each time that its only thread answered nobody, it writes down when that ended, how
// long it was, and how much of it the thread really worked, all in milliseconds. Linux tells the latter.
import { appendFileSync, readFileSync } from 'node:fs'

const NOTICEABLE_MS = 20
const { QM_BENCH_SILENCES: file } = process.env

const workedMs = () => Number(readFileSync('/proc/self/schedstat', 'utf8').split(' ')[0]) / 1e6

if (file && process.argv[1]?.endsWith('index.js')) {
  let last = { at: performance.now(), worked: workedMs() }
  setInterval(() => {
    const now = { at: performance.now(), worked: workedMs() }
    const [silence, work] = [now.at - last.at, now.worked - last.worked]
    if (silence > NOTICEABLE_MS) appendFileSync(file, `${Date.now()} ${silence} ${work}\n`)
    last = { at: performance.now(), worked: workedMs() }
  }, 5).unref()
}
