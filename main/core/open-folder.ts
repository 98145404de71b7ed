import { type BigIntStats, constants, type Stats } from 'node:fs'
import { type FileHandle, lstat, open, readlink, stat } from 'node:fs/promises'
import { dirname, isAbsolute, sep } from 'node:path'
import { I18nKey } from '@shared/i18n/keys'
import { isWritableByOthers } from './own-group'

// Where other accounts may write too, they can rename what lies there between any two steps of ours, and put a link to
// one of the user's own files or folders in its place. What is open stays what it is. So `hold` is the one way in: open,
// look at what was opened, act on that. Only Linux has paths that lead there.

const { O_DIRECTORY = 0, O_NOFOLLOW = 0 } = constants
/** Opens a place without touching what lies there, such as a pipe. Node.js has no name for it. */
const O_PATH = 0o10000000
const MOST_LINKS = 40
/** By which the times on a disk may lag behind the clock. */
const CLOCK_STEP_MS = 10

export const linkToOpen = ({ fd }: FileHandle) => `/proc/${process.pid}/fd/${fd}`

/** The administrator may do anything as it is. */
export const isForeign = ({ uid }: Stats | BigIntStats) =>
  process.getuid !== undefined && ![0, process.getuid()].includes(Number(uid))

const mayOthersWrite = async (folder: string, found: Stats) => isForeign(found) || isWritableByOthers(folder, found)

/** In a folder that is open to all, the sticky bit leaves each entry to its owner. */
async function mayOthersReplace(entry: Stats, { place, found }: Pick<Held, 'place' | 'found'>): Promise<boolean> {
  if (isForeign(found)) return true
  return ((found.mode & 0o1000) === 0 || isForeign(entry)) && isWritableByOthers(place, found)
}

export interface Held {
  /** A path to this very file or folder, whatever takes its place meanwhile. */
  place: string
  found: Stats
  /** Whether others may put something else in its place, or in that of a folder on the way. */
  isOpenToOthers: boolean
}

interface Way {
  /** For a place that is used again and again while nobody looks: others may lead elsewhere from anywhere on the way. */
  isGuarded?: boolean
  /** A link at the end is held itself. */
  endsAtLink?: boolean
}

/**
 * Goes to `path` step by step. A link that others have made is refused at the end of the way, and anywhere below an open
 * place. Further up, the way is the user's choice, unless it `isGuarded`.
 */
export async function hold<Result>(
  path: string,
  use: (held: Held) => Promise<Result>,
  { isGuarded = false, endsAtLink = false }: Way = {},
): Promise<Result> {
  if (process.platform !== 'linux') {
    const found = await (endsAtLink ? lstat : stat)(path)
    const folder = dirname(path)
    return use({ place: path, found, isOpenToOthers: await mayOthersWrite(folder, await stat(folder)) })
  }
  const opened: FileHandle[] = []
  const look = async (at: string, flags = 0) => {
    const handle = await open(at, O_PATH | flags)
    opened.push(handle)
    return { place: linkToOpen(handle), found: await handle.stat(), handle }
  }
  try {
    const [start = sep] = /^\/proc\/\d+\/fd\/\d+/.exec(path) ?? []
    const names = path.slice(start.length).split(sep).filter(Boolean)
    let here = await look(start)
    let isOpenToOthers = false
    for (let links = 0; names.length > 0; ) {
      const startedAt = Date.now()
      const next = `${here.place}/${names.shift()}`
      // Some disks are mounted at their first use, but only for whoever asks for a folder.
      const entry = await look(next, O_DIRECTORY | O_NOFOLLOW).catch(() => look(next, O_NOFOLLOW))
      const isReplaceable = await mayOthersReplace(entry.found, here)
      isOpenToOthers ||= isReplaceable
      if (!entry.found.isSymbolicLink() || (names.length === 0 && endsAtLink)) {
        here = entry
        continue
      }
      const target = await readlink(next)
      // Had another link borrowed this one's name for a moment, this one would bear the time of that.
      const wasMoved = isReplaceable && (await entry.handle.stat()).ctimeMs > startedAt - CLOCK_STEP_MS
      const isOnChosenWay = start === sep && names.length > 0 && !isGuarded
      if ((!isOnChosenWay && (wasMoved || isForeign(entry.found))) || ++links > MOST_LINKS) {
        throw Object.assign(new Error(I18nKey.error.pathNotAllowed), { code: 'EACCES' })
      }
      names.unshift(...target.split(sep).filter(Boolean))
      if (isAbsolute(target)) here = await look(sep)
    }
    return await use({ ...here, isOpenToOthers })
  } finally {
    await Promise.all(opened.map((handle) => handle.close()))
  }
}

/**
 * `use` gets a path to the folder that is there now, and whether others may put another file under the name of one in it,
 * or another folder in its place. A link to it may be anybody's, for the folder is the user's choice.
 */
export function holdFolder<Result>(
  folder: string,
  use: (place: string, isShared: boolean) => Promise<Result>,
): Promise<Result> {
  // To the dot, which is the folder itself, the link is further up.
  return hold(`${folder}${sep}.`, async ({ place, found, isOpenToOthers }) =>
    use(place, isOpenToOthers || (await mayOthersWrite(place, found))),
  )
}

export const isSharedFolder = (folder: string): Promise<boolean> => holdFolder(folder, async (_, isShared) => isShared)

/** Opens a file to read it. Whoever opened a pipe would wait for its writer. */
export function openFile(path: string): Promise<FileHandle> {
  return hold(path, async ({ place, found }) => {
    if (!found.isFile()) throw new Error(`This is not a file: ${path}`)
    return open(place)
  })
}

export async function readText(path: string): Promise<string> {
  const file = await openFile(path)
  return file.readFile('utf8').finally(() => file.close())
}
