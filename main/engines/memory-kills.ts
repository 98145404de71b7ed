import { readFileSync } from 'node:fs'

/** How often Linux has ended a program for want of memory since its start. */
function countKills(): string | undefined {
  try {
    return /^oom_kill \d+/m.exec(readFileSync('/proc/vmstat', 'utf8'))?.[0]
  } catch {
    return undefined
  }
}

/**
 * To be called when an engine starts. The answer names the signal that has ended it: Linux ends a program that wants more
 * memory than there is, and the user may end one by hand, with the same one.
 */
export function followKills(): (signal: string) => string {
  const before = countKills()
  return (signal) => (signal === 'SIGKILL' && countKills() !== before ? `${signal}, out of memory` : signal)
}
