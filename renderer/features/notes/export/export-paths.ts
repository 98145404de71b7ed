import { CONFIG } from '@renderer/config/config'
import { type CaptionFormat, getCaptionFileExtension } from '@shared/export/formats'
import { toFileStem } from '@shared/utils/file-stem'
import { withForwardSlashes } from '@shared/utils/windows-path'

const LAST_DIRECTORY_KEY = 'qm:last-transcription-export-directory'

export const normalizePath = withForwardSlashes
export const trimTrailingSlash = (path: string) => path.replace(/\/+$/, '')

const asDirectory = (path: string) => trimTrailingSlash(normalizePath(path))

/** Empty for a path without a folder, and for a file in the root folder. */
export function getParentDirectoryPath(path = ''): string {
  const normalized = normalizePath(path)
  return normalized.slice(0, Math.max(0, normalized.lastIndexOf('/')))
}

/** A dot that begins the name starts no extension. */
export function getFileNameWithoutExtension(path = ''): string {
  const name = normalizePath(path).split('/').at(-1) ?? ''
  const dot = name.lastIndexOf('.')
  return dot > 0 ? name.slice(0, dot) : name
}

export const buildExportFileName = (title: string, format: CaptionFormat) =>
  `${toFileStem(title) || 'transcription'}.${getCaptionFileExtension(format)}`

export const joinDirectoryAndFileName = (directory: string, fileName: string) => `${asDirectory(directory)}/${fileName}`

export function readLastExportDirectory(): string {
  try {
    return normalizePath(localStorage.getItem(LAST_DIRECTORY_KEY) ?? '')
  } catch {
    return ''
  }
}

export function writeLastExportDirectory(directory: string): void {
  try {
    localStorage.setItem(LAST_DIRECTORY_KEY, asDirectory(directory))
  } catch {
    // The file is written; the next dialog merely starts elsewhere.
  }
}

export const resolveInitialExportDirectory = (preferred = ''): string =>
  asDirectory(preferred) || readLastExportDirectory() || normalizePath(CONFIG.dirs.homeDir)
