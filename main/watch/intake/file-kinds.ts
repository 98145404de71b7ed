import { basename, extname, relative, sep } from 'node:path'
import { CONFIG } from '@main/core/config'
import { ASIDE_NAME, isInside } from '@main/core/files'
import { isYtDlpTemporaryOrIntermediateFile } from '@main/link/file-names'
import { PROBE_PREFIX } from '@main/watch/checks/file-system-validator'
import { IGNORE_MACOS_FILES, IGNORE_WINDOWS_FILES } from '@shared/constants/system-files'
import { CaptionFormatExtensionMap } from '@shared/export/formats'
import type { WatchConfig } from '@shared/types/watch'

const SYSTEM_FILES = new Set([...IGNORE_MACOS_FILES, ...IGNORE_WINDOWS_FILES])
const CAPTION_EXTENSIONS = new Set<string>(Object.values(CaptionFormatExtensionMap))

const extensionOf = (path: string) => extname(path).slice(1).toLowerCase()

/** Of a disk, or in the home folder. What lies there was thrown away, perhaps by the application itself. */
const TRASH = /[\\/](\.Trash(es|-\d+)?|\$RECYCLE\.BIN|\.local[\\/]share[\\/]Trash)([\\/]|$)/i

const isIgnoredSystemFile = (path: string) => SYSTEM_FILES.has(basename(path)) || TRASH.test(path)

/** What the application itself puts beside a user's files for a moment. */
const isOwnHelper = (path: string) =>
  ASIDE_NAME.test(basename(path)) || [PROBE_PREFIX, '.quillmere-'].some((prefix) => basename(path).startsWith(prefix))

export function isSupportedFile(path: string): boolean {
  const { audio, video } = CONFIG.supportMediaFile
  return [...audio, ...video].includes(extensionOf(path))
}

/** What a browser, a transfer or a download of our own is still at work on, and will give another name. */
export const isUnfinished = (path: string) =>
  isYtDlpTemporaryOrIntermediateFile(path) || ['crdownload', 'filepart'].includes(extensionOf(path))

export const isMedia = (path: string) => isSupportedFile(path) && !isUnfinished(path)

/** What an export may have written beside the media. */
export const isCaptionFile = (path: string) => CAPTION_EXTENSIONS.has(extensionOf(path))

/** Only the part below the watched folder counts: the folder itself was chosen, wherever it lies. */
export function isBelowDotName(folder: string, path: string): boolean {
  return `${sep}${relative(folder, path)}`.includes(`${sep}.`)
}

/** Decides by the path alone, for files and folders alike. What the application makes of a file is no new file. */
export function isLeftOut({ folderPath, recursiveIncludeHidden }: WatchConfig, path: string): boolean {
  if (path === folderPath) return false
  if (isIgnoredSystemFile(path) || isOwnHelper(path) || isInside(CONFIG.dirs.appDir, path)) return true
  return !recursiveIncludeHidden && isBelowDotName(folderPath, path)
}
