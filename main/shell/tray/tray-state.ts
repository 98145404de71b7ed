/*
 * Gathers what the tray menu shows: the main window's report of what the user is doing, joined
 * with the models, permissions and recent media that this process reads itself.
 * `fetchRuntimeState` reads its own part first, then asks the window by message and waits 1.5
 * seconds at most. The last joined state is remembered; it answers when there is no window, and
 * its recent files stand in when a newer list is empty.
 */
import { randomUUID } from 'node:crypto'
import { configStore } from '@main/core/config-store'
import { getMainWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { mediaAction } from '@main/library/media.action'
import { readModelFolder } from '@main/models/folder/inventory'
import { type DesktopWindow, ipc, privacy } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  DEFAULT_MENU_RUNTIME_STATE,
  MAX_RECENT_FILES,
  type MenuRuntimeState,
  type RecentFile,
  type TrayRuntimeResponse,
  toRecentFile,
} from '@shared/menu/runtime-state'
import { IpcMainSendType } from '@shared/types/ipc'

const TRAY_RUNTIME_REQUEST_TIMEOUT_MS = 1500

/** What the tray's menu is built from. The main window knows what the user is doing; we know models and media. */
export class TrayState {
  /**
   * Replaced when a window has answered, and not by a state that this process put together alone.
   * Until the first answer it holds the defaults.
   */
  private lastRuntimeState: MenuRuntimeState = DEFAULT_MENU_RUNTIME_STATE

  async fetchRuntimeState(): Promise<MenuRuntimeState> {
    const window = getMainWindow()
    if (!window) return this.lastRuntimeState
    const own = await this.fetchRuntimeStateFromMainProcess()
    // The reads above take time, in which the window may have been closed, so it is checked again
    // before it is asked.
    const reported = window.isDestroyed() ? undefined : await askWindow(window)
    if (!reported) return own

    const { isModelAvailable, hasMicrophonePermission, hasScreenPermission } = own
    // An empty list from the window does not clear the remembered one. The files in `own` count
    // when the window gives no answer.
    const recentFiles = reported.recentFiles.length > 0 ? reported.recentFiles : this.lastRuntimeState.recentFiles
    // The three flags come after the spread, so our own values replace whatever the window
    // reported for them.
    this.lastRuntimeState = { ...reported, isModelAvailable, hasMicrophonePermission, hasScreenPermission, recentFiles }
    return this.lastRuntimeState
  }

  private async fetchRuntimeStateFromMainProcess(): Promise<MenuRuntimeState> {
    try {
      // A failure in the model or permission checks drops all three flags to their defaults.
      // `readRecentFiles` handles its own errors, so a database failure leaves the flags intact.
      return {
        ...DEFAULT_MENU_RUNTIME_STATE,
        isModelAvailable: await hasModel(),
        hasMicrophonePermission: await isPermitted('microphone'),
        hasScreenPermission: await isPermitted('screen'),
        recentFiles: await this.readRecentFiles(),
      }
    } catch (error) {
      OBS_LOGGER.error({
        event: 'trayaction.fetch-runtime-state-from-main-process',
        message: 'Failed to fetch runtime state from main process',
        context: { error: tryGetErrorMessage(error) },
      })
      return { ...DEFAULT_MENU_RUNTIME_STATE, recentFiles: this.lastRuntimeState.recentFiles }
    }
  }

  private async readRecentFiles(): Promise<RecentFile[]> {
    try {
      const media = await mediaAction.getRecentMedia(MAX_RECENT_FILES)
      if (media.length > 0) return media.map(toRecentFile)
    } catch (error) {
      OBS_LOGGER.warn({
        event: 'trayaction.fetch-recent-files',
        message: 'Failed to fetch recent files from database',
        context: { error: tryGetErrorMessage(error) },
      })
    }
    // Reached both after a failure and when the database has no media.
    return this.lastRuntimeState.recentFiles
  }
}

/** Most desktops tell nothing until a capture is tried, so what is unknown counts as permitted. */
async function isPermitted(kind: 'microphone' | 'screen'): Promise<boolean> {
  return ['granted', 'unknown'].includes(await privacy.getMediaAccessStatus(kind))
}

async function hasModel(): Promise<boolean> {
  const folder = await readModelFolder(configStore.getModelSaveLocation())
  return [folder.models, folder.sherpaModels, folder.sherpaOnnxModels, folder.mlEngineAsrModels].some(
    (kind) => kind.length > 0,
  )
}

/** Answers nothing when the window is silent: a page that hangs must not take the tray's Quit entry with it. */
function askWindow(window: DesktopWindow): Promise<MenuRuntimeState | undefined> {
  const requestId = randomUUID()
  return new Promise((resolve) => {
    // Runs for an answer and for the timeout alike and clears away the other, so no listener stays
    // behind from one request to the next.
    const finish = (state?: MenuRuntimeState) => {
      stopListening()
      clearTimeout(timer)
      resolve(state)
    }
    const stopListening = ipc.on(IpcMainSendType.TrayRuntimeStateResponse, (_sender, message) => {
      const response = message as TrayRuntimeResponse | undefined
      // An answer that comes after its timeout carries an older id, so it cannot settle a later
      // request.
      if (response?.requestId === requestId) finish(response.state)
    })
    const timer = setTimeout(() => {
      OBS_LOGGER.warn({ event: 'trayaction.tray-runtime-request-timed-out', message: 'Tray runtime request timed out' })
      finish()
    }, TRAY_RUNTIME_REQUEST_TIMEOUT_MS)
    // Sent last, when the listener and the timer both exist, so that even an immediate answer is
    // heard.
    window.page.send(IpcMainSendType.TrayRuntimeStateRequest, { requestId })
  })
}
