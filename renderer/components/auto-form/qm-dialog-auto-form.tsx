/*
 * Shows an `AutoForm` in a modal, with a submit button in the footer. The button is drawn as a
 * child of the form, so pressing it runs the form's own validation and then `onSubmit`. While a
 * promise from that handler is pending, `isSubmitting` keeps the button in its loading state.
 */
import { I18nKey } from '@shared/i18n/keys'
import type * as z from 'zod'
import { QmButton } from '../button/qm-button'
import { DialogFooter } from '../dialog/dialog'
import { QmModal } from '../dialog/qm-modal'
import type { FormDialogProps } from '../form/qm-dialog-form'
import { AutoForm, type AutoFormProps } from './auto-form'

interface QmDialogAutoFormProps<Schema extends z.ZodType>
  extends FormDialogProps,
    Pick<AutoFormProps<Schema>, 'formSchema' | 'fieldConfig' | 'dependencies' | 'onSubmit'> {
  /**
   * These are passed as `values`, not as one-time defaults: a changed set replaces what the form
   * holds.
   */
  initialValues?: AutoFormProps<Schema>['values']
}

/** Closing after a submit is the caller's business. */
export function QmDialogAutoForm<Schema extends z.ZodType>(props: QmDialogAutoFormProps<Schema>) {
  // What remains in `form` goes to `AutoForm` untouched, so the modal's own properties have to be
  // taken out here.
  const { opened, setOpen, title, className, initialValues, submitButtonTestId, ...form } = props
  return (
    <QmModal {...{ opened, title, className }} size="md" onClose={() => setOpen(false)}>
      <AutoForm {...form} values={initialValues}>
        {({ isSubmitting }) => (
          <DialogFooter>
            <QmButton
              size="md"
              type="submit"
              label={I18nKey.common.submit}
              loading={isSubmitting}
              data-testid={submitButtonTestId}
            />
          </DialogFooter>
        )}
      </AutoForm>
    </QmModal>
  )
}
