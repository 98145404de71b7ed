import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { findProgram } from './commands.mjs'
import { cacheFolder } from './folders.mjs'

const VERSION = '2026.12.12'

const execute = promisify(execFile)

/**
 * The real yt-dlp as one executable, like the file of its own releases. The first call on a machine packs it from the
 * Python package; the file is shared, so only read it.
 */
export async function cachedYtDlp(): Promise<string> {
  const kept = cacheFolder('yt-dlp', VERSION, 'yt-dlp')
  if (existsSync(kept)) return kept
  const python = findProgram('python3', 'python')
  if (!python) throw new Error('Python is not installed')

  await mkdir(cacheFolder('yt-dlp', VERSION), { recursive: true })
  const folder = await mkdtemp(cacheFolder('yt-dlp', VERSION, 'packing-'))
  try {
    const [modules, packed] = [join(folder, 'modules'), join(folder, 'yt-dlp')]
    const pip = ['-m', 'pip', 'install', '--quiet', '--no-deps', '--no-compile', '--disable-pip-version-check']
    await execute(python, [...pip, '--target', modules, `yt-dlp==${VERSION}`])
    // Without this, every start takes most of a second longer.
    await execute(python, ['-m', 'compileall', '-q', '-b', modules])
    await execute(python, ['-m', 'zipapp', modules, '-m', 'yt_dlp:main', '-p', python, '-o', packed])
    await rename(packed, kept)
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
  return kept
}
