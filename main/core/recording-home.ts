import type { Stats } from 'node:fs'
import { readdir, readFile, realpath, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { errorCode } from '@shared/log/errors'
import { lookInTurn } from './disk-turns'

// On which disk a recording lies. Cards take turns in one slot, and the next one has files and folders of the same names.

/** Of a file, as `same-file.ts` knows it. */
interface Marks {
  changedAt: number
  madeAt: number
}

/** Many recorders set no date of birth. Cards then say their first day, in whatever time zone, and other disks say 0. */
export const FIRST_BIRTH = Date.UTC(1980, 0, 3)
/** Recorders count whole seconds, and some begin at the same one each day. A computer's clock hardly ever meets one. */
export const isSureBirth = (ms: number) => ms >= FIRST_BIRTH && ms % 1000 !== 0

/**
 * Names the folder of a file, or its disk, as no other card does that has the same names. Empty where neither can be told
 * from the next one in its place.
 */
export async function homeOf(path: string): Promise<string> {
  // A link leads away from there. A recording may have been deleted with its folder.
  const lookAt = (place: string): Promise<Stats> =>
    stat(place).catch((error) => {
      if (errorCode(error) !== 'ENOENT' || place === dirname(place)) throw error
      return lookAt(dirname(place))
    })
  const look = async () => lookAt(dirname(await realpath(path).catch(() => path)))
  const folder = await lookInTurn(path, look).catch(() => undefined)
  return folder ? sureHomeOf(folder) || nameOfDisk(folder.dev) : ''
}

/**
 * Not on FAT and exFAT, which count births in hundredths of a second: each time such a card is connected, its folders get
 * other numbers, and the top of exFAT another birth.
 */
export const sureHomeOf = ({ birthtimeMs, ino }: Stats) =>
  isSureBirth(Math.floor(birthtimeMs)) && birthtimeMs % 10 !== 0 ? `${birthtimeMs}:${ino}` : ''

/** The address of a network drive, the number that a disk got when it was formatted, or its image. Only Linux tells. */
async function nameOfDisk(device: number): Promise<string> {
  const number = `${(device >>> 8) & 0xfff}:${(device & 0xff) | ((device >>> 12) & 0xfff00)}`
  const mounts = (await readFile('/proc/self/mountinfo', 'utf8').catch(() => '')).split('\n')
  const [, source = ''] = / - \S+ (\S+)/.exec(mounts.find((mount) => mount.split(' ')[2] === number) ?? '') ?? []
  if (!source.startsWith('/dev/')) return source
  const disks = '/dev/disk/by-uuid'
  for (const name of await readdir(disks).catch(() => [])) {
    if ((await realpath(join(disks, name)).catch(() => '')) === source) return name
  }
  return readFile(`/sys/class/block/${basename(source)}/loop/backing_file`, 'utf8').catch(() => '')
}

/**
 * Whether the recording's own disk is there, so that what lies under its name has taken its place for good. Without
 * `file`, nothing does.
 */
export async function isAtHome(path: string, known: Marks & { home: string }, file?: Marks): Promise<boolean> {
  if (file && isSureBirth(known.madeAt) && file.madeAt === known.madeAt) return true
  const home = known.home && (await homeOf(path))
  if (!home || home !== known.home) return false
  // Recorders without a clock may give all cards one number, and all files one date, which whoever works on a file changes.
  return home.includes(':') || file?.changedAt !== known.changedAt
}
