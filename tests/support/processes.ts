import { execFileSync } from 'node:child_process'

export interface RunningProcess {
  pid: number
  parent: number
  command: string
}

/** One that is ending, or was not collected yet, has no command line any more: its name in brackets does not count. */
export function listProcesses(): RunningProcess[] {
  const table = execFileSync('ps', ['-Awwo', 'pid=,ppid=,args='], { encoding: 'utf8', maxBuffer: 2 ** 26 })
  return [...table.matchAll(/^\s*(\d+)\s+(\d+)\s+([^[\s].*)$/gm)].map(([, pid, parent, command]) => ({
    pid: Number(pid),
    parent: Number(parent),
    command: command!,
  }))
}

export function descendantsOf(pid: number, all = listProcesses()): RunningProcess[] {
  return all.filter(({ parent }) => parent === pid).flatMap((child) => [child, ...descendantsOf(child.pid, all)])
}
