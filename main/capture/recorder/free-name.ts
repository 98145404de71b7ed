import { join, parse } from 'node:path'
import { pathExists } from '@main/core/files'

/** Names that are being written and do not exist yet. */
const reserved = new Set<string>()

/** "talk.m4a", "talk-2.m4a", "talk-3.m4a". */
export function numberedName(path: string, attempt: number): string {
  const { dir, name, ext } = parse(path)
  return attempt === 1 ? path : join(dir, `${name}-${attempt}${ext}`)
}

/** "talk-Recovered.m4a", "talk-Recovered-2.m4a". */
export function recoveredName(path: string, attempt: number): string {
  const { dir, name, ext } = parse(path)
  return numberedName(join(dir, `${name}-Recovered${ext}`), attempt)
}

/** Hands `write` the first of the names that nobody has, and keeps others off it meanwhile. Answers that path. */
export async function writeUnderFreeName(
  path: string,
  write: (freePath: string) => Promise<unknown>,
  nameOf = numberedName,
): Promise<string> {
  for (let attempt = 1; ; attempt++) {
    const candidate = nameOf(path, attempt)
    if ((await pathExists(candidate)) || reserved.has(candidate)) continue
    reserved.add(candidate)
    try {
      await write(candidate)
      return candidate
    } finally {
      reserved.delete(candidate)
    }
  }
}
