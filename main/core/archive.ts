import { createWriteStream } from 'node:fs'
import { mkdir, readdir, realpath, rename, rmdir, symlink } from 'node:fs/promises'
import { dirname, join, relative, resolve } from 'node:path'
import type { Readable } from 'node:stream'
import { text } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { crc32 } from 'node:zlib'
import type { Entry, Options, ZipFile } from 'yauzl'
import { asidePath, isInside, isOutOfReach } from './files'
import { hold } from './open-folder'
import { removeTree } from './remove'

const FILE_KIND_MASK = 0o170000
const LINK = 0o120000

/** False leaves the entry out; throwing refuses the whole archive. */
type EntryFilter = (name: string) => boolean

function nextEntry(zip: ZipFile): Promise<Entry | undefined> {
  return new Promise((found, failed) => {
    const settle = (entry?: Entry) => {
      zip.off('entry', settle).off('end', settle).off('error', failed)
      found(entry)
    }
    zip.once('entry', settle).once('end', settle).once('error', failed).readEntry()
  })
}

function checkedAgainst(entry: Entry) {
  return async function* (chunks: AsyncIterable<Buffer>) {
    let checksum = 0
    for await (const chunk of chunks) {
      checksum = crc32(chunk, checksum)
      yield chunk
    }
    if (checksum !== entry.crc32) throw new Error(`Archive entry is damaged: ${entry.fileName}`)
  }
}

async function unpack(zip: ZipFile, folder: string, isWanted?: EntryFilter): Promise<void> {
  const read = promisify<Entry, Readable>(zip.openReadStream.bind(zip))
  const leaves = (name: string) => new Error(`Archive entry leaves its folder: ${name}`)
  const links: { name: string; path: string; target: string }[] = []

  for (let entry = await nextEntry(zip); entry; entry = await nextEntry(zip)) {
    const name = entry.fileName
    const path = resolve(folder, name)
    const mode = entry.externalFileAttributes >>> 16
    if (!isInside(folder, path)) throw leaves(name)
    if (isWanted && !isWanted(name)) continue
    await mkdir(name.endsWith('/') ? path : dirname(path), { recursive: true })
    if (name.endsWith('/')) continue
    if ((mode & FILE_KIND_MASK) === LINK) {
      links.push({ name, path, target: await text(await read(entry)) })
    } else {
      const file = createWriteStream(path, { mode: mode & 0o111 ? 0o755 : 0o644 })
      await pipeline(await read(entry), checkedAgainst(entry), file)
    }
  }

  // Links come last, so that nothing is written through one, and are judged by where they really lead.
  const top = await realpath(folder)
  for (const { name, path, target } of links) {
    if ((await realpath(dirname(path))) !== join(top, relative(folder, dirname(path)))) throw leaves(name)
    await symlink(target, path)
  }
  for (const { name, path } of links) {
    const destination = await realpath(path).catch(() => undefined)
    if (!destination || !isInside(top, destination)) throw leaves(name)
  }
}

/** Files of the same name are replaced; everything else in `target` stays. */
async function moveInto(source: string, target: string): Promise<void> {
  await mkdir(target, { recursive: true })
  const present = await readdir(target, { withFileTypes: true })
  for (const entry of await readdir(source, { withFileTypes: true })) {
    const [from, to] = [join(source, entry.name), join(target, entry.name)]
    const replaced = present.find(({ name }) => name === entry.name)
    if (entry.isDirectory() && replaced?.isDirectory()) {
      await moveInto(from, to)
      continue
    }
    if (replaced && (entry.isDirectory() || replaced.isDirectory())) await removeTree(to, isOutOfReach)
    await rename(from, to)
  }
}

/** Unpacks a zip archive aside, then moves it into `target`. A damaged or hostile archive changes nothing there. */
export async function extractArchive(archive: string, target: string, isWanted?: EntryFilter): Promise<void> {
  const { default: yauzl } = await import('yauzl')
  const zip = await promisify<string, Options, ZipFile>(yauzl.open)(archive, { lazyEntries: true, autoClose: false })
  const aside = asidePath(join(target, 'archive'))
  try {
    await mkdir(aside, { recursive: true })
    await hold(aside, async ({ place }) => {
      // Others may have given this name to one of the user's folders by now.
      if ((await readdir(place)).length > 0) throw new Error(`This is not an empty folder: ${aside}`)
      try {
        await unpack(zip, place, isWanted)
        await moveInto(place, target)
      } finally {
        for (const name of await readdir(place)) await removeTree(join(place, name))
      }
    })
  } finally {
    zip.close()
    await rmdir(aside).catch(() => {})
  }
}
