/*
 * Reads CPU and memory shares of chosen processes from ps, and GPU load from nvidia-smi. Raw text
 * is parsed into numbers first, then summed or reduced to one percentage. A failing tool yields
 * undefined or null here instead of an error, so callers can fall back to other figures.
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { roundMetric } from './load'

const run = promisify(execFile)

interface ProcessUsageRow {
  pid: number
  cpuPercent: number
  rssKb: number
}

interface ScopedUsageInput {
  platform: string
  trackedPids: (number | undefined)[]
  totalMemoryBytes: number
  logicalCpuCount: number
}

export async function readPsUsageRows(pids: number[]): Promise<ProcessUsageRow[]> {
  const { stdout } = await run('ps', ['-o', 'pid=', '-o', '%cpu=', '-o', 'rss=', '-p', pids.join(',')])
  // The last line break leaves an empty string, which Number turns into 0, so the pid filter drops
  // it.
  return stdout
    .split('\n')
    .map((line) => line.trim().split(/\s+/).map(Number))
    .map(([pid = 0, cpuPercent, rssKb]) => ({ pid, cpuPercent: cpuPercent || 0, rssKb: rssKb || 0 }))
    .filter(({ pid }) => pid > 0)
}

/** Nothing where processes cannot be told apart, or when they have all ended. */
export async function collectScopedProcessMetrics({
  platform,
  trackedPids,
  totalMemoryBytes,
  logicalCpuCount,
}: ScopedUsageInput): Promise<{ cpuUsage: number; memoryUsage: number } | undefined> {
  // The Set keeps a process that is tracked twice from being counted twice.
  const pids = [...new Set(trackedPids)].filter((pid): pid is number => Number.isInteger(pid) && Number(pid) > 0)
  if (pids.length === 0 || !['darwin', 'linux'].includes(platform)) return undefined
  const rows = await readPsUsageRows(pids).catch(() => [])
  if (rows.length === 0) return undefined
  const sum = (field: 'cpuPercent' | 'rssKb') => rows.reduce((total, row) => total + row[field], 0)
  // ps counts one full core as 100, so 400 over 8 logical processors becomes 50.
  return {
    cpuUsage: roundMetric(sum('cpuPercent') / (logicalCpuCount || 1)),
    memoryUsage: totalMemoryBytes > 0 ? roundMetric(((sum('rssKb') * 1024) / totalMemoryBytes) * 100) : 0,
  }
}

/** The busiest card's load, one line for each card. */
export function parseNvidiaSmiUsage(output: string): number | null {
  // Number('') would be 0 and pass for an idle card, so blank lines become NaN and are filtered
  // out.
  const loads = output
    .split(/\r?\n/)
    .map((line) => (line.trim() ? Number(line) : Number.NaN))
    .filter(Number.isFinite)
  return loads.length > 0 ? roundMetric(Math.max(...loads)) : null
}

export async function readNvidiaSmiGpuUsage(): Promise<number | null> {
  try {
    const { stdout } = await run('nvidia-smi', ['--query-gpu=utilization.gpu', '--format=csv,noheader,nounits'])
    return parseNvidiaSmiUsage(stdout)
  } catch {
    return null
  }
}
