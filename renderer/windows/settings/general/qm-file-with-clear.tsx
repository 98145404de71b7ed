/*
 * Draws a settings row for a folder: its path, and buttons to open, change and empty it. The
 * parent owns the path and does the changing and clearing through callbacks, while this component
 * turns the outcome into a notice. Opening goes through one function, shared by the path and the
 * folder button.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Eraser, FolderOpen, Pencil } from 'lucide-react'

/**
 * The message is optional in both cases; without one a general text is shown for success or for
 * error.
 */
export interface ClearOutcome {
  type: 'success' | 'error'
  message?: string
}

interface QmFileWithClearProps {
  label: string
  tooltip: string
  value: string
  /**
   * The result is typed unknown, so a plain function fits as well as one that returns a promise.
   */
  onModify: () => unknown
  /** No outcome means that nothing was tried. */
  onClear: () => Promise<ClearOutcome | undefined>
  /**
   * Blocks only the clear button, on top of the block that an empty value puts on all three icon
   * buttons.
   */
  clearDisabled?: boolean
  modifyTooltip?: string
  clearTooltip?: string
}

const texts = I18nKey.settings.general

/** A folder that can be shown, exchanged and emptied. A button is busy, and deaf, while its work runs. */
export function QmFileWithClear({ label, tooltip, value, onModify, onClear, ...props }: QmFileWithClearProps) {
  // Spread first into each icon button, so that the clear button can replace disabled with its own
  // condition. Spread after it, this would undo clearDisabled.
  const action = { size: 'mini-icon', variant: 'ghost', className: 'text-muted-foreground', disabled: !value } as const
  // Returns the promise, so a button can tell when the work is over. A failure becomes a notice,
  // which keeps the promise from rejecting.
  const reveal = () => showInFolder(value, true).catch((error) => sendError(tryGetErrorMessage(error)))

  async function clear() {
    // A rejection is turned into an error outcome without a message, so thrown and reported
    // failures share the path below.
    const outcome = await onClear().catch((): ClearOutcome => ({ type: 'error' }))
    // Three ways out: an error shows its message or a request to try again, a success shows a
    // brief notice, and undefined shows nothing, as when the user backs out.
    if (outcome?.type === 'error') sendError(outcome.message ?? I18nKey.error.pleaseTryAgain)
    else if (outcome) sendSuccess(outcome.message ?? I18nKey.success.operationSuccess, { variant: 'hud' })
  }

  return (
    <ControlFrame {...{ label, tooltip }}>
      {(aria) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would not shrink with the row
        <div role="group" {...aria} className="flex items-center gap-1">
          <TruncatedTooltipText
            as="button"
            type="button"
            text={value || '-'}
            tooltip={value}
            className="qm-motion-highlight min-h-8 grow basis-50 rounded-md bg-muted px-2.5 text-left text-xs hover:bg-secondary"
            onClick={reveal}
          />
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
        </div>
      )}
    </ControlFrame>
  )
}
