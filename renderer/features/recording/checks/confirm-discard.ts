import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { I18nKey } from '@shared/i18n/keys'

const { title, body, action, keep } = I18nKey.recording.discard

/** Answers whether the running recording may be thrown away. */
export const confirmDiscard = (): Promise<boolean> =>
  showConfirm({ title, body, cancelButton: keep, actionButton: action, actionButtonVariant: 'destructive' })
