import type { DesktopWindow } from './window'

export interface FileFilter {
  name: string
  /** Without the dot; "*" lets everything through. */
  extensions: string[]
}

export interface SaveDialogOptions {
  parent?: DesktopWindow
  title?: string
  /** A folder, a file name, or both. */
  defaultPath?: string
  filters?: FileFilter[]
  /** What the built-in chooser speaks, where the desktop has none. Default: the system's language. */
  language?: string
}

export interface OpenDialogOptions extends SaveDialogOptions {
  /** Default: one file. With "openDirectory", folders are chosen in place of files. */
  properties?: ('openFile' | 'openDirectory' | 'multiSelections' | 'createDirectory')[]
}

export interface MessageBoxOptions {
  parent?: DesktopWindow
  type?: 'none' | 'info' | 'question' | 'warning' | 'error'
  title?: string
  message: string
  detail?: string
  /** Default: one "OK". */
  buttons?: string[]
  defaultId?: number
  /** The answer when the box is dismissed without a button. Default 0. */
  cancelId?: number
}

/** Dialogs work on every desktop: where it offers none, the host shows its own. */
export interface Dialog {
  /** Asked for each dialog of the host's own. Without it they look as the system does. */
  theme?: () => 'light' | 'dark'
  showOpenDialog(options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }>
  showSaveDialog(options: SaveDialogOptions): Promise<{ canceled: boolean; filePath?: string }>
  showMessageBox(options: MessageBoxOptions): Promise<{ response: number }>
  /** For a failed start. Always writes to standard error, shows a box if anybody can see one, and never rejects. */
  showErrorBox(title: string, message: string): Promise<void>
}
