import { ipcAction } from '@renderer/ipc/action'
import { ROUTER_PATH } from '@renderer/router-path'
import { openSupportPage } from '@renderer/services/crash/crash-escape'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { useThemeStore } from '@renderer/store/theme.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { sendWarning } from '@renderer/utils/notification'
import { chooseFilesForTranscription } from '@renderer/windows/home/open-files'
import { I18nKey } from '@shared/i18n/keys'
import { MenuActionId } from '@shared/menu/menu-action'
import type { RecentFile } from '@shared/menu/runtime-state'
import { SettingTabType } from '@shared/types/enums'
import { navigate } from 'wouter/use-browser-location'
import { checkActionConflict } from './working-status'

const dialogs = () => useWindowsStore.getState().actions
const closeSettingsIfOpen = () => dialogs().onOpenSettingModal(false)

/** Tells the user why, when work under way stands in the command's way. */
function isBlocked(actionId: MenuActionId, name: 'Navigation' | 'Exit'): boolean {
  const { reasonKey } = checkActionConflict(actionId)
  if (!reasonKey) return false
  const event = `menu_action.${name.toLowerCase()}.blocked`
  OBS_LOGGER.warn({ event, message: `${name} blocked by working state`, context: { actionId, reasonKey } })
  sendWarning(reasonKey)
  return true
}

function showPage(path: string): void {
  closeSettingsIfOpen()
  navigate(path)
}

function handleImportMedia(): Promise<void> {
  closeSettingsIfOpen()
  return chooseFilesForTranscription({ multiple: true })
}

function openRecentFile(payload: unknown): Promise<void> {
  return observeOperation({
    event: 'menu_action.file.recent.open',
    handler: async (operation) => {
      closeSettingsIfOpen()
      if (!payload) return operation.end({ status: 'cancel', message: 'Missing recent file payload' })
      const { loadList, loadMediaToDisplay } = useMediaStore.getState().actions
      const media = (await loadList()).find(({ filePath }) => filePath === (payload as RecentFile).path)
      navigate(ROUTER_PATH.Media)
      if (!media) return operation.end({ status: 'success', message: 'Recent file not found in media list' })
      await loadMediaToDisplay(media.id)
      operation.end({ status: 'success', message: 'Recent file opened from menu', context: { mediaId: media.id } })
    },
  })
}

function handleExportTranscription(): void {
  showPage(ROUTER_PATH.Media)
  if (useMediaStore.getState().media) dialogs().setExportCaptionModal(true)
  else sendWarning(I18nKey.warning.inLoading)
}

function switchView(actionId: MenuActionId, path: string): void {
  if (!isBlocked(actionId, 'Navigation')) showPage(path)
}

async function exit(): Promise<void> {
  if (isBlocked(MenuActionId.FILE_EXIT, 'Exit')) return
  closeSettingsIfOpen()
  await ipcAction.app.quit()
}

/** The editing, window and developer commands are missing because the main process carries them out itself. */
export const actionHandlers: Partial<Record<MenuActionId, (payload: unknown) => unknown>> = {
  [MenuActionId.FILE_IMPORT_MEDIA]: handleImportMedia,
  [MenuActionId.FILE_RECENT_FILES]: openRecentFile,
  [MenuActionId.FILE_EXPORT_TRANSCRIPTION]: handleExportTranscription,
  [MenuActionId.FILE_EXIT]: exit,
  [MenuActionId.VIEW_HOME]: () => switchView(MenuActionId.VIEW_HOME, ROUTER_PATH.Home),
  [MenuActionId.VIEW_MEDIA_LIBRARY]: () => switchView(MenuActionId.VIEW_MEDIA_LIBRARY, ROUTER_PATH.Media),
  [MenuActionId.VIEW_SETTINGS]: () => dialogs().openSettingModal(),
  [MenuActionId.VIEW_TOGGLE_THEME]: () => useThemeStore.getState().actions.toggleTheme(),
  [MenuActionId.AI_MODEL_MANAGEMENT]: () => dialogs().openSettingModal(SettingTabType.Transcription),
  [MenuActionId.HELP_ABOUT]: () => dialogs().openSettingModal(SettingTabType.About),
  [MenuActionId.HELP_DOCUMENTATION]: openSupportPage,
}
