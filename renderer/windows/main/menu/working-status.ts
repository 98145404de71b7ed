import { OBS_LOGGER } from '@renderer/services/log'
import { usePlayStore } from '@renderer/store/play.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { MenuActionId } from '@shared/menu/menu-action'

export interface UserWorkingStatus {
  isWorking: boolean
  audioProcessing: { isPlaying: boolean; hasRunningTasks: boolean }
  modals: { isSettingModalOpen: boolean }
  impacts: { blocksNavigation: boolean; blocksFileOperations: boolean; blocksExit: boolean }
}

/** What the user has under way at this moment, and what that stands in the way of. */
export function checkUserWorkingStatus(): UserWorkingStatus {
  const { isPlaying } = usePlayStore.getState()
  const hasRunningTasks = useTaskStore.getState().runningTasks.length > 0
  const isSettingModalOpen = useWindowsStore.getState().settingModal
  const workingStates = { audioProcessing: { isPlaying, hasRunningTasks }, modals: { isSettingModalOpen } }
  const blocksExit = hasRunningTasks || isPlaying
  const impacts = { blocksNavigation: hasRunningTasks, blocksFileOperations: hasRunningTasks, blocksExit }
  const isWorking = blocksExit || isSettingModalOpen
  OBS_LOGGER.info({
    event: 'menu_action.user_working_status',
    message: 'User working status evaluated',
    context: { isWorking },
    extra: { workingStates, impacts },
  })
  return { isWorking, ...workingStates, impacts }
}

const { navigationBlocked, filesBlocked, exitBlocked } = I18nKey.menu.conflict

const CONFLICTS: Partial<Record<MenuActionId, [impact: keyof UserWorkingStatus['impacts'], reasonKey: string]>> = {
  [MenuActionId.VIEW_HOME]: ['blocksNavigation', navigationBlocked],
  [MenuActionId.VIEW_MEDIA_LIBRARY]: ['blocksNavigation', navigationBlocked],
  [MenuActionId.FILE_EXPORT_TRANSCRIPTION]: ['blocksFileOperations', filesBlocked],
  [MenuActionId.FILE_RECENT_FILES]: ['blocksFileOperations', filesBlocked],
  [MenuActionId.FILE_EXIT]: ['blocksExit', exitBlocked],
}

/** Whether the command would disturb work under way. Only a handler that asks is held back by it. */
export function checkActionConflict(actionId: MenuActionId) {
  const workingStatus = checkUserWorkingStatus()
  const conflict = CONFLICTS[actionId]
  const reasonKey = conflict && workingStatus.impacts[conflict[0]] ? conflict[1] : null
  return { hasConflict: reasonKey !== null, reasonKey, workingStatus }
}
