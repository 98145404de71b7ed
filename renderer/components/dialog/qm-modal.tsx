/*
 * Builds a complete modal from the dialog parts: header, scrolling body and a footer with Cancel
 * and Confirm. The owner holds `opened`; Cancel, the close button, Escape and a truthy answer from
 * `onConfirm` all end in `close`, which merely calls `onClose`. While `onConfirm` runs, the
 * buttons show it through `isLoading`. Since the modal can be closed and opened again before the
 * answer arrives, `useOpening` tells whether the answer still belongs to the current opening.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { type ReactElement, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { QmButton } from '../button/qm-button'
import { ScrollArea, type ScrollAreaType } from '../scroll/scroll-area'
import { translateNode, useI18n } from '../text/use-i18n'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from './dialog'
import { useContentFitHeight } from './use-content-fit-height'
import { useOpening } from './use-opening'

/**
 * From 2xl on, the limit applies only above the `sm` breakpoint; on narrower windows the box takes
 * the full width that `DIALOG_BOX` allows.
 */
const maxSizeMap = {
  md: 'max-w-md',
  lg: 'max-w-lg',
  xl: 'max-w-xl',
  '2xl': 'max-w-full sm:max-w-2xl',
  '3xl': 'max-w-full sm:max-w-3xl',
  '4xl': 'max-w-full sm:max-w-4xl',
}

export interface QmModalProps {
  opened: boolean
  /** The modal only asks: the owner closes it by clearing `opened`. */
  onClose?: () => void
  /** A truthy answer closes the modal, unless `autoClose` is off. */
  onConfirm?: () => unknown
  autoClose?: boolean
  /**
   * Covers Escape alone; the close button and Cancel still ask to close.
   */
  preventEscapeClose?: boolean
  title?: ReactNode
  desc?: ReactNode
  titleRightSection?: ReactNode
  trigger?: ReactElement
  children?: ReactNode
  /** Takes the place of Cancel and Confirm. */
  footer?: ReactNode
  confirmText?: string
  size?: keyof typeof maxSizeMap
  /**
   * False hides the header from sight only; screen readers still get title and description.
   */
  withHeader?: boolean
  withFooter?: boolean
  withFooterBorder?: boolean
  showCloseButton?: boolean
  /** With "content-fit" the body grows with its content up to 65 % of the window. */
  scrollMode?: 'none' | 'content-fit'
  scrollAreaType?: ScrollAreaType
  initialFocusRef?: RefObject<HTMLElement | null>
  contentTestId?: string
  className?: string
  headerClassName?: string
  descriptionClassName?: string
  bodyClassName?: string
  footerClassName?: string
  scrollAreaClassName?: string
}

/**
 * Title and description are rendered in any case, to name and describe the dialog for screen
 * readers; without `desc` the title serves as both. The right padding keeps the title clear of the
 * close button: that reaches 16 + 28 = 44 px from the edge, while the text ends at 24 + 28 = 52
 * px.
 */
function ModalHeader({ title, desc, titleRightSection, withHeader = true, ...props }: QmModalProps) {
  const t = useI18n()
  return (
    <DialogHeader className={cn(withHeader ? 'shrink-0 px-6 pt-5 pb-3' : 'sr-only', props.headerClassName)}>
      <div className={cn('flex items-center justify-between gap-3', props.showCloseButton !== false && 'pr-7')}>
        <DialogTitle>{translateNode(t, title)}</DialogTitle>
        {withHeader && titleRightSection && (
          <div className="-my-1 flex shrink-0 items-center gap-1">{titleRightSection}</div>
        )}
      </div>
      <DialogDescription className={cn(!desc && 'sr-only', props.descriptionClassName)}>
        {translateNode(t, desc || title)}
      </DialogDescription>
    </DialogHeader>
  )
}

/**
 * A plain body shrinks and scrolls inside the box's 90vh. A fitted one gets its measured height,
 * cut at 65vh: in a window 1000 px high, content of 400 px gives 400, content of 900 px gives 650
 * and scrolls. The padding sits on the measured element so that it counts towards the height.
 */
