/*
 * Puts a form into a modal with a cancel and a submit button. The dialog keeps no values: it reads
 * and validates them through the handle that `QmForm` puts into the ref. Submitting asks
 * `onSubmit`, while cancelling or closing the modal asks `onBeforeClose`, and either way the
 * dialog closes only on a truthy answer.
 */
import { CONFIG } from '@renderer/config/config'
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { useRef } from 'react'
import { QmButton } from '../button/qm-button'
import { QmModal } from '../dialog/qm-modal'
import { useOpening } from '../dialog/use-opening'
import type { FormValues } from './field-schema'
import { QmForm, type QmFormProps } from './qm-form'
import type { FormHandle } from './use-form'

export interface FormDialogProps {
  opened: boolean
  setOpen: (open: boolean) => void
  title: string
  className?: string
  submitButtonTestId?: string
}

interface QmDialogFormProps<Values extends object> extends FormDialogProps, Omit<QmFormProps<Values>, 'formRef'> {
  /** Gets only values that passed validation. A true answer closes the dialog. */
  onSubmit: (values: Values) => unknown
  /** A false answer keeps the dialog open. It is not asked after a submit. */
  onBeforeClose?: (values: { currentValues: Values | null; initialValues: Values }) => unknown
  cancelButtonTestId?: string
}

export function QmDialogForm<Values extends object = FormValues>(props: QmDialogFormProps<Values>) {
  const {
    opened,
    setOpen,
    title,
    className,
    onSubmit,
    onBeforeClose,
    submitButtonTestId,
    cancelButtonTestId,
    ...formProps
  } = props
  const form = useRef<FormHandle<Values>>(null)
  const watchOpening = useOpening(opened)

  async function askToClose() {
    const values = { currentValues: form.current?.getValues() ?? null, initialValues: props.initialValues }
    // Taken before the wait and asked after it, since `opened` may change while the owner is still
    // deciding.
    const isStillOpen = watchOpening()
    if ((!onBeforeClose || (await onBeforeClose(values))) && isStillOpen()) setOpen(false)
  }

  async function submit() {
    if (!form.current) return
    // Validating also marks the failing fields as touched, which is what makes their errors
    // visible.
    const { hasErrors, errors } = form.current.validate()
    if (hasErrors) {
      OBS_LOGGER.debug({ event: 'dialog_form.validate', message: 'Dialog form validation failed', extra: { errors } })
      return
    }
    const values = form.current.getValues()
    // Only the number of top-level members is logged, not the values: `{ a: { b: 1, c: 2 } }`
    // counts as 1.
    if (CONFIG.isPacked) {
      const extra = { fieldCount: Object.keys(values).length }
      OBS_LOGGER.info({ event: 'dialog_form.submit', message: 'Dialog form submitted', extra })
    }
    const isStillOpen = watchOpening()
    // A handler that returns nothing keeps the dialog open, so the owner has to return something
    // truthy or close it itself.
    if ((await onSubmit(values)) && isStillOpen()) setOpen(false)
  }

  const buttons = (
    <>
      <QmButton
        size="md"
        variant="outline"
        label={I18nKey.common.cancel}
        data-testid={cancelButtonTestId}
        onClick={() => void askToClose()}
      />
      <QmButton size="md" label={I18nKey.common.submit} data-testid={submitButtonTestId} onClick={submit} />
    </>
  )
  return (
    <QmModal {...{ opened, title, className }} size="md" withFooter footer={buttons} onClose={askToClose}>
      <QmForm {...formProps} formRef={form} />
    </QmModal>
  )
}
