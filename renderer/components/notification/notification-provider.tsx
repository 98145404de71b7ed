import { useThemeStore } from '@renderer/store/theme.store'
import { I18nKey } from '@shared/i18n/keys'
import { type FocusEvent, type SyntheticEvent, useRef } from 'react'
import { createPortal } from 'react-dom'
import { Toaster, type ToasterProps } from 'sonner'
import { useI18n } from '../text/use-i18n'
import { HUD_TOASTER_ID } from './toast'
import type { ToastVariant } from './toast-width'

interface NotificationToasterProps
  extends Pick<ToasterProps, 'id' | 'position' | 'richColors' | 'closeButton' | 'offset' | 'mobileOffset'> {
  variant?: ToastVariant
}

/**
 * The library spreads the stack out and holds its timers only for the pointer. The keyboard would walk through toasts
 * that lie unread behind the first, and lose them while reading, so its focus passes for the pointer.
 */
const asPointer = (type: 'mousemove' | 'mouseout', event: FocusEvent) =>
  event.target.dispatchEvent(new MouseEvent(type, { bubbles: true, relatedTarget: event.relatedTarget }))

/**
 * The library hears nothing of the focus: whenever that left, it would send it back to where it came from, and Tab
 * would never get past the toasts. Here it goes back only after a press on a toast.
 */
function useFocusInToasts() {
  const origin = useRef<EventTarget>(null)
  return {
    onFocusCapture(event: FocusEvent) {
      event.stopPropagation()
      if (!event.currentTarget.contains(event.relatedTarget)) origin.current = event.relatedTarget
      asPointer('mousemove', event)
    },
    onBlur: (event: FocusEvent) => asPointer('mouseout', event),
    onClick({ currentTarget }: SyntheticEvent) {
      const holdsFocus = currentTarget.contains(document.activeElement)
      if (holdsFocus && origin.current instanceof HTMLElement) origin.current.focus({ preventScroll: true })
    },
  }
}

export function NotificationToaster(props: NotificationToasterProps) {
  const { variant = 'native', position = 'top-center', closeButton = true, id, ...toaster } = props
  const t = useI18n()
  const theme = useThemeStore((store) => store.theme)
  const focus = useFocusInToasts()
  const isHud = variant === 'hud'
  return createPortal(
    <div className="qm-toaster" {...focus}>
      <Toaster
        {...toaster}
        id={id ?? (isHud ? HUD_TOASTER_ID : undefined)}
        position={position}
        closeButton={closeButton}
        theme={theme === 'auto' ? 'system' : theme}
        visibleToasts={3}
        className={`qm-notification-toaster-${variant}`}
        containerAriaLabel={t(isHud ? I18nKey.kit.confirmations : I18nKey.kit.notifications)}
        toastOptions={{ unstyled: true, closeButtonAriaLabel: t(I18nKey.common.close) }}
      />
    </div>,
    document.body,
  )
}

/** Mounted once in the main window. Without a `variant` it shows both kinds of toast. */
export function NotificationProvider(props: NotificationToasterProps) {
  if (props.variant) return <NotificationToaster {...props} />
  return (
    <>
      <NotificationToaster {...props} />
      <NotificationToaster {...props} id={HUD_TOASTER_ID} variant="hud" />
    </>
  )
}
