/*
 * Carries out the commands of the application menu and the tray in this window. `actionHandlers`
 * maps a command's id to a function that gets the payload. Commands that change the page or start
 * to listen close the settings, and those that could disturb work under way first ask `isBlocked`,
 * which also warns the user. No component is drawn here, so state is read from the stores with
 * `getState()` at the moment of the command.
 */
import { ROUTER_PATH } from '@renderer/config/router-path'
import { useFeedbackStore } from '@renderer/features/account/feedback/feedback.store'
import { addDefaultChat } from '@renderer/features/ai/page/new-chat'
import { openDictation } from '@renderer/features/dictation/open-dictation'
import { chooseFilesForTranscription } from '@renderer/features/home/open-files'
import { ipcAction } from '@renderer/ipc/action'
import { openSupportPage } from '@renderer/services/crash/crash-escape'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { useAiStore } from '@renderer/store/ai.store'
import { getDictationWindowOptions } from '@renderer/store/dictation/dictation-config.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useThemeStore } from '@renderer/store/theme.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { MenuActionId } from '@shared/menu/menu-action'
import type { RecentFile } from '@shared/menu/runtime-state'
import { SettingTabType } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import { navigate } from 'wouter/use-browser-location'
import { checkActionConflict } from './working-status'

const dialogs = () => useWindowsStore.getState().actions
const closeSettingsIfOpen = () => dialogs().onOpenSettingModal(false)

/** Tells the user why, when work under way stands in the command's way. */
function isBlocked(actionId: MenuActionId, name: 'Navigation' | 'Transcription' | 'Exit'): boolean {
  // No `reasonKey` means no conflict. Otherwise the key serves both the log and the warning shown
  // to the user, and the caller must stop on true. `name` only shapes the log entry: `Exit` gives
  // `menu_action.exit.blocked`.
  const { reasonKey } = checkActionConflict(actionId)
  if (!reasonKey) return false
  const event = `menu_action.${name.toLowerCase()}.blocked`
  OBS_LOGGER.warn({ event, message: `${name} blocked by working state`, context: { actionId, reasonKey } })
  sendWarning(reasonKey)
  return true
}

/**
 * Does not ask about running work itself; `switchView` does that before it calls this.
 */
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
    // Three endings are possible. Without a payload the operation counts as cancelled and the page
    // stays. An id that is not in the list still leads to the media page, but leaves the displayed
    // media as it was. A match is loaded for display after the change of page.
    handler: async (operation) => {
      closeSettingsIfOpen()
      if (!payload) return operation.end({ status: 'cancel', message: 'Missing recent file payload' })
      const { loadList, loadMediaToDisplay } = useMediaStore.getState().actions
      // The list is loaded anew before the search. The ids are compared as strings, because the
      // payload holds `'5'` where the row holds 5.
      const media = (await loadList()).find(({ id }) => String(id) === (payload as RecentFile).id)
      navigate(ROUTER_PATH.Media)
      if (!media) return operation.end({ status: 'success', message: 'Recent file not found in media list' })
      await loadMediaToDisplay(media.id)
      operation.end({ status: 'success', message: 'Recent file opened from menu', context: { mediaId: media.id } })
    },
  })
}

function handleExportTranscription(): void {
  showPage(ROUTER_PATH.Media)
  // The export dialog works on the displayed media. With none there, the user gets a warning on
  // the media page instead of the dialog.
  if (useMediaStore.getState().media) dialogs().setExportCaptionModal(true)
  else sendWarning(I18nKey.warning.inLoading)
}

function switchView(actionId: MenuActionId, path: string): void {
  if (!isBlocked(actionId, 'Navigation')) showPage(path)
}

/** Opens a dialog that listens, unless another one does. */
function startListening(actionId: MenuActionId, open: (isOpen: boolean) => unknown): unknown {
  // Comes before the check, so the settings close even if the command is then refused.
  closeSettingsIfOpen()
  // `isBlocked` returns true once it has warned, and `||` then skips `open`. Otherwise the dialog
  // opens, and the result of `open` goes back to the caller, who can wait for it.
  return isBlocked(actionId, 'Transcription') || open(true)
}

async function exit(): Promise<void> {
  // Asked before anything changes, so a refused exit leaves the settings open.
  if (isBlocked(MenuActionId.FILE_EXIT, 'Exit')) return
  closeSettingsIfOpen()
  await ipcAction.app.quit()
}

async function createAiChat(): Promise<void> {
  closeSettingsIfOpen()
  // Awaited before the change of page, so that the chat exists when its page appears. If this
  // fails, the user stays on the present page.
  await addDefaultChat()
  navigate(ROUTER_PATH.AiChat)
}

async function openAiChatHistory(): Promise<void> {
  closeSettingsIfOpen()
  // As with a new chat, the page changes only after the list has loaded without an error.
  await useAiStore.getState().actions.loadList()
  navigate(ROUTER_PATH.AiChat)
}

