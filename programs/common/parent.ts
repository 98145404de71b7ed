import { Worker } from 'node:worker_threads'

// An orphan gets a new parent on Unix; on Windows it keeps the number, which then names no process.
const WATCH = `
const parent = require('node:worker_threads').workerData
const isGone = () => {
  if (process.ppid !== parent) return true
  try { process.kill(parent, 0) } catch (error) { return error.code === 'ESRCH' }
  return false
}
setInterval(() => isGone() && process.kill(process.pid, 'SIGKILL'), 250)
`

/** Ends this process when its parent has gone. It watches from a thread, because native calls block the main one. */
export function dieWithParent(): void {
  new Worker(WATCH, { eval: true, workerData: process.ppid, execArgv: [] }).unref()
}
