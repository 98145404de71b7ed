import { QmModal } from '@renderer/components/dialog/qm-modal'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Windows } from '@shared/types/windows'
import { type ReactNode, useEffect, useRef } from 'react'

/** The dialog's closing animation. */
export const MODAL_CLOSE_ANIMATION_MS = 220

interface RealtimeModalShellProps {
  /** Names the events of the log. */
  modalKey: string
  title: string
  opened: boolean
  /** No session is on. */
  canClose: boolean
  onClose(): void
  /** Runs when the dialog has faded out, so that it looks the same until then. */
  onReset?(): void
  footer: ReactNode
  children: ReactNode
  className?: string
  contentTestId?: string
}

/** The frame of a live session in the main window. Its caption window goes with it. */
export function RealtimeModalShell(props: RealtimeModalShellProps) {
  const { modalKey, opened, canClose, onClose, onReset } = props
  const reset = useRef(onReset)
  reset.current = onReset
  const hasBeenOpen = useRef(false)

  useEffect(() => {
    if (opened) hasBeenOpen.current = true
    if (opened || !hasBeenOpen.current) return
    ipcAction.windows.closeWindow(Windows.CaptionWindow).catch((error) =>
      OBS_LOGGER.warn({
        event: `${modalKey}.caption.close_failed`,
        message: 'Failed to close caption window when closing modal',
        extra: { error: tryGetErrorMessage(error) },
      }),
    )
    let isDue = true
    const run = () => {
      if (isDue) reset.current?.()
      isDue = false
    }
    const timer = setTimeout(run, MODAL_CLOSE_ANIMATION_MS)
    return () => {
      clearTimeout(timer)
      run()
    }
  }, [opened, modalKey])

  return (
    <QmModal
      size="4xl"
      opened={opened}
      onClose={canClose ? onClose : () => void sendWarning(I18nKey.warning.manualCloseBeforeExit)}
      showCloseButton={canClose}
      title={props.title}
      withFooter
      withFooterBorder
      footer={props.footer}
      className={props.className}
      bodyClassName="flex h-[68vh] flex-col gap-4"
      contentTestId={props.contentTestId ?? modalKey}
    >
      {props.children}
    </QmModal>
  )
}
