import { OBS_LOGGER } from '@renderer/services/log'
import { usePlayStore } from '@renderer/store/play.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { I18nKey } from '@shared/i18n/keys'
import { MenuActionId } from '@shared/menu/menu-action'

/** What the user has under way at this moment, and what that stands in the way of. */
function checkUserWorkingStatus() {
  const workingStates = {
    isPlaying: usePlayStore.getState().isPlaying,
    hasRunningTasks: useTaskStore.getState().runningTasks.length > 0,
  }
  const impacts = {
    blocksNavigation: workingStates.hasRunningTasks,
    blocksExit: workingStates.hasRunningTasks || workingStates.isPlaying,
  }
  OBS_LOGGER.info({
    event: 'menu_action.user_working_status',
    message: 'User working status evaluated',
    context: { isWorking: impacts.blocksExit },
    extra: { workingStates, impacts },
  })
  return impacts
}

const { conflict } = I18nKey.menu
const NAVIGATION = { impact: 'blocksNavigation', reasonKey: conflict.navigationBlocked, name: 'Navigation' } as const
const EXIT = { impact: 'blocksExit', reasonKey: conflict.exitBlocked, name: 'Exit' } as const

const GUARDS: Partial<Record<MenuActionId, typeof NAVIGATION | typeof EXIT>> = {
  [MenuActionId.VIEW_HOME]: NAVIGATION,
  [MenuActionId.VIEW_MEDIA_LIBRARY]: NAVIGATION,
  [MenuActionId.FILE_EXIT]: EXIT,
}

/** Answers the translation key of the reason when the command would disturb work under way. */
export function checkActionConflict(actionId: MenuActionId): string | undefined {
  const guard = GUARDS[actionId]
  if (!guard || !checkUserWorkingStatus()[guard.impact]) return undefined
  const { name, reasonKey } = guard
  OBS_LOGGER.warn({
    event: `menu_action.${name.toLowerCase()}.blocked`,
    message: `${name} blocked by working state`,
    context: { actionId, reasonKey },
  })
  return reasonKey
}
