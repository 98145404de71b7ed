/*
 * Works out what the user is busy with and whether a given menu command would get in its way. The
 * stores are read at the moment of the call, hasImpact supplies the four kinds of blocking, and a
 * table links commands to the kind that concerns them. The conflict check builds on the status
 * check and returns its result along with the answer, so a caller needs only one of the two calls.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { usePlayStore } from '@renderer/store/play.store'
import { hasImpact, type WorkImpact } from '@renderer/store/running-work'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { MenuActionId } from '@shared/menu/menu-action'

export interface UserWorkingStatus {
  isWorking: boolean
  audioProcessing: { isPlaying: boolean; hasRunningTasks: boolean }
  modals: { isSettingModalOpen: boolean; hasOtherModalsOpen: boolean }
  impacts: Record<WorkImpact, boolean>
}

/** What the user has under way at this moment, and what that stands in the way of. */
export function checkUserWorkingStatus(): UserWorkingStatus {
  // getState reads a snapshot without subscribing, so the function also works outside a component,
  // but its result does not follow later changes.
  const { isPlaying } = usePlayStore.getState()
  const hasRunningTasks = useTaskStore.getState().runningTasks.length > 0
  const { settingModal: isSettingModalOpen, dictationModal, userInfoModal } = useWindowsStore.getState()
  const modals = { isSettingModalOpen, hasOtherModalsOpen: dictationModal || userInfoModal }
  const workingStates = { audioProcessing: { isPlaying, hasRunningTasks }, modals }
  const impacts = {
    blocksNavigation: hasImpact('blocksNavigation'),
    blocksFileOperations: hasImpact('blocksFileOperations'),
    blocksTranscription: hasImpact('blocksTranscription'),
    blocksExit: hasImpact('blocksExit'),
  }
  // Playback, running tasks and the other modals do not enter here directly. They are reported
  // beside the flag; only blocksExit or the open settings decide it.
  const isWorking = impacts.blocksExit || isSettingModalOpen
  OBS_LOGGER.info({
    event: 'menu_action.user_working_status',
    message: 'User working status evaluated',
    context: { isWorking },
    extra: { workingStates, impacts },
  })
  return { isWorking, ...workingStates, impacts }
}

const { navigationBlocked, filesBlocked, transcriptionBlocked, exitBlocked } = I18nKey.menu.conflict

/**
 * A command missing here never conflicts. The reason is a translation key, not finished text.
 */
const CONFLICTS: Partial<Record<MenuActionId, [impact: WorkImpact, reasonKey: string]>> = {
  [MenuActionId.VIEW_HOME]: ['blocksNavigation', navigationBlocked],
  [MenuActionId.VIEW_MEDIA_LIBRARY]: ['blocksNavigation', navigationBlocked],
  [MenuActionId.VIEW_AI_CHAT]: ['blocksNavigation', navigationBlocked],
  [MenuActionId.FILE_EXPORT_TRANSCRIPTION]: ['blocksFileOperations', filesBlocked],
  [MenuActionId.FILE_RECENT_FILES]: ['blocksFileOperations', filesBlocked],
  [MenuActionId.TRANSCRIPTION_RECORD_AUDIO]: ['blocksTranscription', transcriptionBlocked],
  [MenuActionId.TRANSCRIPTION_RECORD_APP]: ['blocksTranscription', transcriptionBlocked],
  [MenuActionId.TRANSCRIPTION_REALTIME]: ['blocksTranscription', transcriptionBlocked],
  [MenuActionId.TRANSCRIPTION_REALTIME_APP]: ['blocksTranscription', transcriptionBlocked],
  [MenuActionId.TRANSCRIPTION_GLOBAL]: ['blocksTranscription', transcriptionBlocked],
  [MenuActionId.TRANSCRIPTION_VOICE_DICTATION]: ['blocksTranscription', transcriptionBlocked],
  [MenuActionId.FILE_EXIT]: ['blocksExit', exitBlocked],
}

/** Whether the command would disturb work under way. Only a handler that asks is held back by it. */
export function checkActionConflict(actionId: MenuActionId) {
  const workingStatus = checkUserWorkingStatus()
  const conflict = CONFLICTS[actionId]
  // With blocksExit true, FILE_EXIT yields exitBlocked and hasConflict true. With it false, or for
  // a command without a row, reasonKey is null and hasConflict false.
  const reasonKey = conflict && workingStatus.impacts[conflict[0]] ? conflict[1] : null
  return { hasConflict: reasonKey !== null, reasonKey, workingStatus }
}
