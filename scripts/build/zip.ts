import { readdirSync, readFileSync, statSync } from 'node:fs'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { dirname, join, sep } from 'node:path'
import { crc32 } from 'node:zlib'

const UTF8_NAMES = 0x800
const MADE_ON_UNIX = 0x31e
const VERSION_NEEDED = 10
/** 1980-01-01. With no real dates in it, the same files always give the same archive. */
const FIRST_DAY = 0x21

/** Little-endian numbers, each given as [bytes, value]. */
function fields(...numbers: [2 | 4, number][]): Buffer {
  return Buffer.concat(
    numbers.map(([bytes, value]) => {
      const field = Buffer.alloc(bytes)
      field.writeUIntLE(value, 0, bytes)
      return field
    }),
  )
}

export interface ZipEntry {
  name: string
  content: Buffer
  /** Unix kind and permissions. */
  mode: number
}

/** Entries are stored, not compressed: the archive never travels, and unpacking it is then only a copy. */
export async function writeZip(path: string, entries: ZipEntry[]): Promise<void> {
  const body: Buffer[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const { name: text, content, mode } of entries) {
    const name = Buffer.from(text)
    const description = Buffer.concat([
      fields([2, VERSION_NEEDED], [2, UTF8_NAMES], [2, 0], [2, 0], [2, FIRST_DAY]),
      fields([4, crc32(content)], [4, content.length], [4, content.length], [2, name.length], [2, 0]),
    ])
    const place = fields([2, 0], [2, 0], [2, 0], [4, mode * 0x10000], [4, offset])
    directory.push(fields([4, 0x02014b50], [2, MADE_ON_UNIX]), description, place, name)
    body.push(fields([4, 0x04034b50]), description, name, content)
    offset += 4 + description.length + name.length + content.length
  }
  const index = Buffer.concat(directory)
  const count = entries.length
  const end = fields([4, 0x06054b50], [4, 0], [2, count], [2, count], [4, index.length], [4, offset], [2, 0])
  await mkdir(dirname(path), { recursive: true })
  await writeFile(`${path}.partial`, [...body, index, end])
  await rename(`${path}.partial`, path)
}

/** Links are followed, so the archive holds plain files only. */
export function zipFolder(folder: string, path: string): Promise<void> {
  const entries = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .sort()
    .flatMap((name) => {
      const stats = statSync(join(folder, name))
      if (!stats.isFile()) return []
      return [{ name: name.replaceAll(sep, '/'), content: readFileSync(join(folder, name)), mode: stats.mode }]
    })
  return writeZip(path, entries)
}
