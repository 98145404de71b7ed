/*
 * Takes menu and tray commands that arrive over IPC and runs the handler registered for each. A
 * command passes a permission check, then waits for an open question to close, and only then is
 * its handler looked up and called, all within one observed operation. The conflict checks play no
 * part on this path: the hook merely hands them to its caller.
 */
import { dialogIsFree } from '@renderer/components/dialog/question'
import { useListenIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import type { HomePermission } from '@renderer/services/permissions'
import { ensureHomePermissionsOrGuide } from '@renderer/store/permission-guide.store'
import { showFailure } from '@renderer/utils/show-failure'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type MenuActionEvent, MenuActionId } from '@shared/menu/menu-action'
import { MENU_PERMISSION_REQUIREMENTS, PermissionType } from '@shared/menu/requirements'
import { IpcMainSendType } from '@shared/types/ipc'
import { actionHandlers } from './action-handlers'
import { checkActionConflict, checkUserWorkingStatus } from './working-status'

/**
 * FILE_ACCESS maps to an empty list, so it adds nothing to what ensureHomePermissionsOrGuide is
 * asked for.
 */
const SYSTEM_PERMISSIONS: Record<PermissionType, HomePermission[]> = {
  [PermissionType.MICROPHONE]: ['microphone'],
  [PermissionType.SCREEN_CAPTURE]: ['screenRecording'],
  [PermissionType.FILE_ACCESS]: [],
}

/**
 * A command without listed requirements still makes the call, with an empty list. An error counts
 * as a refusal, so the handler does not run when the check itself breaks.
 */
async function checkMenuActionPermission(actionId: MenuActionId): Promise<boolean> {
  const required = MENU_PERMISSION_REQUIREMENTS[actionId]?.flatMap((type) => SYSTEM_PERMISSIONS[type]) ?? []
  try {
    return await ensureHomePermissionsOrGuide(required)
  } catch (error) {
    OBS_LOGGER.error({
      event: 'menu_action.permission.check',
      message: 'Permission check failed',
      context: { actionId },
      extra: { error: tryGetErrorMessage(error) },
    })
    return false
  }
}

/** Never fails: an error of the handler is logged with the operation, and shown. */
export function handleMenuAction({ actionId, payload }: MenuActionEvent): Promise<void> {
  return observeOperation({
    event: 'menu_action.handle',
    context: { actionId },
    handler: async (operation) => {
      operation.addMessage('Menu action received')
      if (!(await checkMenuActionPermission(actionId))) {
        return operation.end({ status: 'cancel', message: 'Permission denied for menu action' })
      }
      // The tray can be used while a question is open. To stop the work, it asks none itself.
      if (actionId !== MenuActionId.TRAY_STOP_TASK) await dialogIsFree()
      const handler = actionHandlers[actionId]
      if (!handler) return operation.end({ status: 'success', message: 'No handler registered for menu action' })
      // If this rejects, the success line below is skipped and the rejection travels through
      // observeOperation to showFailure.
      await handler(payload)
      operation.end({ status: 'success', message: 'Menu action handled successfully' })
    },
  }).catch(showFailure)
}

/** Carries out the commands of the application menu and the tray. Answers the checks for asking beforehand. */
export function useMenuAction() {
  useListenIPC(IpcMainSendType.MenuAction, handleMenuAction)
  return { checkUserWorkingStatus, checkActionConflict }
}
