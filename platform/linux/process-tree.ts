import { readdirSync, readFileSync, readlinkSync } from 'node:fs'
import { basename } from 'node:path'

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

function linkOf(pid: number | 'self', name: string): string | undefined {
  try {
    return readlinkSync(`/proc/${pid}/${name}`)
  } catch {
    return undefined
  }
}

const executableOf = (pid: number) => linkOf(pid, 'exe')

/** Processes in one sandbox answer the same. Nothing for a process that has its number from out here. */
function sandboxOf(pid: number): string | undefined {
  const numbers = linkOf(pid, 'ns/pid')
  return numbers === linkOf('self', 'ns/pid') ? undefined : numbers
}

export const isSandboxed = (pid: number) => sandboxOf(pid) !== undefined

/**
 * Whether `program` has a process in a sandbox that has this number in there, and an executable of this name: in its
 * own sandbox or, if it has none, in one that it has started, as GNOME's browser does for each page.
 */
export function isInSandboxOf(program: number, inside: number, executable: string): boolean {
  const sandbox = sandboxOf(program)
  const isMeant = (pid: number) =>
    basename(executableOf(pid) ?? '') === executable &&
    Number(/^NSpid:.*\s(\d+)$/m.exec(readOf(pid, 'status'))?.[1]) === inside &&
    (sandbox ? sandboxOf(pid) === sandbox : isSandboxed(pid) && descendsFrom(pid, program))
  return readdirSync('/proc').some((name) => Number(name) > 0 && isMeant(Number(name)))
}

/** Whether it runs, for the same user as this one. */
export const isOwnProcess = (pid: number) => executableOf(pid) !== undefined

/** The first process of the program that `pid` is part of: a browser plays its sound in a child that comes and goes. */
export function findFirstOfProgram(pid: number): number {
  const parent = parentOf(pid)
  const executable = executableOf(pid)
  return executable && executableOf(parent) === executable ? findFirstOfProgram(parent) : pid
}

function readOf(pid: number, name: string): string {
  try {
    return readFileSync(`/proc/${pid}/${name}`, 'latin1')
  } catch {
    return ''
  }
}

/** Those that `ancestor` started, however far down, with these words in their command. */
export const findDescendants = (ancestor: number, words: string): number[] =>
  readdirSync('/proc')
    .map(Number)
    .filter((pid) => pid > 0 && readOf(pid, 'cmdline').includes(words) && descendsFrom(pid, ancestor))
