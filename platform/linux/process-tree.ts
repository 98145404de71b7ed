import { readdirSync, readFileSync, readlinkSync } from 'node:fs'

/** 0 for a process that has gone, and for the first one. */
function parentOf(pid: number): number {
  try {
    // The name may hold blanks and brackets itself.
    const [, parent] = /\) \S (\d+)/.exec(readFileSync(`/proc/${pid}/stat`, 'latin1')) ?? []
    return Number(parent ?? 0)
  } catch {
    return 0
  }
}

/** Whether a process is `ancestor` or was started by it, however far down. */
export function descendsFrom(pid: number, ancestor: number): boolean {
  for (let each = pid; each > 0; each = parentOf(each)) if (each === ancestor) return true
  return false
}

function executableOf(pid: number): string | undefined {
  try {
    return readlinkSync(`/proc/${pid}/exe`)
  } catch {
    return undefined
  }
}

/** Whether it runs, for the same user as this one. */
export const isOwnProcess = (pid: number) => executableOf(pid) !== undefined

/** The first process of the program that `pid` is part of: a browser plays its sound in a child that comes and goes. */
export function findFirstOfProgram(pid: number): number {
  const parent = parentOf(pid)
  const executable = executableOf(pid)
  return executable && executableOf(parent) === executable ? findFirstOfProgram(parent) : pid
}

function commandOf(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'latin1')
  } catch {
    return ''
  }
}

/** Those that `ancestor` started, however far down, with these words in their command. */
export const findDescendants = (ancestor: number, words: string): number[] =>
  readdirSync('/proc')
    .map(Number)
    .filter((pid) => pid > 0 && commandOf(pid).includes(words) && descendsFrom(pid, ancestor))
