/*
 * Two contexts carry a field's name and a generated id down the tree, and `useFormField` joins
 * them with the field's error state. Label, control and message read everything from that hook, so
 * their ids agree without being passed around. The parts must stand inside a `FormItem`, itself
 * inside a `FormField` and a `Form`: outside an item the id is empty, and several fields would
 * share the id "-form-item".
 */
import { cn } from '@renderer/utils/cn'
import { type ComponentProps, cloneElement, createContext, type ReactElement, use, useId } from 'react'
import {
  Controller,
  type ControllerProps,
  type FieldPath,
  type FieldValues,
  FormProvider,
  useFormContext,
  useFormState,
} from 'react-hook-form'
import { useI18n } from '../text/use-i18n'

// These tie a field of the form library to its label, its control and its error message.

export const Form = FormProvider

const FieldName = createContext('')
const ItemId = createContext('')

export function FormField<Values extends FieldValues, Name extends FieldPath<Values>, Output = Values>(
  props: ControllerProps<Values, Name, Output>,
) {
  return (
    <FieldName value={props.name}>
      <Controller {...props} />
    </FieldName>
  )
}

export function useFormField() {
  const [name, id] = [use(FieldName), use(ItemId)]
  // `useFormState` subscribes this component to the named field, so it renders again when the
  // error changes; `getFieldState` then reads from that state.
  const state = useFormContext().getFieldState(name, useFormState({ name }))
  const formItemId = `${id}-form-item`
  return {
    id,
    name,
    formItemId,
    formDescriptionId: `${formItemId}-description`,
    formMessageId: `${formItemId}-message`,
    ...state,
  }
}

export function FormItem({ className, ...props }: ComponentProps<'div'>) {
  return (
    <ItemId value={useId()}>
      <div className={cn('flex flex-col gap-2', className)} {...props} />
    </ItemId>
  )
}

export function FormLabel({ className, children, ...props }: ComponentProps<'label'>) {
  const { error, formItemId } = useFormField()
  return (
    <label
      id={`${formItemId}-label`}
      htmlFor={formItemId}
      className={cn('text-sm', error && 'text-destructive', className)}
      {...props}
    >
      {children}
    </label>
  )
}

export function FormControl({ children }: { children: ReactElement<ComponentProps<'input'>> }) {
  const { error, formItemId, formDescriptionId, formMessageId } = useFormField()
  // These properties replace the child's own, so a configured `id` cannot break the tie to the
  // label's `htmlFor`. The message's id is named only with an error.
  return cloneElement(children, {
    id: formItemId,
    'aria-describedby': error ? `${formDescriptionId} ${formMessageId}` : formDescriptionId,
    'aria-invalid': Boolean(error),
  })
}

export function FormMessage({ className, children, ...props }: ComponentProps<'p'>) {
  const t = useI18n()
  const { error, formMessageId } = useFormField()
  // An error's message goes through the translator because it may be a text key, as the one for
  // empty fields is. Without an error the children are shown, and with neither nothing is drawn.
  const message = error?.message ? t(error.message) : children
  if (!message) return null
  return (
    <p
      id={formMessageId}
      role="alert"
      className={cn('font-medium text-[0.8rem] text-destructive', className)}
      {...props}
    >
      {message}
    </p>
  )
}
