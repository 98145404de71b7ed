import { readFileSync } from 'node:fs'

const LOOKS = 10
/** Hundredths of a second. A process that waits for ever still looks after its parent now and then. */
const LEAST_TICKS = 5

/** The processor time of all threads. Only Linux tells it; elsewhere every process counts as standing still. */
function ticksOf(pid?: number): number | undefined {
  try {
    const status = readFileSync(`/proc/${pid}/stat`, 'utf8')
    // The program's name comes first, and may hold blanks.
    const fields = status.slice(status.lastIndexOf(')')).split(' ')
    return Number(fields[12]) + Number(fields[13])
  } catch {
    return undefined
  }
}

/**
 * Calls back when a process has stood still for so long. One that uses processor time is at work, however slow it is.
 * Looks are counted, not time: nothing works while the computer sleeps. Answers what ends the watch.
 */
export function onStandstill(findPid: () => number | undefined, limitMs: number, act: () => void): () => void {
  let mark = Number.NaN
  let quietLooks = 0
  const timer = setInterval(() => {
    const ticks = ticksOf(findPid())
    const isQuiet = ticks === undefined || ticks - mark < LEAST_TICKS
    quietLooks = isQuiet ? quietLooks + 1 : 0
    if (!isQuiet) mark = ticks
    if (quietLooks < LOOKS) return
    clearInterval(timer)
    act()
  }, limitMs / LOOKS)
  return () => clearInterval(timer)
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
