/*
 * Gives Base UI's alert dialog the look of the ordinary dialog. The content puts the drag lock,
 * the question marker and the shade into one portal with the popup, so that they come and go
 * together.
 */
import { AlertDialog as Primitive } from '@base-ui/react/alert-dialog'
import { cn } from '@renderer/utils/cn'
import type { ComponentProps } from 'react'
import type { Styled } from '../styled'
import { DIALOG_BOX, DialogDescription, DialogDragLock, DialogFooter, DialogOverlay, DialogTitle } from './dialog'
import { FadingQuestion } from './question'

export const AlertDialog = Primitive.Root
export const AlertDialogPortal = Primitive.Portal
export const AlertDialogFooter = DialogFooter
export const AlertDialogTitle = DialogTitle
export const AlertDialogDescription = DialogDescription

/**
 * A plain dialog's shade and box lie at z-50, so a question asked from within one has to be lifted
 * above both.
 */
export function AlertDialogOverlay({ className, ...props }: Styled<Primitive.Backdrop.Props>) {
  return <DialogOverlay className={cn('z-500', className)} {...props} />
}

/**
 * `FadingQuestion` sits inside the portal so that the question counts as open until the fade has
 * ended.
 */
export function AlertDialogContent({ className, ...props }: Styled<Primitive.Popup.Props>) {
  return (
    <AlertDialogPortal>
      <DialogDragLock />
      <FadingQuestion />
      <AlertDialogOverlay />
      <Primitive.Popup className={cn(DIALOG_BOX, 'z-500 grid gap-4 overflow-y-auto', className)} {...props} />
    </AlertDialogPortal>
  )
}

export function AlertDialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('flex flex-col gap-2 text-center xs:text-left', className)} {...props} />
}