function ModalBody({ opened, scrollMode, children, ...props }: QmModalProps) {
  const fitsContent = scrollMode === 'content-fit'
  const { contentHeight, contentRef } = useContentFitHeight(fitsContent && opened)
  const padding = cn('px-6 pt-1', props.withFooter ? 'pb-3' : 'pb-6', props.withHeader === false && 'pt-6')
  if (!fitsContent) {
    return (
      <div className={cn('min-h-0 flex-auto overflow-y-auto scroll-smooth', padding, props.bodyClassName)}>
        {children}
      </div>
    )
  }
  return (
    <ScrollArea
      type={props.scrollAreaType}
      data-testid="qm-modal-scroll-area"
      className={cn('max-h-[65vh]', props.scrollAreaClassName)}
      style={{ height: contentHeight ?? undefined }}
    >
      <div ref={contentRef} className={cn('flow-root', padding, props.bodyClassName)}>
        {children}
      </div>
    </ScrollArea>
  )
}

export function QmModal(props: QmModalProps) {
  const { opened, onClose, onConfirm, autoClose = true, size = '3xl', confirmText = I18nKey.common.confirm } = props
  // Decides the first focus: `initialFocusRef` if it is filled, else whatever inside the box
  // already has the focus, else the box itself.
  const box = useRef<HTMLDivElement>(null)
  const [isLoading, setIsLoading] = useState(false)
  const watchOpening = useOpening(opened)
  // The owner may close while `onConfirm` is pending. `confirm` then leaves the state alone, so it
  // is cleared here for the next opening.
  useEffect(() => {
    if (!opened) setIsLoading(false)
  }, [opened])

  function close() {
    onClose?.()
    setIsLoading(false)
  }

  // A falsy answer, or no `onConfirm` at all, leaves the modal open with its buttons usable again.
  // If `onConfirm` throws, loading ends too and the error passes on.
  async function confirm() {
    // Has to be taken before the wait: it remembers the present opening, say 0. After a close the
    // count is 1, and a late answer neither closes the modal nor ends the loading of a newer
    // confirm.
    const isStillOpen = watchOpening()
    setIsLoading(true)
    try {
      if ((await onConfirm?.()) && autoClose && isStillOpen()) close()
    } finally {
      if (isStillOpen()) setIsLoading(false)
    }
  }

  return (
    <Dialog
      open={opened}
      disablePointerDismissal
      onOpenChange={(open, { reason, cancel }) => {
        // `cancel` has to come instead of `close`, or the owner would still be asked. Opening
        // through the trigger calls nothing here, so the owner must set `opened` itself.
        if (reason === 'escape-key' && props.preventEscapeClose) cancel()
        else if (!open) close()
      }}
    >
      {props.trigger && <DialogTrigger render={props.trigger} />}
      <DialogContent
        ref={box}
        // A field that took the focus by itself keeps it.
        initialFocus={() =>
          props.initialFocusRef?.current ?? (!box.current?.contains(document.activeElement) && box.current)
        }
        showCloseButton={props.showCloseButton}
        data-testid={props.contentTestId ?? 'qm-modal-content'}
        className={cn('overflow-hidden p-0', maxSizeMap[size], props.className)}
      >
        <ModalHeader {...props} />
        <ModalBody {...props} />
        {props.withFooter && (
          <DialogFooter
            className={cn('shrink-0 px-6 py-3', props.withFooterBorder ? 'border-t' : 'pb-5', props.footerClassName)}
          >
            {props.footer ?? (
              <>
                <QmButton
                  size="md"
                  variant="outline"
                  label={I18nKey.common.cancel}
                  disabled={isLoading}
                  data-testid="qm-modal-cancel-button"
                  onClick={close}
                />
                <QmButton
                  size="md"
                  label={confirmText}
                  loading={isLoading}
                  data-testid="qm-modal-confirm-button"
                  onClick={confirm}
                />
              </>
            )}
          </DialogFooter>
        )}
      </DialogContent>
    </Dialog>
  )
}
