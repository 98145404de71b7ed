/*
 * Shows a question with one text field and hands back the line or false. The request gets its
 * default button texts, its keys are translated, and its default value fills the form. Submitting
 * runs the schema first, and only a valid line reaches `onAnswer`; Cancel answers false without
 * validating. Closing the dialog is left to whoever passes `onAnswer`.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import * as z from 'zod'
import { Form, FormControl, FormField, FormItem, FormMessage } from '../auto-form/form'
import { useI18nZod } from '../auto-form/use-i18n-zod'
import { QmButton } from '../button/qm-button'
import { Input, type InputProps } from '../input/input'
import type { FieldAttributes } from '../input/qm-input'
import { i18nT, useI18n } from '../text/use-i18n'
import {
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './alert-dialog'
import { type QuestionRequest, withButtonDefaults } from './question'

/**
 * `defaultValue` is held to the same rules as typed text: one of 256 characters is shown in full
 * but cannot be submitted.
 */
export interface PromptRequest extends QuestionRequest {
  defaultValue?: string
  /** Its `placeholder` is a translation key. */
  inputProps?: FieldAttributes<InputProps>
}

const MAX_LENGTH = 255

/**
 * A function, so that the messages are looked up when the schema is built and not when the module
 * loads. The pattern asks for one character that is not white space and trims nothing: " a "
 * passes as it is, "   " does not.
 */
function promptSchema() {
  const tooLong = i18nT(I18nKey.validate.tooMax) + MAX_LENGTH
  return z.object({ prompt: z.string().regex(/\S/, i18nT(I18nKey.validate.required)).max(MAX_LENGTH, tooLong) })
}

interface PromptDialogContentProps {
  request: PromptRequest
  /**
   * Compare with `false` to detect a cancel; the string comes with its outer spaces.
   */
  onAnswer: (answer: string | false) => void
}

/**
 * The order of the field's props matters. `inputProps` may replace the selecting on focus, but the
 * form's own value and handlers come after it and win. Placeholder and class come last, because
 * they are built from `inputProps` and would otherwise be overwritten by the raw ones.
 */
export function PromptDialogContent({ request, onAnswer }: PromptDialogContentProps) {
  const { title, body, defaultValue = '', inputProps, ...buttons } = withButtonDefaults(request)
  const t = useI18n()
  const { form, submit } = useI18nZod(promptSchema, { prompt: defaultValue }, ({ prompt }) => {
    // Logs the length only, which keeps the user's text out of the log.
    OBS_LOGGER.info({
      event: 'prompt_dialog.submit',
      message: 'Prompt dialog submitted',
      extra: { promptLength: prompt.length },
    })
    onAnswer(prompt)
  })
  return (
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>{t(title)}</AlertDialogTitle>
        {body && <AlertDialogDescription>{t(body)}</AlertDialogDescription>}
      </AlertDialogHeader>
      <Form {...form}>
        <form noValidate className="grid gap-4" onSubmit={submit}>
          <FormField
            control={form.control}
            name="prompt"
            render={({ field }) => (
              <FormItem>
                <FormControl>
                  <Input
                    aria-label={t(title)}
                    autoComplete="off"
                    onFocus={(event) => event.target.select()}
                    {...inputProps}
                    {...field}
                    placeholder={inputProps?.placeholder && t(inputProps.placeholder)}
                    className={cn('h-9 text-sm', inputProps?.className)}
                  />
                </FormControl>
                <FormMessage />
              </FormItem>
            )}
          />
          <AlertDialogFooter>
            <QmButton
              size="sm"
              variant={buttons.cancelButtonVariant}
              label={buttons.cancelButton}
              onClick={() => onAnswer(false)}
            />
            <QmButton size="sm" type="submit" variant={buttons.actionButtonVariant} label={buttons.actionButton} />
          </AlertDialogFooter>
        </form>
      </Form>
    </AlertDialogContent>
  )
}
