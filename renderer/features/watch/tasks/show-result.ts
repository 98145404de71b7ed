import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'

/** Says why an action on a task did not work. What worked shows in the lists. */
export async function showTaskFailure(action: Promise<ActionResult<unknown>>): Promise<void> {
  try {
    const result = await action
    if (result.type === 'error') sendError(result.message)
  } catch {
    sendError(I18nKey.error.pleaseTryAgain)
  }
}
