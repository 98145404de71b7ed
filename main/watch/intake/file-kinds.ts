import { basename, extname, relative, sep } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isInside } from '@main/core/files'
import { IGNORE_MACOS_FILES, IGNORE_WINDOWS_FILES } from '@shared/constants/system-files'
import { CaptionFormatExtensionMap } from '@shared/export/formats'
import type { WatchConfig } from '@shared/types/watch'

const SYSTEM_FILES = new Set([...IGNORE_MACOS_FILES, ...IGNORE_WINDOWS_FILES])
const CAPTION_EXTENSIONS = new Set<string>(Object.values(CaptionFormatExtensionMap))

const extensionOf = (path: string) => extname(path).slice(1).toLowerCase()

export const isIgnoredSystemFile = (path: string) => SYSTEM_FILES.has(basename(path))

export function isSupportedFile(path: string): boolean {
  const { audio, video } = CONFIG.supportMediaFile
  return [...audio, ...video].includes(extensionOf(path))
}

/** What an export may have written beside the media. */
export const isCaptionFile = (path: string) => CAPTION_EXTENSIONS.has(extensionOf(path))

/** Only the part below the watched folder counts: the folder itself was chosen, wherever it lies. */
export function isBelowDotName(folder: string, path: string): boolean {
  return `${sep}${relative(folder, path)}`.includes(`${sep}.`)
}

/** Decides by the path alone, for files and folders alike. What the application makes of a file is no new file. */
export function isLeftOut({ folderPath, recursiveIncludeHidden }: WatchConfig, path: string): boolean {
  if (path === folderPath) return false
  if (isIgnoredSystemFile(path) || isInside(CONFIG.dirs.appDir, path)) return true
  return !recursiveIncludeHidden && isBelowDotName(folderPath, path)
}
