/*
 * Tells the tray, on request, what this window knows: permissions, running work, models, AI
 * services and recent files. A request with an id starts a new collection, and the answer goes
 * back under the same id. Failures are logged and bridged: failed permission checks count as
 * refused, a failed media load leaves the list as it is, and any other error brings back the state
 * collected last. That state is shared by all requests.
 */
import { ipcAction } from '@renderer/ipc/action'
import { listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { hasDownloadedModel } from '@renderer/services/use-check-model'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useMediaStore } from '@renderer/store/media.store'
import { trayFlagsOfRunningWork } from '@renderer/store/running-work'
import { newestFirst } from '@renderer/utils/date'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  DEFAULT_MENU_RUNTIME_STATE,
  MAX_RECENT_FILES,
  type MenuRuntimeState,
  type TrayRuntimeRequest,
  toRecentFile,
} from '@shared/menu/runtime-state'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LightMedia } from '@shared/types/records'

const reasonOf = (error: unknown) => ({ error: tryGetErrorMessage(error) })

/**
 * A note without a date is compared as an empty string and goes to the end. `toSorted` makes a new
 * array, so the list in the store keeps its order.
 */
const collectRecentFiles = (mediaList: LightMedia[]) =>
  mediaList
    .toSorted((a, b) => newestFirst(a.updatedAt || '', b.updatedAt || ''))
    .slice(0, MAX_RECENT_FILES)
    .map(toRecentFile)

async function fetchPermissions() {
  const source = PERMISSION_DEBUG_SOURCE.menuStoreTrayRuntimeSync
  // The two checks fail together: one rejection is enough for both to be reported as false, even
  // if the other permission was granted.
  const [hasMicrophonePermission, hasScreenPermission] = await Promise.all([
    ipcAction.recording.checkMicrophonePermission(source),
    ipcAction.recording.checkScreenCaptureAccess(source),
  ]).catch((error) => {
    const message = 'Failed to refresh permissions'
    OBS_LOGGER.error({ event: 'menu.permissions.refresh', message, extra: reasonOf(error) })
    return [false, false] as const
  })
  return { hasMicrophonePermission, hasScreenPermission }
}

async function ensureMediaList(): Promise<void> {
  // A list with entries is used as it stands, without a reload. After a load this `mediaList` is
  // still the old, empty one, so the caller reads the store again.
  const { mediaList, actions } = useMediaStore.getState()
  if (mediaList.length > 0) return
  await actions.loadList().catch((error) => {
    const message = 'Failed to load media list for tray runtime'
    OBS_LOGGER.warn({ event: 'menu.runtime.media.load', message, extra: reasonOf(error) })
  })
}

async function collectMenuRuntimeState(): Promise<MenuRuntimeState> {
  // Both run at the same time, which costs the longer wait and not the sum. The stores are read
  // only afterwards, when the media list is in place.
  const [permissions] = await Promise.all([fetchPermissions(), ensureMediaList()])
  // Later entries replace earlier ones. If the running work yields just `isRecording`, the flags
  // it does not mention keep their default.
  return {
    ...DEFAULT_MENU_RUNTIME_STATE,
    ...permissions,
    ...trayFlagsOfRunningWork(),
    isModelAvailable: hasDownloadedModel(useConfigStore.getState()),
    aiServicesConfigured: useAiServiceStore.getState().aiServices.length > 0,
    recentFiles: collectRecentFiles(useMediaStore.getState().mediaList),
  }
}

let lastState: MenuRuntimeState = DEFAULT_MENU_RUNTIME_STATE

async function answerTray(request?: Partial<TrayRuntimeRequest>): Promise<void> {
  // Without an id the answer could not be matched to a request, so none is sent.
  if (!request?.requestId) {
    OBS_LOGGER.warn({ event: 'menu.runtime.request.invalid', message: 'Tray runtime request missing requestId' })
    return
  }
  try {
    // Assigned only once the collection has succeeded. If it throws, the former state remains and
    // is sent below; before the first success that is the default state.
    lastState = await collectMenuRuntimeState()
  } catch (error) {
    const message = 'Failed to refresh runtime for tray request'
    OBS_LOGGER.error({ event: 'menu.runtime.request.sync-failed', message, extra: reasonOf(error) })
  }
  window.shellBridge.send(IpcMainSendType.TrayRuntimeStateResponse, { requestId: request.requestId, state: lastState })
}

/** The tray asks before it shows its menu, and waits a second and a half at most. Called once for a page. */
export function registerTrayRuntimeStateListener(): void {
  listenManyIPC({ [IpcMainSendType.TrayRuntimeStateRequest]: answerTray })
}
