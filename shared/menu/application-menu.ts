/*
 * Builds the application menu as plain entries, from translated texts and the platform.
 * buildApplicationMenu picks the sections and joins them in display order, and small builders fill
 * each section. An entry carries either a role, which the desktop carries out, or a command id
 * from MenuActionId. The templates may name commands that a build cannot serve; keepAvailable is
 * the step that prunes them.
 */
import type { MenuTexts } from '@shared/i18n/shell-texts'
import { MenuActionId } from './menu-action'
import { commandEntry, type MenuEntry, SEPARATOR } from './menu-entry'
import type { MenuRuntimeSnapshot } from './runtime-state'
import { getAccelerator } from './shortcuts'

export interface MenuBuildOptions {
  texts: MenuTexts
  /** As `process.platform` names it. */
  platform: string
  isProduction: boolean
  /**
   * Read by buildTrayMenu, which takes the same options. The application menu does not depend on
   * it.
   */
  runtime: MenuRuntimeSnapshot
}

/**
 * Help follows the platform's own sections, and Developer comes last and only outside production.
 */
export function buildApplicationMenu({ texts, platform, isProduction }: MenuBuildOptions): MenuEntry[] {
  const isMac = platform === 'darwin'
  // On macOS the app menu holds About, the settings and Quit, so no File menu is built there.
  // Elsewhere File holds nothing but Exit.
  const sections = isMac
    ? [buildAppMenu(texts), buildEditMenu(texts), buildWindowMenu(texts)]
    : [buildMinimalFileMenu(texts), buildEditMenu(texts)]
  return [...sections, buildHelpMenu(texts, isMac), ...(isProduction ? [] : [buildDeveloperMenu(texts)])]
}

/** Stands in when the real menu cannot be built, so it depends on no text table. */
export const FALLBACK_MENU: MenuEntry[] = [
  {
    label: 'File',
    submenu: [
      commandEntry('Open File', MenuActionId.FILE_OPEN),
      SEPARATOR,
      commandEntry('Exit', MenuActionId.FILE_EXIT),
    ],
  },
  { label: 'Help', submenu: [commandEntry('Documentation', MenuActionId.HELP_DOCUMENTATION)] },
]

/**
 * Services has an empty submenu on purpose: keepAvailable drops emptied menus without a role, and
 * the role is what keeps this one. Quit is a role too, so it does not send FILE_EXIT.
 */
function buildAppMenu({ app, help }: MenuTexts): MenuEntry {
  return {
    label: app.label,
    submenu: [
      { label: help.about, role: 'about' },
      SEPARATOR,
      commandEntry(app.preferences, MenuActionId.VIEW_SETTINGS, 'Command+,'),
      SEPARATOR,
      { role: 'services', submenu: [] },
      SEPARATOR,
      { role: 'hide' },
      { role: 'hideOthers' },
      { role: 'unhide' },
      SEPARATOR,
      { role: 'quit' },
    ],
  }
}

/**
 * The key comes from the shortcut table, here "CommandOrControl+Q", so a change there reaches this
 * entry as well.
 */
function buildMinimalFileMenu({ file }: MenuTexts): MenuEntry {
  const exit = commandEntry(file.exit, MenuActionId.FILE_EXIT, getAccelerator(MenuActionId.FILE_EXIT))
  return { label: file.label, submenu: [exit] }
}

/**
 * Roles only. With no command on them, these entries pass keepAvailable whatever the build offers.
 */
function buildEditMenu({ edit }: MenuTexts): MenuEntry {
  return {
    label: edit.label,
    submenu: [
      { label: edit.undo, role: 'undo' },
      { label: edit.redo, role: 'redo' },
      SEPARATOR,
      { label: edit.cut, role: 'cut' },
      { label: edit.copy, role: 'copy' },
      { label: edit.paste, role: 'paste' },
      SEPARATOR,
      { label: edit.selectAll, role: 'selectAll' },
    ],
  }
}

function buildWindowMenu({ window }: MenuTexts): MenuEntry {
  return {
    label: window.label,
    role: 'windowMenu',
    submenu: [
      { label: window.minimize, role: 'minimize' },
      { label: window.zoom, role: 'zoom' },
      SEPARATOR,
      { label: window.fullScreen, role: 'togglefullscreen' },
      SEPARATOR,
      { role: 'front' },
    ],
  }
}

/**
 * About is left out on macOS because the app menu has it. The separator goes with it, or the menu
 * would start with one.
 */
function buildHelpMenu({ help }: MenuTexts, isMac: boolean): MenuEntry {
  return {
    label: help.label,
    submenu: [
      ...(isMac ? [] : [commandEntry(help.about, MenuActionId.HELP_ABOUT), SEPARATOR]),
      commandEntry(help.documentation, MenuActionId.HELP_DOCUMENTATION),
      commandEntry(help.feedback, MenuActionId.HELP_FEEDBACK),
    ],
  }
}

/**
 * Shared with the tray, which appends the same section outside production.
 */
export function buildDeveloperMenu({ developer }: MenuTexts): MenuEntry {
  return {
    label: developer.label,
    submenu: [
      commandEntry(developer.toggleDevtools, MenuActionId.DEVELOPER_TOGGLE_DEVTOOLS, 'F12'),
      SEPARATOR,
      commandEntry(developer.toggleCaptionWindowDevtools, MenuActionId.DEVELOPER_TOGGLE_CAPTION_WINDOW_DEVTOOLS),
      commandEntry(
        developer.toggleGlobalRealtimeWindowDevtools,
        MenuActionId.DEVELOPER_TOGGLE_GLOBAL_REALTIME_WINDOW_DEVTOOLS,
      ),
      commandEntry(developer.toggleDictationWindowDevtools, MenuActionId.DEVELOPER_TOGGLE_DICTATION_WINDOW_DEVTOOLS),
    ],
  }
}
