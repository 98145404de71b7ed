import { lstatSync, readFileSync, readlinkSync } from 'node:fs'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { withTimeout } from '@shared/utils/with-timeout'
import { CONFIG } from './config'
import { pathExists } from './files'
import { KeyedLock } from './keyed-lock'

// A disk that hangs, such as a network drive whose server has gone, answers no question about its files. Each question
// keeps one of the four threads with which Node reads all files, and with the last of them everything else stands still.
// So whoever looks at many files asks in turn.

/** Longer than a sleeping disk takes to wake. */
const PATIENCE_MS = 15_000

const turns = new KeyedLock()
/** For questions that cannot wait behind all others. */
const quickTurns = new KeyedLock()
/** On which somebody has waited in vain, and still waits. */
const hanging = new Set<string>()

/** When each has last answered somebody. */
const answeredAt = new Map<string, number>()
const ANSWER_LASTS_MS = 1000

/** Reading them for each of thousands of files takes a while. */
const LIST_LASTS_MS = 1000
let list = { readAt: Number.NEGATIVE_INFINITY, tops: [] as string[], places: new Map<string, string>() }

/** The folders on which disks have their tops, the deepest first. The system lists them without asking the disks. */
function readTops(): string[] {
  const tops = readFileSync('/proc/self/mountinfo', 'utf8')
    .split('\n')
    .map((line) => line.split(' ')[4] ?? '')
    .map((top) => top.replace(/\\(\d{3})/g, (_code, octal) => String.fromCharCode(Number.parseInt(octal, 8))))
  return tops.map((top) => (top.endsWith('/') ? top : `${top}/`)).sort((one, other) => other.length - one.length)
}

function diskOf(path: string): string {
  // Elsewhere a path begins with its disk: "E:", "/Volumes/Card".
  if (!CONFIG.isLinux) return path.split(sep, path.startsWith(sep) ? 3 : 1).join(sep)
  const readAt = performance.now()
  if (readAt - list.readAt > LIST_LASTS_MS) list = { readAt, tops: readTops(), places: new Map() }
  return topOf(followLinks(path))
}

const topOf = (path: string) => list.tops.find((top) => `${path}/`.startsWith(top)) ?? ''

/**
 * Where links lead, as from a home folder to a network drive. Only on the disks without which this program can't run
 * either: any other one may hang.
 */
function followLinks(path: string): string {
  const folder = dirname(path)
  const known = folder === path ? path : list.places.get(path)
  if (known) return known
  let place = join(followLinks(folder), basename(path))
  // Also ends a circle of links.
  list.places.set(path, place)
  const target = ['/', topOf(CONFIG.dirs.appDir)].includes(topOf(place)) && readLink(place)
  if (target) place = followLinks(resolve(dirname(place), target))
  list.places.set(path, place)
  return place
}

function readLink(path: string): string | undefined {
  try {
    return lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ? readlinkSync(path) : undefined
  } catch {
    return undefined
  }
}

/** Whether a folder can hold what really lies there. Its disk is not asked. */
export const isOnDiskOf = (folder: string, real: string): boolean =>
  !CONFIG.isLinux || `${real}/`.startsWith(diskOf(folder))

/** Of all disks but those without which this program can't run either. The disk is not asked. */
export const mayHang = (path: string): boolean => !['/', diskOf(CONFIG.dirs.appDir)].includes(diskOf(path))

/** Waits for as long as the disk hangs. */
export const lookInTurn = <Found>(path: string, look: () => Promise<Found>): Promise<Found> =>
  askDisk(diskOf(path), look)

const askDisk = <Found>(disk: string, look: () => Promise<Found>): Promise<Found> =>
  turns.run(disk, () => look().finally(() => answeredAt.set(disk, performance.now())))

/** For whoever has files on other disks, too. */
export async function lookUnlessHanging<Found>(path: string, look: () => Promise<Found>): Promise<Found> {
  const disk = diskOf(path)
  const looking = hanging.has(disk) ? undefined : askDisk(disk, look)
  const found = looking && (await withTimeout(looking, PATIENCE_MS))
  if (found && !found.timedOut) return found.result
  if (looking) {
    hanging.add(disk)
    const isBack = () => hanging.delete(disk)
    looking.then(isBack, isBack)
  }
  throw new Error(`The disk does not answer: ${disk}`)
}

/** For whoever then asks the disk without waiting for it in turn. With one that hangs, this whole process would stand still. */
export async function isAnswering(path: string): Promise<boolean> {
  if (!mayHang(path)) return true
  // Whether it is there or not.
  const ask = () => pathExists(path).then(() => true)
  const disk = diskOf(path)
  const lastAnswer = answeredAt.get(disk) ?? Number.NEGATIVE_INFINITY
  if (performance.now() - lastAnswer > ANSWER_LASTS_MS) return lookUnlessHanging(path, ask).catch(() => false)
  // A film must not wait until a whole folder of its disk was read. But that may hang since.
  return !(await withTimeout(quickTurns.run(disk, ask), PATIENCE_MS)).timedOut
}
