import { configStore } from '@main/core/config-store'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { pathAccess } from '@main/core/path-access'
import { menu, type Sender } from '@platform'
import type { MenuRuntimeState } from '@shared/menu/runtime-state'
import type { DrawnMenuItem } from '@shared/types/drawn-menu'
import { IpcMainSendType } from '@shared/types/ipc'
import { getMainWindow, sendMessageToAllWindows } from '../core/events/open-windows'
import { menuManager } from './menu/menu-manager'
import { quitGuard } from './quit/quit-guard'

export class AppActions {
  /** Stops the running work when it answers true, but leaves quitting to the caller. */
  confirmCloseApp(): Promise<boolean> {
    return quitGuard.confirmCloseApp()
  }

  /** Quits as the Exit entry does: after a question, if work is running. */
  quit(): Promise<void> {
    return quitGuard.confirmAndQuit()
  }

  /** A release build decides at start whether it allows the tools, so there they open from the next start on. */
  openDevTools(): void {
    getMainWindow()?.page.openDevTools()
    configStore.setValue('devtools', true)
  }

  /** None while the default holds. */
  getModelSaveLocation(): string | undefined {
    return configStore.getValue('modelSaveLocation')
  }

  /** Pages may read the model folder, so a new one must be a folder that the user chose. Empty means the default. */
  syncRuntimeConfig({ modelSaveLocation }: { modelSaveLocation?: string | null }): void {
    const folder = modelSaveLocation?.trim()
    if (folder && folder !== configStore.getModelSaveLocation()) pathAccess.assertUsableFolder(folder)
    configStore.setModelSaveLocation(folder)
  }

  updateMenuLanguage(language: string): void {
    void observeEvent({
      event: 'menu.update-language',
      context: { language },
      handler: (collector) => {
        collector.addMessage('Updating menu language')
        attempt(collector, 'Menu language updated', 'Menu language update failed', () => {
          menuManager.setLanguage(language)
          sendMessageToAllWindows(IpcMainSendType.MenuLanguageChange, language)
        })
      },
    })
  }

  updateMenuRuntimeState(state: MenuRuntimeState): Promise<void> {
    return observeOperation({
      event: 'menu.update-runtime-state',
      context: { recentFilesCount: state.recentFiles.length },
      handler: (collector) => {
        collector.addMessage('Syncing menu runtime state')
        attempt(collector, 'Menu runtime state synced', 'Menu runtime state sync failed', () =>
          menuManager.applyState(state),
        )
      },
    })
  }

  /** The menu that the title bar has to draw: none where the desktop shows it. Changes come on "menu.state.update". */
  getApplicationMenu(): DrawnMenuItem[] {
    return menu.isNative ? [] : menu.describe()
  }

  /** The editing entries act on whatever has the focus in the calling page. False for an unknown or disabled entry. */
  runMenuItem(id: string, sender: Sender): boolean {
    return menu.activate(id, sender.window)
  }
}

/** A menu that cannot follow is worth a log record, not an error in the page. */
function attempt(collector: OperationCollector, success: string, failure: string, work: () => void): void {
  try {
    work()
    collector.end({ status: 'success', message: success })
  } catch (error) {
    collector.end({ status: 'fail', message: failure, extra: { error: String(error) } })
  }
}

export const appActions = new AppActions()
