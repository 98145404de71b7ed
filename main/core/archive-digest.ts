import { readFile, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { CONFIG } from './config'
import { digestOfFile, writeFileAtomic } from './files'

/** The MD5 of an archive that we ship. Reading it at every start would be slow, so an unchanged file is not read again. */
export async function digestOfArchive(archive: string): Promise<string> {
  const { size, mtimeMs, ctimeMs } = await stat(archive)
  const identity = JSON.stringify([archive, size, mtimeMs, ctimeMs])
  const note = join(CONFIG.dirs.binDir, `.${basename(archive)}.md5`)
  const [noted, notedDigest] = (await readFile(note, 'utf8').catch(() => '')).split('\n')
  if (noted === identity && notedDigest) return notedDigest

  const digest = await digestOfFile(archive, 'md5')
  await writeFileAtomic(note, `${identity}\n${digest}`).catch(() => {})
  return digest
}
