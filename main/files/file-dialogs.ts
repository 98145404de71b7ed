/*
 * Shows the open and save dialogs in the application's language and turns their answers into paths
 * or undefined. The open dialog belongs to the focused window and is recorded as an observed
 * operation; the save dialog is given no parent and is not recorded.
 */
import { appLanguage } from '@main/core/language'
import { observeOperation } from '@main/core/observe'
import { dialog, type FileFilter, type OpenDialogOptions, windows } from '@platform'

export interface SelectFilesRequest {
  directory?: boolean
  multiple?: boolean
  canCreateFolder?: boolean
  filters?: FileFilter[]
  defaultPath?: string
}

export interface SaveRequest {
  title?: string
  /** The proposed path or file name. */
  name?: string
  filters?: FileFilter[]
}

/** Answers nothing when the user cancels, or when no window of ours has the focus. */
export async function selectFiles(request: SelectFilesRequest = {}): Promise<string[] | undefined> {
  const { directory, multiple, canCreateFolder, filters, defaultPath } = request
  const parent = windows.getFocused()
  if (!parent) return undefined
  const language = appLanguage.current
  // Either folders or files can be picked, not both. A request with `directory` and `multiple`
  // gives ['openDirectory', 'multiSelections'].
  const properties: OpenDialogOptions['properties'] = [directory ? 'openDirectory' : 'openFile']
  if (multiple) properties.push('multiSelections')
  if (canCreateFolder) properties.push('createDirectory')

  return observeOperation({
    event: 'file.select',
    context: { directory, multiple, canCreateFolder },
    handler: async (collector) => {
      const { canceled, filePaths } = await dialog.showOpenDialog({
        parent,
        properties,
        filters,
        defaultPath,
        language,
      })
      collector.addExtra({ canceled, filePaths })
      // An empty list counts as a cancel, so a caller that receives an array can rely on at least
      // one path.
      if (canceled || filePaths.length === 0) {
        collector.end({ status: 'cancel', message: 'User canceled file selection' })
        return undefined
      }
      collector.end({
        status: 'success',
        message: 'File selection completed',
        context: { fileCount: filePaths.length },
      })
      return filePaths
    },
  })
}

export async function selectSavePath({ title, name, filters }: SaveRequest = {}): Promise<string | undefined> {
  const { canceled, filePath } = await dialog.showSaveDialog({
    title,
    defaultPath: name,
    filters,
    language: appLanguage.current,
  })
  // An empty path becomes undefined as well, which leaves callers a single value to test for.
  return canceled ? undefined : filePath || undefined
}
