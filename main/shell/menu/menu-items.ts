import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { type MenuItem, menu } from '@platform'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import type { MenuBuildOptions } from '@shared/menu/application-menu'
import { isCommandAvailable, keepAvailable } from '@shared/menu/availability'
import type { MenuCommand, MenuEntry } from '@shared/menu/menu-entry'
import { createMenuRuntimeSnapshot, type MenuRuntimeState } from '@shared/menu/runtime-state'

export function createBuildOptions(language: string, state: MenuRuntimeState): MenuBuildOptions {
  return {
    texts: getI18nTexts(language).menu,
    // The macOS layout leans on entries that only the system's menu bar has, so a drawn menu never takes it.
    platform: menu.isNative ? CONFIG.platform : 'linux',
    isProduction: CONFIG.isProduction,
    runtime: createMenuRuntimeSnapshot(state, configStore.isFeatureEnabled('dictation')),
  }
}

/** Turns a template into what the desktop shows: only entries that work, each with its click. */
export function toMenuItems(template: MenuEntry[], onAction: (command: MenuCommand) => void): MenuItem[] {
  const toItem = ({ command, submenu, ...entry }: MenuEntry): MenuItem => ({
    ...entry,
    submenu: submenu?.map(toItem),
    click: command && (() => onAction(command)),
  })
  const build = { hasWebsite: Boolean(CONFIG.websiteUrl), hasAccount: CONFIG.hasAccount }
  return keepAvailable(template, (actionId) => isCommandAvailable(actionId, build)).map(toItem)
}
