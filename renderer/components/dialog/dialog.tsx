import { Dialog as Primitive } from '@base-ui/react/dialog'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { X } from 'lucide-react'
import { type ComponentProps, useEffect, useId, useSyncExternalStore } from 'react'
import { WindowButtons } from '../layout/windows-title-bar'
import {
  acquireDragLock,
  createDragLockKey,
  DRAG_LOCK_SCOPE,
  getDragLockSnapshot,
  releaseDragLock,
  subscribeDragLockSnapshot,
} from '../notification/drag-lock'
import type { Styled } from '../styled'
import { useI18n } from '../text/use-i18n'

export const Dialog = Primitive.Root
export const DialogTrigger = Primitive.Trigger
export const DialogPortal = Primitive.Portal

export function DialogDragLock() {
  const key = createDragLockKey(DRAG_LOCK_SCOPE.dialog, useId())
  useEffect(() => {
    acquireDragLock(key)
    return () => releaseDragLock(key)
  }, [key])
  return null
}

/**
 * Stands in for the title bar that lies under the dialog's shade: a recording or a live session keeps its dialog open for
 * hours, and the window must not be in the way as long.
 */
export function DialogDragStrip() {
  const { toastCount } = useSyncExternalStore(subscribeDragLockSnapshot, getDragLockSnapshot)
  return (
    <>
      {toastCount === 0 && (
        <div role="presentation" className="qm-modal-drag-strip fixed inset-x-[15%] top-0 z-60 h-8" />
      )}
      <div className="fixed top-0 right-1.5 z-60 flex h-10 items-center">
        <WindowButtons />
      </div>
    </>
  )
}

export function DialogOverlay({ className, ...props }: Styled<Primitive.Backdrop.Props>) {
  return (
    <Primitive.Backdrop
      // A dialog opened from another one dims that one too.
      forceRender
      // No blur: without a graphics card, a progress bar in the dialog would then cost a third of a core.
      className={cn('qm-dialog-overlay-motion fixed inset-0 z-50 bg-black/40', className)}
      {...props}
    />
  )
}

/** Centred by margins: a translation by half would blur the text of a box whose size is odd. */
export const DIALOG_BOX =
  'qm-dialog-content-motion fixed inset-0 z-50 m-auto h-fit max-h-[90vh] w-[calc(100vw-2rem)] max-w-lg rounded-lg border bg-background p-6 shadow-lg outline-none xs:rounded-xl'

interface DialogContentProps extends Styled<Primitive.Popup.Props> {
  showCloseButton?: boolean
  closeLabel?: string
  closeIconClassName?: string
  /** For a dialog over the whole window whose own header moves it: the strip would cover the header's buttons. */
  showDragStrip?: boolean
}

export function DialogContent(props: DialogContentProps) {
  const { showCloseButton = true, showDragStrip = true, closeLabel = I18nKey.common.close, ...rest } = props
  const { closeIconClassName, children, ...popup } = rest
  const t = useI18n()
  return (
    <DialogPortal>
      <DialogDragLock />
      {showDragStrip && <DialogDragStrip />}
      <DialogOverlay />
      <Primitive.Popup {...popup} className={cn(DIALOG_BOX, 'flex flex-col', popup.className)}>
        {children}
        {showCloseButton && (
          <Primitive.Close
            className={cn(
              'qm-motion-highlight absolute top-4 right-4 z-10 grid size-7 place-items-center rounded-md opacity-70 hover:bg-accent hover:opacity-100 focus-visible:opacity-100',
              closeIconClassName,
            )}
          >
            <X size={16} />
            <span className="sr-only">{t(closeLabel)}</span>
          </Primitive.Close>
        )}
      </Primitive.Popup>
    </DialogPortal>
  )
}

export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('flex flex-col gap-1.5 text-left', className)} {...props} />
}

export function DialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('flex flex-wrap items-center justify-end gap-2', className)} {...props} />
}

export function DialogTitle({ className, ...props }: Styled<Primitive.Title.Props>) {
  return (
    <Primitive.Title
      className={cn('wrap-anywhere font-semibold text-lg leading-tight tracking-tight', className)}
      {...props}
    />
  )
}

export function DialogDescription({ className, ...props }: Styled<Primitive.Description.Props>) {
  return <Primitive.Description className={cn('wrap-anywhere text-muted-foreground text-sm', className)} {...props} />
}
