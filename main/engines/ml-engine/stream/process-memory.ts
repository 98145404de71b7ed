import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { CONFIG } from '@main/core/config'

const TASKLIST_ROW = /^"[^"]*","\d+","[^"]*","[^"]*","([^"]*)"$/

const bytesOf = (kilobytes: string) => (/^\d+$/.test(kilobytes) ? Number(kilobytes) * 1024 : undefined)

/** Windows writes the figure with the thousands separator of the user's language. */
export function parseTasklistMemory(output: string): number | undefined {
  const row = output.split('\n').find((line) => line.trim().startsWith('"'))
  return bytesOf(TASKLIST_ROW.exec(row?.trim() ?? '')?.[1]?.replace(/\D/g, '') ?? '')
}

/** The resident memory of a process, in bytes. */
export async function readProcessMemory(pid: number): Promise<number | undefined> {
  const run = async (program: string, ...args: string[]) =>
    (await promisify(execFile)(program, args, { windowsHide: true })).stdout
  if (CONFIG.isWindows) return parseTasklistMemory(await run('tasklist', '/FI', `PID eq ${pid}`, '/FO', 'CSV', '/NH'))
  return bytesOf((await run('ps', '-o', 'rss=', '-p', String(pid))).trim())
}
