import { CaptionFormat } from '@shared/export/formats'
import type { WatchConfig } from '@shared/types/watch'

/** What the dialog's first tab edits. */
export interface FolderValues {
  folderPath: string
  name: string
  recursive: boolean
  recursiveIncludeHidden: boolean
  autoExport: boolean
  exportFormat: CaptionFormat
  /** Empty puts each export beside its source. */
  exportPath: string
  deleteSourceFile: boolean
  systemNotification: boolean
}

/** The folder's own name, or what stands in for it: "D:" for a drive. */
export function deriveWatchNameFromFolderPath(folderPath: string): string {
  const path = folderPath.trim()
  return path.split(/[\\/]/).findLast(Boolean) ?? path
}

export const newFolderValues = (folderPath: string): FolderValues => ({
  folderPath,
  name: deriveWatchNameFromFolderPath(folderPath),
  recursive: false,
  recursiveIncludeHidden: false,
  autoExport: false,
  exportFormat: CaptionFormat.Markdown,
  exportPath: '',
  deleteSourceFile: false,
  systemNotification: false,
})

export const storedFolderValues = (config: WatchConfig): FolderValues => ({
  folderPath: config.folderPath,
  name: config.name,
  recursive: config.recursive,
  recursiveIncludeHidden: config.recursiveIncludeHidden,
  autoExport: config.autoExport,
  exportFormat: (config.exportFormat as CaptionFormat | null) || CaptionFormat.Text,
  exportPath: config.exportPath ?? '',
  deleteSourceFile: config.deleteSourceFile,
  systemNotification: config.systemNotification,
})

/** A name that the user has typed outlives another choice of folder. */
export function withFolderPath(values: FolderValues, folderPath: string): FolderValues {
  const typed = values.name.trim()
  const isDerived = !typed || typed === deriveWatchNameFromFolderPath(values.folderPath)
  return { ...values, folderPath, name: isDerived ? deriveWatchNameFromFolderPath(folderPath) : values.name }
}

/** The dialog shows the watched folder where each export goes beside its source, so choosing it means just that. */
export const withExportPath = (values: FolderValues, path: string): FolderValues => ({
  ...values,
  exportPath: path === values.folderPath ? '' : path,
})
