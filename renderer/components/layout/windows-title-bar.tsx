import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { Minus, Square, X } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { create } from 'zustand'
import { useI18n } from '../text/use-i18n'

const BUTTON = 'qm-motion-highlight -outline-offset-2 grid h-7 w-8 place-items-center rounded-md hover:bg-accent'

const useFrame = create(() => ({ hasOwnButtons: false, isMaximized: false }))

/** Minimise, maximise and close, where the desktop draws none and a title bar has found that out. */
export function WindowButtons() {
  const t = useI18n()
  const { hasOwnButtons, isMaximized } = useFrame()
  if (!hasOwnButtons) return null
  return (
    <div data-no-dragable className="flex shrink-0 items-center">
      <button
        type="button"
        aria-label={t(I18nKey.kit.minimize)}
        className={BUTTON}
        onClick={() => ipcAction.windows.toggleMaximizedWindow(Windows.MainWindow, false)}
      >
        <Minus size={16} />
      </button>
      <button
        type="button"
        aria-label={t(isMaximized ? I18nKey.kit.restore : I18nKey.kit.maximize)}
        className={BUTTON}
        onClick={() => ipcAction.windows.toggleMaximizedWindow(Windows.MainWindow)}
      >
        <Square size={13} className={cn('stroke-2', isMaximized && 'fill-current')} />
      </button>
      <button
        type="button"
        aria-label={t(I18nKey.common.close)}
        className={cn(BUTTON, 'hover:bg-destructive hover:text-destructive-foreground')}
        // The main process hides the window where something can bring it back, and closes it elsewhere.
        onClick={() => ipcAction.windows.requestClose()}
      >
        <X size={16} />
      </button>
    </div>
  )
}

/**
 * The main window's buttons, for the right end of a page header. `menu`, the place for the application menu's button,
 * shows also where the desktop draws the others.
 */
export function WindowsTitleBar({ menu }: { menu?: ReactNode }) {
  useListenIPC(IpcMainSendType.WindowMax, (isMaximized: boolean) => useFrame.setState({ isMaximized }))
  useEffect(() => {
    void ipcAction.windows.getFrameState().then(({ hasDesktopFrame, isMaximized }) => {
      useFrame.setState({ hasOwnButtons: !hasDesktopFrame, isMaximized })
    })
  }, [])
  return (
    <div data-no-dragable className="flex shrink-0 items-center">
      {menu}
      <WindowButtons />
    </div>
  )
}
