import { readdir, readFile, readlink } from 'node:fs/promises'
import { placeOf } from '@main/core/open-place'

const ACCESS_MODE = 0b11

/**
 * Those that a program has open to write into, such as a recorder that pauses, or a copy from a slow disk. Only Linux
 * tells. Windows refuses to delete such a file by itself.
 */
export async function findWritten(paths: readonly string[]): Promise<Set<string>> {
  if (process.platform !== 'linux') return new Set()
  const places = new Map<string, string>()
  for (const path of paths) places.set(await placeOf(path).catch(() => path), path)
  const pids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name))
  return new Set((await Promise.all(pids.map((pid) => findOpenToWrite(pid, places)))).flat())
}

/** None of processes that have gone, and of those of other accounts. */
async function findOpenToWrite(pid: string, places: ReadonlyMap<string, string>): Promise<string[]> {
  const found: string[] = []
  for (const file of await readdir(`/proc/${pid}/fd`).catch(() => [])) {
    const path = places.get(await readlink(`/proc/${pid}/fd/${file}`).catch(() => ''))
    if (!path) continue
    const [, flags = '0'] =
      /^flags:\s*(\d+)/m.exec(await readFile(`/proc/${pid}/fdinfo/${file}`, 'utf8').catch(() => '')) ?? []
    if (Number.parseInt(flags, 8) & ACCESS_MODE) found.push(path)
  }
  return found
}
