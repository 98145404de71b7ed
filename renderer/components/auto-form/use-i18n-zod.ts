import { zodResolver } from '@hookform/resolvers/zod'
import { useMemo } from 'react'
import { type DefaultValues, type FieldValues, useForm } from 'react-hook-form'
import type { ZodType } from 'zod'
import { useI18n } from '../text/use-i18n'

/** A form whose schema is built anew when the language changes, so that the messages written into it follow. */
export function useI18nZod<Output extends FieldValues, Input extends FieldValues>(
  createSchema: () => ZodType<Output, Input>,
  defaultValues: DefaultValues<Input>,
  onSubmit: (values: Output) => unknown,
) {
  const t = useI18n()
  // `t` changes with the language only, while the factory is often written inline.
  const schema = useMemo(createSchema, [t])
  const form = useForm<Input, unknown, Output>({ resolver: zodResolver(schema), defaultValues })
  return { schema, form, submit: form.handleSubmit((values) => onSubmit(values)) }
}
