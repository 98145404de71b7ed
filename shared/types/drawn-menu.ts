/** An entry of the application menu, for a title bar that draws the menu itself. */
export interface DrawnMenuItem {
  /** Hand it back to the main process to run the entry. */
  id: string
  type: 'normal' | 'separator'
  label: string
  enabled: boolean
  /** Ready to show, such as "Ctrl+Q". */
  shortcut?: string
  submenu?: DrawnMenuItem[]
}
