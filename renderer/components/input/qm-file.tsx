import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { cn } from '@renderer/utils/cn'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import { Copy, FolderOpen, Pencil } from 'lucide-react'
import { QmTooltipButton } from '../button/qm-tooltip-button'
import { StatusButton } from '../button/status-button'
import { TruncatedTooltipText } from '../display/truncated-tooltip-text'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'

interface QmFileProps extends FrameProps {
  value?: string
  onChange: (path: string) => unknown
  directory?: boolean
  /** The dialog accepts several entries; the first is used. */
  multiple?: boolean
  /** Where the dialog starts. */
  defaultPath?: string
  valueButtonTestId?: string
  modifyButtonTestId?: string
}

const ACTION = { size: 'mini-icon', variant: 'ghost', className: 'text-muted-foreground' } as const

/** Shows the file or folder of a setting, and lets the user copy, reveal and change it. */
export function QmFile(props: QmFileProps) {
  const [frame, { value = '', onChange, directory = false, multiple = false, defaultPath }] = splitFrame(props)
  const reveal = () => showInFolder(value, true)

  async function choose() {
    const paths = await ipcAction.file.selectFiles({
      directory,
      multiple,
      defaultPath: defaultPath || value || CONFIG.dirs.homeDir,
    })
    if (paths?.[0]) await onChange(paths[0])
  }

  return (
    <ControlFrame {...frame}>
      {(aria) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would not shrink with the row
        <div role="group" {...aria} className="flex items-center gap-1">
          <TruncatedTooltipText
            as="button"
            type="button"
            text={value || '-'}
            tooltip={value}
            truncate={!frame.isMultiline}
            data-testid={props.valueButtonTestId}
            className={cn(
              'qm-motion-highlight min-h-8 grow basis-50 rounded-md bg-muted px-2.5 text-left text-xs hover:bg-secondary',
              frame.isMultiline && 'wrap-anywhere py-1.5',
              value ? 'text-secondary-foreground underline-offset-2 hover:underline' : 'text-muted-foreground',
            )}
            onClick={value ? reveal : choose}
          />
          <StatusButton
            {...ACTION}
            tooltip={I18nKey.options.file.copy}
            leftSection={<Copy size={16} />}
            disabled={!value}
            onClick={() => ipcAction.utils.clipboard(value)}
          />
          <QmTooltipButton
            {...ACTION}
            tooltip={I18nKey.options.file.open}
            leftSection={<FolderOpen size={16} />}
            disabled={!value}
            onClick={reveal}
          />
          <QmTooltipButton
            {...ACTION}
            tooltip={I18nKey.options.file.modify}
            leftSection={<Pencil size={16} />}
            data-testid={props.modifyButtonTestId}
            onClick={choose}
          />
        </div>
      )}
    </ControlFrame>
  )
}
