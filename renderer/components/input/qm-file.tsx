/*
 * Shows a path in a row with buttons to copy it, reveal it and pick another. The component holds
 * no state: a chosen path goes to onChange, and the row changes once the owner passes the new
 * value back. Pressing the path itself reveals it, or opens the dialog while there is none.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import { Copy, FolderOpen, Pencil } from 'lucide-react'
import { QmTooltipButton } from '../button/qm-tooltip-button'
import { StatusButton } from '../button/status-button'
import { type FrameProps, splitFrame } from '../frame/control-frame'
import { PATH_ACTION, PathRow } from './path-row'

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

/** Shows the file or folder of a setting, and lets the user copy, reveal and change it. */
export function QmFile(props: QmFileProps) {
  const [frame, { value = '', onChange, directory = false, multiple = false, defaultPath }] = splitFrame(props)
  const reveal = () => showInFolder(value, true)

  async function choose() {
    // The dialog starts at the given default path, then at the current path, and at the home
    // folder if both are empty.
    const paths = await ipcAction.file.selectFiles({
      directory,
      multiple,
      defaultPath: defaultPath || value || CONFIG.dirs.homeDir,
    })
    // A cancelled dialog or an empty selection leaves the setting as it is. Further paths of a
    // multiple selection are dropped.
    if (paths?.[0]) await onChange(paths[0])
  }

  return (
    <PathRow {...frame} value={value} valueButtonTestId={props.valueButtonTestId} onClick={value ? reveal : choose}>
      <StatusButton
        {...PATH_ACTION}
        tooltip={I18nKey.options.file.copy}
        leftSection={<Copy size={16} />}
        disabled={!value}
        onClick={() => ipcAction.utils.clipboard(value)}
      />
      <QmTooltipButton
        {...PATH_ACTION}
        tooltip={I18nKey.options.file.open}
        leftSection={<FolderOpen size={16} />}
        disabled={!value}
        onClick={reveal}
      />
      <QmTooltipButton
        {...PATH_ACTION}
        tooltip={I18nKey.options.file.modify}
        leftSection={<Pencil size={16} />}
        data-testid={props.modifyButtonTestId}
        onClick={choose}
      />
    </PathRow>
  )
}
