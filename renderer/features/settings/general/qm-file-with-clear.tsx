/*
 * Shows a folder path with buttons to open, change and clear it. Opening is handled here, while
 * changing and clearing are left to the parent's callbacks. The outcome of clearing comes back to
 * this component, which turns it into a notification; onModify has to report its own result.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import type { StatusResult } from '@renderer/components/button/status-button'
import { PATH_ACTION, PathRow } from '@renderer/components/input/path-row'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import { Eraser, FolderOpen, Pencil } from 'lucide-react'

interface QmFileWithClearProps {
  label: string
  tooltip: string
  value: string
  onModify: () => unknown
  /** No outcome means that nothing was tried. */
  onClear: () => Promise<StatusResult | undefined>
  /**
   * An extra reason to block clearing alone; an empty path blocks all three buttons anyway.
   */
  clearDisabled?: boolean
  modifyTooltip?: string
  clearTooltip?: string
}

const texts = I18nKey.settings.general

/** A folder that can be shown, exchanged and emptied. A button is busy, and deaf, while its work runs. */
export function QmFileWithClear({ label, tooltip, value, onModify, onClear, ...props }: QmFileWithClearProps) {
  // Spread first into each button, so the clear button can replace disabled with its own, wider
  // condition.
  const action = { ...PATH_ACTION, disabled: !value }
  const reveal = () => showInFolder(value, true).catch(showFailure)

  async function clear() {
    // A rejection becomes an error outcome without a message, so it takes the same path as a
    // reported failure and gets the general text.
    const outcome = await onClear().catch((): StatusResult => ({ type: 'error' }))
    // An undefined outcome passes both branches, so a refused or declined clearing shows nothing.
    if (outcome?.type === 'error') sendError(outcome.message ?? I18nKey.error.pleaseTryAgain)
    else if (outcome) sendSuccess(outcome.message ?? I18nKey.success.operationSuccess, { variant: 'hud' })
  }

  return (
    <PathRow {...{ label, tooltip, value }} onClick={reveal}>
      <QmTooltipButton
        {...action}
        tooltip={I18nKey.options.file.open}
        leftSection={<FolderOpen size={16} />}
        onClick={reveal}
      />
      <QmTooltipButton
        {...action}
        tooltip={props.modifyTooltip ?? texts.modifyCacheLocation}
        leftSection={<Pencil size={16} />}
        onClick={onModify}
      />
      <QmTooltipButton
        {...action}
        disabled={!value || props.clearDisabled}
        tooltip={props.clearTooltip ?? texts.clearCache}
        leftSection={<Eraser size={16} />}
        onClick={clear}
      />
    </PathRow>
  )
}
