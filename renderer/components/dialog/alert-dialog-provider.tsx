/*
 * Asks the user a question or shows a notice in one shared dialog, and gives the asker a promise
 * of a boolean. The provider hands out the same `ask` twice: by context to the hooks, and by a
 * module variable to `showConfirm` and `showAlert`. Either way `buildDialogParams` first completes
 * the request. The buttons and a dismissal then report back through `answer`.
 */
import { createContext, type ReactNode, use, useCallback, useLayoutEffect, useRef } from 'react'
import { QmButton } from '../button/qm-button'
import { Checkbox } from '../choice/checkbox'
import { hasFocusMovedOn } from '../overlay/final-focus'
import { useI18n } from '../text/use-i18n'
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './alert-dialog'
import { defaultActionButtonText, type QuestionRequest, useQuestion, withButtonDefaults } from './question'

/** A bare text is the title. */
export type AlertDialogRequest = string | QuestionRequest

/**
 * An alert shows one button, a confirm two.
 */
type AlertType = 'alert' | 'confirm'

function buildDialogParams(type: AlertType, request: AlertDialogRequest) {
  const texts = typeof request === 'string' ? { title: request } : request
  // An alert has only the dismissing button, which must not read "Cancel".
  const cancelButton = texts.cancelButton || (type === 'alert' ? defaultActionButtonText : undefined)
  // `type` comes last, so nothing in the request can override it.
  return withButtonDefaults({ ...texts, cancelButton, type })
}

type DialogParams = ReturnType<typeof buildDialogParams>
type Ask = (params: DialogParams) => Promise<boolean>

const AlertDialogContext = createContext<Ask>(async () => false)

/**
 * Set while a provider is mounted.
 */
let imperativeDialogInvoker: Ask | undefined

/** Mounted once, around all screens of the main window. */
export function AlertDialogProvider({ children }: { children?: ReactNode }) {
  const t = useI18n()
  const { question, ask: showQuestion, answer } = useQuestion<DialogParams, true>()
  /** Not the box above it, which a press of the space bar would change. */
  const safeButton = useRef<HTMLButtonElement>(null)
  // Written with each question and read when the dialog closes. A ref will do, as nothing drawn
  // depends on it.
  const origin = useRef<{ asker?: Element | null; dialog?: HTMLElement | null }>({})
  const ask = useCallback<Ask>(
    (params) => {
      // Must be read before the question is shown, because the opening dialog moves the focus to
      // its own button.
      const asker = document.activeElement
      origin.current = { asker, dialog: asker?.closest<HTMLElement>('[role=dialog]') }
      return showQuestion(params)
    },
    [showQuestion],
  )

  /** A button that asked whether to remove its row is gone by now. The focus must not fall behind that row's dialog. */
  function finalFocus() {
    // False tells the dialog to leave the focus where it is.
    if (hasFocusMovedOn()) return false
    const { asker, dialog } = origin.current
    // True leaves the choice to the dialog's default. That is the result while the asker is still
    // in the page, and also when both it and its dialog are gone or there was no dialog. If just
    // the asker is gone, its dialog gets the focus.
    return asker?.isConnected || !dialog?.isConnected || dialog
  }

  // Before the children's effects, which may already have something to ask.
  useLayoutEffect(() => {
    imperativeDialogInvoker = ask
    return () => {
      // The check matters when another `ask` has been registered meanwhile: clearing it blindly
      // would cut off the newer one.
      if (imperativeDialogInvoker === ask) imperativeDialogInvoker = undefined
    }
  }, [ask])

  // Depends on the request and not on `isOpen`, so a closed question that is still held keeps its
  // content.
  const shown = question?.request
  // For closing without the buttons, as with Escape. The cancel button also answers false but does
  // not call `onDismiss`, so a caller can tell the two apart.
  function dismiss() {
    shown?.onDismiss?.()
    answer(false)
  }

  return (
    <AlertDialogContext value={ask}>
      {children}
      <AlertDialog open={question?.isOpen ?? false} onOpenChange={dismiss}>
        {shown && (
          <AlertDialogContent initialFocus={safeButton} finalFocus={finalFocus}>
            <AlertDialogHeader>
              <AlertDialogTitle data-testid="global-alert-dialog-title">{t(shown.title)}</AlertDialogTitle>
              {shown.body && (
                <AlertDialogDescription data-testid="global-alert-dialog-description" className="whitespace-pre-line">
                  {t(shown.body)}
                  {shown.subject && <Subject lines={shown.subject} />}
                </AlertDialogDescription>
              )}
            </AlertDialogHeader>
            {shown.option && <Option key={question.serial} {...shown.option} />}
            <AlertDialogFooter>
              <QmButton
                ref={safeButton}
                size="sm"
                variant={shown.cancelButtonVariant}
                label={shown.cancelButton}
                data-testid="global-alert-dialog-cancel-button"
                onClick={() => answer(false)}
              />
              {shown.type === 'confirm' && (
                <QmButton
                  size="sm"
                  variant={shown.actionButtonVariant}
                  label={shown.actionButton}
                  data-testid="global-alert-dialog-confirm-button"
                  onClick={() => answer(true)}
                />
              )}
            </AlertDialogFooter>
          </AlertDialogContent>
        )}
      </AlertDialog>
    </AlertDialogContext>
  )
}

/**
 * The box keeps its own state and `isChecked` is just its start. The provider keys this by the
 * question's serial, so a tick does not carry over to the next question.
 */
function Option({ label, isChecked = false, onChange }: NonNullable<QuestionRequest['option']>) {
  const t = useI18n()
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is the box
    <label className="flex items-start gap-2 text-sm">
      <Checkbox className="mt-0.5" defaultChecked={isChecked} onCheckedChange={onChange} />
      {t(label)}
    </label>
  )
}

/**
 * The first line stands out as the name and the others follow as details, shown as given without
 * translation. A detail is also its own React key, so details should differ.
 */
function Subject({ lines: [name, ...details] }: { lines: string[] }) {
  return (
    <span className="mt-3 block rounded-md bg-muted px-3 py-2 text-left text-foreground wrap-anywhere">
      <span className="block font-medium">{name}</span>
      {details.map((detail) => (
        <span key={detail} className="block text-muted-foreground text-xs">
          {detail}
        </span>
      ))}
    </span>
  )
}

/**
 * The returned function stays the same as long as `ask` does, so it can be listed as an effect's
 * dependency.
 */
function useAsk(type: AlertType) {
  const ask = use(AlertDialogContext)
  return useCallback((request: AlertDialogRequest) => ask(buildDialogParams(type, request)), [ask, type])
}

/** Answers true only for the confirming button; outside a provider, false at once. */
export const useConfirm = () => useAsk('confirm')
export const useAlert = () => useAsk('alert')

/**
 * Both callers are async functions, so this error reaches their users as a rejected promise and
 * not as a synchronous throw.
 */
function getImperativeDialogInvoker(): Ask {
  if (!imperativeDialogInvoker) throw new Error('AlertDialogProvider is not mounted')
  return imperativeDialogInvoker
}

/** For stores and other code outside components. */
export const showConfirm = async (request: AlertDialogRequest) =>
  getImperativeDialogInvoker()(buildDialogParams('confirm', request))
export const showAlert = async (request: AlertDialogRequest) =>
  getImperativeDialogInvoker()(buildDialogParams('alert', request))
