import type { FileChooserTexts } from '@shared/i18n/en/file-chooser'
import type { FileFilter, MessageBoxOptions } from '../../types/dialog'

export type MessageBoxView = Omit<MessageBoxOptions, 'parent'> & { kind: 'message'; buttons: string[] }

export interface FileChooserView {
  kind: 'files'
  mode: 'file' | 'folder' | 'save'
  isMultiple: boolean
  folder: string
  name: string
  filters: FileFilter[]
  places: { name: string; path: string }[]
  texts: FileChooserTexts
  locale: string
}

export interface Listing {
  folder: string
  /** `modifiedAt` is in milliseconds since the epoch. */
  entries: { name: string; isFolder: boolean; bytes?: number; modifiedAt?: number }[]
}

export type Verdict =
  | { type: 'chosen'; paths: string[] }
  | { type: 'enter'; folder: string }
  | { type: 'refused'; reason: 'notFound' | 'replaceQuestion' }

/** What the page of one of the host's own dialogs may ask. */
export interface DialogRequests {
  describe(): (MessageBoxView | FileChooserView) & { theme?: string }
  /** The controls are in place. The window shows only now: a key pressed in the empty page would be lost. */
  ready(): void
  /** Closes the dialog with the number of a button; without one, as dismissed. */
  finish(button?: number): void
  list(folder: string, name: string, filter: number): Listing
  createFolder(folder: string, name: string): string
  /** The dialog closes when the verdict is "chosen". */
  choose(folder: string, names: string[], mayReplace: boolean): Verdict
}
