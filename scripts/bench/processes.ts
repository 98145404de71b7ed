import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { descendantsOf } from '../../tests/support/processes'

const CLOCK_TICKS_A_SECOND = 100

/** A process and all that it has started. */
export const treeOf = (pid = 0) => [pid, ...descendantsOf(pid).map((child) => child.pid)]

/** Seconds for which the processes have kept a core busy, those of children that have ended included. Linux only. */
export function processorTime(pids: number[]): number {
  const ticks = pids.flatMap((pid) => {
    // After the name, which may hold any character.
    const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').replace(/\(.*\)/s, '-')
    return fields.split(' ').slice(13, 17).map(Number)
  })
  return ticks.reduce((sum, count) => sum + count, 0) / CLOCK_TICKS_A_SECOND
}

/** What the processes hold in memory. One that has ended holds nothing. */
export function megabytesOf(...pids: (number | undefined)[]): number {
  const { stdout } = spawnSync('ps', ['-o', 'rss=', '-p', pids.join()], { encoding: 'utf8' })
  return stdout.split('\n').reduce((sum, kilobytes) => sum + Number(kilobytes), 0) / 1024
}
