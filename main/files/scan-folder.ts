/*
 * Lists the audio and video files of a folder, and on request those of the folders below it. An
 * inner generator walks the tree and yields one match at a time, while the exported function
 * collects them. A failure anywhere on the way becomes an error result with a translation key, and
 * the files found before it are dropped.
 */
import { readdir, stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { pathExists } from '@main/core/files'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'

/**
 * The given folder is level 0. Folders at level 10 are still read, but those inside them are not,
 * which also ends a walk through links that lead in a circle.
 */
const DEEPEST_LEVEL = 10
const { fsErrors } = I18nKey.watch

const ERROR_KEYS: Record<string, string> = {
  ENOTDIR: fsErrors.pathNotFolder,
  ENOENT: fsErrors.folderNotFound,
  EACCES: fsErrors.folderNoPermission,
  EPERM: fsErrors.folderNoPermission,
  ENOTCONN: fsErrors.folderNotAccessible,
  EIO: fsErrors.folderNotAccessible,
  ENXIO: fsErrors.folderNotAccessible,
}

export interface ScanOptions {
  recursive?: boolean
  includeHidden?: boolean
}

export interface ScannedFile {
  path: string
  name: string
  size: number
  /** Milliseconds since the epoch. */
  mtime: number
}

export async function scanFolder(folder: string, options: ScanOptions = {}): Promise<ActionResult<ScannedFile[]>> {
  try {
    const files: ScannedFile[] = []
    for await (const file of mediaFilesIn(folder, options, 0)) files.push(file)
    return { type: 'success', value: files }
  } catch (error) {
    return { type: 'error', message: ERROR_KEYS[errorCode(error) ?? ''] ?? fsErrors.unknown }
  }
}

async function* mediaFilesIn(folder: string, options: ScanOptions, level: number): AsyncGenerator<ScannedFile> {
  const { audio, video } = CONFIG.supportMediaFile
  // These are compared with the lower-case extension without its dot, so `Talk.MP3` is looked up
  // as `mp3`.
  const extensions: readonly string[] = [...audio, ...video]
  for (const name of await readdir(folder)) {
    const path = join(folder, name)
    // A dangling link, or a file deleted just now, does not mean that the folder is gone.
    if ((name.startsWith('.') && !options.includeHidden) || !(await pathExists(path))) continue
    // `stat` follows links: a linked folder is walked like a real one, and a linked file reports
    // the size of its target under the name of the link.
    const entry = await stat(path)
    if (entry.isDirectory()) {
      if (options.recursive && level < DEEPEST_LEVEL) yield* mediaFilesIn(path, options, level + 1)
    } else if (entry.isFile() && extensions.includes(extname(name).slice(1).toLowerCase())) {
      yield { path, name, size: entry.size, mtime: entry.mtimeMs }
    }
  }
}
