/*
 * Renders a button that toggles the caption window and looks pressed while that window is open.
 * The pressed state is a local copy, asked for once on mount, set after each toggle and cleared
 * when the window is reported closed.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { Captions } from 'lucide-react'
import { useEffect, useState } from 'react'
import { areaOfDialog } from '../dialog/area-of-dialog'

const ID = Windows.CaptionWindow

/** Opens and closes the caption window, which finds the session to show by itself. */
export function CaptionWindow() {
  const [isOpened, setIsOpened] = useState(false)
  // If the question fails, the button stays unpressed. The void keeps the promise from being
  // returned to React, which accepts only a cleanup function.
  useEffect(() => void ipcAction.windows.isWindowVisible(ID).then(setIsOpened, () => {}), [])
  useListenIPC(IpcMainSendType.WindowClosed, (id) => id === ID && setIsOpened(false))

  async function toggle(button: HTMLElement) {
    // The state changes only after the call has answered, so a failed call leaves it as it was and
    // ends in showFailure.
    if (!isOpened) return setIsOpened(await ipcAction.windows.openChildWindow(ID, areaOfDialog(button)))
    await ipcAction.windows.closeWindow(ID)
    setIsOpened(false)
  }

  return (
    <QmTooltipButton
      data-testid="home-realtime-caption-toggle-button"
      size="icon"
      variant="outline"
      className="aria-pressed:bg-primary/10 aria-pressed:text-primary"
      aria-pressed={isOpened}
      tooltip={I18nKey.stream.captionTip}
      leftSection={<Captions size={16} />}
      onClick={({ currentTarget }) => toggle(currentTarget).catch(showFailure)}
    />
  )
}
