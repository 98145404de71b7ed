import { readFileSync } from 'node:fs'

const LOOKS = 10
/** A process that waits for ever still looks after its parent now and then. */
const LEAST_WORK = 5

/**
 * The processor time of all threads, in hundredths of a second, and the pages that had to be read from the disk: when the
 * memory is full, everything waits for those. Only Linux tells it; elsewhere every process counts as standing still.
 */
function workOf(pid?: number): number | undefined {
  try {
    const status = readFileSync(`/proc/${pid}/stat`, 'utf8')
    // The program's name comes first, and may hold blanks.
    const fields = status.slice(status.lastIndexOf(')')).split(' ').map(Number)
    const [pages = 0, , user = 0, system = 0] = fields.slice(10)
    return pages + user + system
  } catch {
    return undefined
  }
}

/**
 * Calls back when a process has stood still for so long. One that gets anything done is at work, however slow it is.
 * Looks are counted, not time: nothing works while the computer sleeps. Answers what ends the watch.
 */
export function onStandstill(findPid: () => number | undefined, limitMs: number, act: () => void): () => void {
  let mark = Number.NaN
  let quietLooks = 0
  const timer = setInterval(() => {
    const work = workOf(findPid())
    const isQuiet = work === undefined || work - mark < LEAST_WORK
    quietLooks = isQuiet ? quietLooks + 1 : 0
    if (!isQuiet) mark = work
    if (quietLooks < LOOKS) return
    clearInterval(timer)
    act()
  }, limitMs / LOOKS)
  return () => clearInterval(timer)
}

/** For what is no process's work alone: calls back after that time. Answers what ends the wait, too. */
export function onTimeout(limitMs: number, act: () => void): () => void {
  const timer = setTimeout(act, limitMs)
  return () => clearTimeout(timer)
}

/** Waits for a process however slow it is, but not for one that has come to a standstill. */
export async function unlessStill<Result>(
  findPid: () => number | undefined,
  limitMs: number,
  work: Promise<Result>,
): Promise<Result> {
  let stopWatching = () => {}
  const standstill = new Promise<never>((_resolve, reject) => {
    const message = `The process stood still for ${Math.round(limitMs / 1000)} s`
    stopWatching = onStandstill(findPid, limitMs, () => reject(new Error(message)))
  })
  try {
    return await Promise.race([work, standstill])
  } finally {
    stopWatching()
  }
}
