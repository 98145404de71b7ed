/*
 * Keeps the state that the application menu depends on and installs a new menu when it changes.
 * Language and runtime state feed the build options, these give a template, and the template
 * becomes items whose clicks lead through `triggerAction` to the action router. If building or
 * installing throws, a fixed fallback menu is installed instead. The language lives in the shared
 * `appLanguage`, not in this class.
 */
import { getMainWindow } from '@main/core/events/open-windows'
import { appLanguage } from '@main/core/language'
import { OBS_LOGGER } from '@main/core/logger'
import { observeEvent } from '@main/core/observe-event'
import { menu } from '@platform'
import { buildApplicationMenu, FALLBACK_MENU } from '@shared/menu/application-menu'
import type { MenuActionId } from '@shared/menu/menu-action'
import type { MenuEntry } from '@shared/menu/menu-entry'
import { DEFAULT_MENU_RUNTIME_STATE, type MenuRuntimeState } from '@shared/menu/runtime-state'
import { IpcMainSendType } from '@shared/types/ipc'
import { deepEqual } from '@shared/utils/deep-equal'
import { MenuActionRouter } from './menu-action-router'
import { createBuildOptions, toMenuItems } from './menu-items'

/** Owns the application menu. Before `initialize` it only collects changes; afterwards each one rebuilds the menu. */
export class MenuManager {
  readonly actionRouter = new MenuActionRouter()
  private runtimeState: MenuRuntimeState = DEFAULT_MENU_RUNTIME_STATE
  private initialized = false

  initialize(language = appLanguage.current): void {
    // Has to precede the rebuild, which reads the language from there.
    appLanguage.current = language
    this.rebuildMenu()
    this.initialized = true
  }

  setLanguage(language: string): void {
    if (language === appLanguage.current) return
    appLanguage.current = language
    if (this.initialized) this.rebuildMenu()
  }

  applyState(patch: Partial<MenuRuntimeState>): void {
    // The copy separates the stored list from the caller's. Otherwise a caller that adds to its
    // own array and passes it again would have it compared with itself, and the menu would not
    // change.
    const recentFiles = [...(patch.recentFiles ?? this.runtimeState.recentFiles)]
    const next = { ...this.runtimeState, ...patch, recentFiles }
    if (deepEqual(next, this.runtimeState)) return
    // Replaced, never modified in place, because the first state is the shared default object.
    this.runtimeState = next
    if (this.initialized) this.rebuildMenu()
  }

  triggerAction(actionId: MenuActionId, payload?: unknown): void {
    OBS_LOGGER.debug({ event: 'menu.action', message: 'Menu action triggered', context: { actionId, payload } })
    // The promise can be dropped because `execute` catches its own errors.
    void this.actionRouter.execute(actionId, payload)
  }

  /** The new menu is in place when this returns; only its log record follows later. */
  private rebuildMenu(): void {
    void observeEvent({
      event: 'menu.rebuild',
      context: { language: appLanguage.current },
      handler: (collector) => {
        try {
          const options = createBuildOptions(appLanguage.current, this.runtimeState)
          this.install(buildApplicationMenu(options))
          collector.addMessage('Menu rebuilt successfully')
          collector.addContext({ isBusy: options.runtime.isBusy })
          collector.end({ status: 'success', message: 'Menu rebuilt' })
        } catch (error) {
          collector.end({ status: 'fail', message: 'Failed to rebuild menu', extra: { error: String(error) } })
          // A failure of the fallback is only logged; there is no further attempt until the next
          // change.
          this.createFallbackMenu()
        }
      },
    })
  }

  private createFallbackMenu(): void {
    void observeEvent({
      event: 'menu.fallback',
      handler: (collector) => {
        collector.addMessage('[MenuManager] Creating fallback menu')
        try {
          this.install(FALLBACK_MENU)
          collector.end({ status: 'success', message: 'Fallback menu created' })
        } catch (error) {
          collector.end({ status: 'fail', message: 'Failed to create fallback menu', extra: { error: String(error) } })
        }
      },
    })
  }

  private install(template: MenuEntry[]): void {
    menu.setApplicationMenu(toMenuItems(template, ({ actionId, payload }) => this.triggerAction(actionId, payload)))
    // A menu that is not native is drawn by the page, so the page needs its description. It is
    // taken after the installation in order to describe the new menu, and without a main window
    // nothing is sent.
    if (!menu.isNative) getMainWindow()?.page.send(IpcMainSendType.MenuStateUpdate, menu.describe())
  }
}

export const menuManager = new MenuManager()
