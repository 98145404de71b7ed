import { zodResolver } from '@hookform/resolvers/zod'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { type FieldValues, type FormState, useForm, useWatch } from 'react-hook-form'
import type * as z from 'zod'
import { FormNotice } from '../form/form-notice'
import { useI18n } from '../text/use-i18n'
import { AutoFormObject } from './auto-form-object'
import { type Dependency, type FieldConfig, resolveDependencies } from './field-config'
import { Form } from './form'
import { convertNumbers, fieldsOfObject, getDefaultValues, labelOf } from './schema'

export interface AutoFormProps<Schema extends z.ZodType> {
  /** An object schema, refined or not. */
  formSchema: Schema
  /** The form takes these whenever they change. */
  values?: Partial<z.input<Schema>>
  onValuesChange?: (values: Partial<z.input<Schema>>) => void
  /** Only while the whole schema accepts the values. */
  onParsedValuesChange?: (values: z.output<Schema>) => void
  /** A true answer resets the form. */
  onSubmit?: (values: z.output<Schema>) => unknown
  fieldConfig?: FieldConfig
  dependencies?: readonly Dependency[]
  children?: ReactNode | ((state: FormState<FieldValues>) => ReactNode)
  className?: string
}

/** The validator's own words for a field left empty speak of types. */
const PLAIN_WORDS = {
  error: ({ input }: { input: unknown }) => (input === undefined ? I18nKey.validate.required : undefined),
}

/** A whole form drawn from a validation schema. */
export function AutoForm<Schema extends z.ZodType>(props: AutoFormProps<Schema>) {
  const { formSchema, fieldConfig, dependencies = [], children } = props
  const t = useI18n()
  const validate = zodResolver(formSchema as z.ZodType as z.ZodType<FieldValues, FieldValues>, PLAIN_WORDS)
  const defaultValues = getDefaultValues(formSchema, fieldConfig)
  const form = useForm<FieldValues>({
    resolver: (values, context, options) =>
      validate(convertNumbers(formSchema, values) as FieldValues, context, options),
    defaultValues,
    values: props.values && { ...defaultValues, ...props.values },
  })
  const values = useWatch({ control: form.control })
  const parse = () => formSchema.safeParse(convertNumbers(formSchema, form.getValues()), PLAIN_WORDS)

  const report = useEffectEvent(() => {
    props.onValuesChange?.(form.getValues() as Partial<z.input<Schema>>)
    const parsed = props.onParsedValuesChange && parse()
    if (parsed?.success) props.onParsedValuesChange?.(parsed.data)
  })
  // The values are a new record at each render; their text is not.
  useEffect(() => report(), [JSON.stringify(values)])

  const submit = form.handleSubmit(async (valid) => {
    if (await props.onSubmit?.(valid as z.output<Schema>)) form.reset()
  })

  // What is wrong with a hidden field, or with the values as a whole, has no control to stand under.
  const fields = new Map<PropertyKey | undefined, z.ZodType>(fieldsOfObject(formSchema))
  const issues = form.formState.isSubmitted ? (parse().error?.issues ?? []) : []
  const unseen = issues.flatMap(({ path: [name], message }) => {
    const field = fields.get(name)
    if (!field) return [t(message)]
    return resolveDependencies(dependencies, String(name), values).isHidden
      ? [`${t(labelOf(String(name), field))}: ${t(message)}`]
      : []
  })

  return (
    <Form {...form}>
      <form noValidate className={cn('flex w-full flex-col gap-5', props.className)} onSubmit={submit}>
        <AutoFormObject schema={formSchema} fieldConfig={fieldConfig} dependencies={dependencies} />
        {[...new Set(unseen)].map((message) => (
          <FormNotice key={message} isError>
            {message}
          </FormNotice>
        ))}
        {typeof children === 'function' ? children(form.formState) : children}
      </form>
    </Form>
  )
}
