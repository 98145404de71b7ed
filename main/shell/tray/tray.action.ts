import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { restoreMainWindow } from '@main/core/events/open-windows'
import { isDictationSwitchedOn } from '@main/dictation/menu-command'
import { createBuildOptions, toMenuItems } from '@main/shell/menu/menu-items'
import { menuManager } from '@main/shell/menu/menu-manager'
import { quitGuard } from '@main/shell/quit/quit-guard'
import { type MenuItem, type TrayIcon, tray } from '@platform'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import { MenuActionId } from '@shared/menu/menu-action'
import type { MenuCommand } from '@shared/menu/menu-entry'
import { buildTrayMenu, type WrappedCommand } from '@shared/menu/tray-menu'
import { TrayState } from './tray-state'

interface FixedLabels {
  open: string
  quit: string
}

export class TrayAction {
  private icon?: TrayIcon
  private contextMenu: MenuItem[] = []
  private currentLanguage = 'en'
  private readonly state = new TrayState()

  /** With the icon there already, this only refreshes its menu. */
  initTray(): void {
    if (!this.icon) {
      this.icon = tray.create(join(CONFIG.dirs.staticResources, 'icons', 'logo-tray.png'))
      this.icon.on('click', restoreMainWindow).on('right-click', () => this.refreshContextMenu())
      // The full menu waits for the main window's answer; Open and Quit must work before that.
      this.install(getI18nTexts(this.currentLanguage).backend.tray)
    }
    this.updateTrayLanguage(this.currentLanguage)
  }

  destroyTray(): void {
    this.icon?.destroy()
    this.icon = undefined
    this.contextMenu = []
  }

  setTrayEnabled(enabled: boolean): void {
    if (enabled) this.initTray()
    else this.destroyTray()
  }

  /** The language is kept while the tray is off. */
  updateTrayLanguage(language: string): void {
    this.currentLanguage = language
    this.icon?.setToolTip(getI18nTexts(language).backend.tray.title)
    void this.refreshContextMenu()
  }

  /** Shows only Open and Quit, with these texts, until the next refresh. */
  updateTrayI18n(title: string, labels: FixedLabels): void {
    this.icon?.setToolTip(title)
    this.install(labels)
  }

  /** Only "tray.open" and "tray.quit" have ids. */
  triggerMenuAction(id: string): boolean {
    const click = id ? this.contextMenu.find((item) => item.id === id)?.click : undefined
    click?.()
    return click !== undefined
  }

  async refreshContextMenu(): Promise<void> {
    if (!this.icon) return
    const state = await this.state.fetchRuntimeState()
    // Read after the wait, so that a slow refresh cannot bring an earlier language back.
    const language = this.currentLanguage
    const sections = toMenuItems(buildTrayMenu(createBuildOptions(language, state)), runCommand)
    this.install(getI18nTexts(language).backend.tray, sections)
  }

  private install(labels: FixedLabels, sections: MenuItem[] = []): void {
    if (!this.icon) return
    const separator: MenuItem = { type: 'separator' }
    this.contextMenu = [
      { id: 'tray.open', label: labels.open, click: restoreMainWindow },
      ...(sections.length > 0 ? [separator, ...sections] : []),
      separator,
      { id: 'tray.quit', label: labels.quit, click: () => quitGuard.confirmAndQuit() },
    ]
    this.icon.setContextMenu(this.contextMenu)
  }
}

function runCommand({ actionId, payload }: MenuCommand): void {
  if (actionId !== MenuActionId.TRAY_OPEN_WINDOW) {
    menuManager.triggerAction(actionId, payload)
    return
  }
  const wrapped = payload as WrappedCommand
  // Dictation types into the program that has the focus.
  const keepsFocus = wrapped.action === MenuActionId.TRANSCRIPTION_VOICE_DICTATION && isDictationSwitchedOn()
  if (!keepsFocus) restoreMainWindow()
  if (wrapped.action) menuManager.triggerAction(wrapped.action, wrapped.payload)
}

export const trayAction = new TrayAction()
