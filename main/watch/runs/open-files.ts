import { readdir, readFile, readlink } from 'node:fs/promises'
import { placeOf } from '@main/core/open-place'

const ACCESS_MODE = 0b11

/**
 * Whether a program has the file open to write into it, such as a recorder that pauses, or a copy from a slow disk. Only
 * Linux tells. Windows refuses to delete such a file by itself.
 */
export async function isBeingWritten(path: string): Promise<boolean> {
  if (process.platform !== 'linux') return false
  const target = await placeOf(path)
  const pids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name))
  const isWriter = await Promise.all(pids.map((pid) => hasOpenToWrite(pid, target)))
  return isWriter.includes(true)
}

/** False for processes that have gone, and for those of other accounts. */
async function hasOpenToWrite(pid: string, path: string): Promise<boolean> {
  const files = await readdir(`/proc/${pid}/fd`).catch(() => [])
  for (const file of files) {
    if ((await readlink(`/proc/${pid}/fd/${file}`).catch(() => undefined)) !== path) continue
    const [, flags = '0'] =
      /^flags:\s*(\d+)/m.exec(await readFile(`/proc/${pid}/fdinfo/${file}`, 'utf8').catch(() => '')) ?? []
    if (Number.parseInt(flags, 8) & ACCESS_MODE) return true
  }
  return false
}
