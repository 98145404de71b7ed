import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { CircleAlert, CircleCheck, OctagonAlert, TriangleAlert } from 'lucide-react'
import { type ExternalToast, toast } from 'sonner'
import { LoadingSpinner } from '../display/loading-spinner'
import { i18nT } from '../text/use-i18n'
import { type ToastVariant, toastWidthStyle } from './toast-width'

export const HUD_TOASTER_ID = 'qm-hud-toaster'

const AUTO_CLOSE_MS = 5000
const LOWEST_LAYER = 9999

const FILLED = 'stroke-2 fill-current stroke-popover'
const ICONS = {
  success: <CircleCheck size={20} className={cn(FILLED, 'text-success')} />,
  warning: <TriangleAlert size={20} className={cn(FILLED, 'text-warning')} />,
  error: <CircleAlert size={20} className={cn(FILLED, 'text-destructive')} />,
  info: <OctagonAlert size={20} className={cn(FILLED, 'text-info')} />,
  loading: <LoadingSpinner className="p-px text-muted-foreground" />,
}

export type ToastType = keyof typeof ICONS

export interface NotificationOptions extends Omit<ExternalToast, 'id'> {
  /** A toast replaces the one that has the same id. */
  id?: string
  title?: string
  /** Milliseconds, or false for a toast that stays. */
  autoClose?: number | false
  withCloseButton?: boolean
  /** "hud" is one short line, for quick confirmations. */
  variant?: ToastVariant
}

/** Counts the toasts sent: it puts each above the last and makes ids that never collide. */
let zIndexCounter = 0

function show(type: ToastType, message: string, options: NotificationOptions & { id: string }, defaultTitle?: string) {
  const { title, autoClose = AUTO_CLOSE_MS, withCloseButton = true, variant = 'native', ...further } = options
  const text = i18nT(message)
  const isHud = variant === 'hud'
  const heading = title ?? (isHud ? undefined : defaultTitle)
  // The library's own loading toast cannot be closed, so ours is a plain one with a spinner.
  const present = type === 'loading' ? toast.message : toast[type]
  present(heading ?? text, {
    icon: ICONS[type],
    description: heading === undefined ? undefined : text,
    duration: autoClose === false ? Number.POSITIVE_INFINITY : autoClose,
    dismissible: withCloseButton,
    closeButton: withCloseButton,
    ...further,
    toasterId: isHud ? HUD_TOASTER_ID : further.toasterId,
    className: cn(isHud ? 'qm-native-hud' : 'qm-native-toast', further.className),
    style: { ...toastWidthStyle((isHud && title?.trim()) || text, variant), ...further.style },
  })
  return options.id
}

const senderOf =
  (type: ToastType) =>
  (message: string, options: NotificationOptions = {}): string => {
    zIndexCounter += 1
    const id = options.id ?? `${Date.now()}-${zIndexCounter}`
    const style = options.style ?? { zIndex: LOWEST_LAYER + zIndexCounter }
    const autoClose = type === 'loading' ? false : options.autoClose
    return show(type, message, { ...options, id, style, autoClose }, i18nT(I18nKey.messages.notification[type]))
  }

// Each takes a text or a translation key, and answers the toast's id.
export const sendSuccess = senderOf('success')
export const sendWarning = senderOf('warning')
export const sendError = senderOf('error')
export const sendInfo = senderOf('info')
export const sendLoading = senderOf('loading')

export function updateNotification(
  id: string,
  message: string,
  { toastType = 'success', ...options }: NotificationOptions & { toastType?: ToastType } = {},
): string {
  const autoClose = options.autoClose ?? (toastType === 'loading' ? false : AUTO_CLOSE_MS)
  return show(toastType, message, { ...options, id, autoClose })
}

/** Without an id, all of them. */
export function dismissNotification(id?: string): void {
  toast.dismiss(id)
}

export const dismissAllNotifications = (): void => dismissNotification()
