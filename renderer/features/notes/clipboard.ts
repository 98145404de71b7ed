import { ipcAction } from '@renderer/ipc/action'
import { sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { reportFailure } from './report-failure'

/** Tells the user how it went, and answers whether the text is on the clipboard. */
export async function copyText(text: string, { withCloseButton = true } = {}): Promise<boolean> {
  try {
    await ipcAction.utils.clipboard(text)
    sendSuccess(I18nKey.success.copySuccess, { variant: 'hud', withCloseButton })
    return true
  } catch (error) {
    reportFailure('transcript.copy', 'Failed to copy', error)
    return false
  }
}
