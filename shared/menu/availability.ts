import { MenuActionId } from './menu-action'
import type { MenuEntry } from './menu-entry'
import type { WrappedCommand } from './tray-menu'

/**
 * The commands that have something behind them. The templates know more; an entry shows only once its command is
 * listed here, so a new feature adds its line and its entries appear.
 */
const WORKING_COMMANDS: ReadonlySet<MenuActionId> = new Set([
  MenuActionId.FILE_IMPORT_MEDIA,
  MenuActionId.FILE_RECENT_FILES,
  MenuActionId.FILE_EXIT,
  MenuActionId.VIEW_SETTINGS,
  MenuActionId.TRANSCRIPTION_RECORD_AUDIO,
  MenuActionId.TRANSCRIPTION_RECORD_APP,
  MenuActionId.TRANSCRIPTION_REALTIME,
  MenuActionId.TRANSCRIPTION_REALTIME_APP,
  MenuActionId.TRANSCRIPTION_GLOBAL,
  MenuActionId.TRANSCRIPTION_VOICE_DICTATION,
  MenuActionId.TRAY_STOP_TASK,
  MenuActionId.HELP_ABOUT,
  MenuActionId.DEVELOPER_TOGGLE_DEVTOOLS,
  MenuActionId.DEVELOPER_TOGGLE_CAPTION_WINDOW_DEVTOOLS,
  MenuActionId.DEVELOPER_TOGGLE_GLOBAL_REALTIME_WINDOW_DEVTOOLS,
  MenuActionId.DEVELOPER_TOGGLE_DICTATION_WINDOW_DEVTOOLS,
  MenuActionId.DEVELOPER_TOGGLE_DICTATION_DEBUG,
  MenuActionId.DEVELOPER_SHOW_DICTATION_WINDOW,
])

/** What a build may lack: the web site has the documentation, and the account server takes feedback. */
export interface BuildServices {
  hasWebsite: boolean
  hasAccount?: boolean
}

export function isCommandAvailable(actionId: MenuActionId, { hasWebsite, hasAccount = false }: BuildServices): boolean {
  if (actionId === MenuActionId.HELP_DOCUMENTATION) return hasWebsite
  if (actionId === MenuActionId.HELP_FEEDBACK) return hasAccount
  return WORKING_COMMANDS.has(actionId)
}

/** Drops the entries of other commands, the menus that this empties and the separators left with nothing to part. */
export function keepAvailable(entries: MenuEntry[], isAvailable: (actionId: MenuActionId) => boolean): MenuEntry[] {
  const kept: MenuEntry[] = []
  for (const entry of entries) {
    const actionId = effectiveCommand(entry)
    const submenu = entry.submenu && keepAvailable(entry.submenu, isAvailable)
    if (actionId && !isAvailable(actionId)) continue
    if (submenu?.length === 0 && !entry.role) continue
    if (isSeparator(entry) && (kept.length === 0 || isSeparator(kept.at(-1)))) continue
    kept.push(submenu ? { ...entry, submenu } : entry)
  }
  return isSeparator(kept.at(-1)) ? kept.slice(0, -1) : kept
}

const isSeparator = (entry?: MenuEntry) => entry?.type === 'separator'

function effectiveCommand({ command }: MenuEntry): MenuActionId | undefined {
  if (command?.actionId !== MenuActionId.TRAY_OPEN_WINDOW) return command?.actionId
  return (command.payload as WrappedCommand).action
}