/** Ends the live session whose dialog is open. Recordings and dictation are never stopped from the tray. */
async function stopLiveTask(): Promise<void> {
  const { globalRealtimeModal, realtimeMicrophoneModal, realtimeAppModal } = useWindowsStore.getState()
  const open: [LiveScope, boolean][] = [
    ['global', globalRealtimeModal],
    ['microphone', realtimeMicrophoneModal],
    ['app', realtimeAppModal],
  ]
  // Several flags may be set at once, but one session at most is stopped, the first in the order
  // above. With the global and the microphone dialog open, the scope is `global`. With no flag
  // set, `find` yields undefined, and so does the scope.
  const scope = open.find(([, isOpen]) => isOpen)?.[0]
  const log = (step: string) => ({ event: `menu_action.tray_stop_task.${step}`, context: { scope } })
  if (!scope) return OBS_LOGGER.warn({ ...log('ignored'), message: 'Tray stop task ignored: no live task is active' })
  // A failed stop is logged and not thrown, so whoever awaits this command sees it end normally
  // either way.
  try {
    await ipcAction.realtimeSessionControl.dispatchCommand({ scope, command: 'stop', skipConfirm: true })
    OBS_LOGGER.info({ ...log('stop_succeeded'), message: 'Tray task stop request succeeded' })
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ ...log('stop_failed'), message: 'Tray task stop request failed', extra })
  }
}

/** The editing, window and developer commands are missing because the main process carries them out itself. */
export const actionHandlers: Partial<Record<MenuActionId, (payload: unknown) => unknown>> = {
  [MenuActionId.FILE_IMPORT_MEDIA]: handleImportMedia,
  [MenuActionId.FILE_RECENT_FILES]: openRecentFile,
  [MenuActionId.FILE_EXPORT_TRANSCRIPTION]: handleExportTranscription,
  [MenuActionId.FILE_EXIT]: exit,
  // The id is passed on to the handler because the conflict check depends on which command is
  // asking.
  [MenuActionId.VIEW_HOME]: () => switchView(MenuActionId.VIEW_HOME, ROUTER_PATH.Home),
  [MenuActionId.VIEW_MEDIA_LIBRARY]: () => switchView(MenuActionId.VIEW_MEDIA_LIBRARY, ROUTER_PATH.Media),
  [MenuActionId.VIEW_AI_CHAT]: () => switchView(MenuActionId.VIEW_AI_CHAT, ROUTER_PATH.AiChat),
  // Neither the settings nor the theme replaces the page or starts to listen, so they skip the
  // check for running work.
  [MenuActionId.VIEW_SETTINGS]: () => dialogs().openSettingModal(),
  [MenuActionId.VIEW_TOGGLE_THEME]: () => useThemeStore.getState().actions.toggleTheme(),
  // The setter is handed over without being called. `startListening` calls it with true after it
  // has closed the settings and found no conflict.
  [MenuActionId.TRANSCRIPTION_RECORD_AUDIO]: () =>
    startListening(MenuActionId.TRANSCRIPTION_RECORD_AUDIO, dialogs().setRecordMicroModal),
  [MenuActionId.TRANSCRIPTION_RECORD_APP]: () =>
    startListening(MenuActionId.TRANSCRIPTION_RECORD_APP, dialogs().setRecordAppModal),
  [MenuActionId.TRANSCRIPTION_REALTIME]: () =>
    startListening(MenuActionId.TRANSCRIPTION_REALTIME, dialogs().setRealtimeMicrophoneModal),
  [MenuActionId.TRANSCRIPTION_REALTIME_APP]: () =>
    startListening(MenuActionId.TRANSCRIPTION_REALTIME_APP, dialogs().setRealtimeAppModal),
  [MenuActionId.TRANSCRIPTION_GLOBAL]: () =>
    startListening(MenuActionId.TRANSCRIPTION_GLOBAL, dialogs().setGlobalModal),
  /** Comes here only while dictation is off: else the main process starts one. */
  [MenuActionId.TRANSCRIPTION_VOICE_DICTATION]: () =>
    startListening(MenuActionId.TRANSCRIPTION_VOICE_DICTATION, openDictation),
  [MenuActionId.DEVELOPER_SHOW_DICTATION_WINDOW]: () =>
    ipcAction.dictationSystem.createDictationWindow(getDictationWindowOptions()),
  [MenuActionId.AI_NEW_CHAT]: createAiChat,
  [MenuActionId.AI_CHAT_HISTORY]: openAiChatHistory,
  // This command and the next two open the settings at a certain tab; they have no dialog of their
  // own.
  [MenuActionId.AI_SERVICE_SETTINGS]: () => dialogs().openSettingModal(SettingTabType.AiService),
  [MenuActionId.AI_MODEL_MANAGEMENT]: () => dialogs().openSettingModal(SettingTabType.Downloads),
  [MenuActionId.HELP_ABOUT]: () => dialogs().openSettingModal(SettingTabType.About),
  [MenuActionId.HELP_DOCUMENTATION]: openSupportPage,
  [MenuActionId.TRAY_STOP_TASK]: stopLiveTask,
  [MenuActionId.HELP_FEEDBACK]: () => useFeedbackStore.getState().actions.openCompose(),
}
