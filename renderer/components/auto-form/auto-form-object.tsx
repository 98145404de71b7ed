/*
 * Builds the inputs of a form from a zod schema, calling itself for nested objects and for the
 * entries of arrays. Each field gets its dotted path as the name under which react-hook-form keeps
 * its value and errors, so these components share state through the form's context. Groups go into
 * a foldable section, and anything else ends in one control chosen by the configuration or the
 * schema.
 */
import { I18nKey } from '@shared/i18n/keys'
import { Plus, Trash2 } from 'lucide-react'
import { Fragment, type ReactNode, useState } from 'react'
import { type FieldError, get, useFieldArray, useFormState, useWatch } from 'react-hook-form'
import * as z from 'zod'
import { QmButton } from '../button/qm-button'
import { Separator } from '../display/separator'
import { FormNotice } from '../form/form-notice'
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '../layout/accordion'
import { useI18n } from '../text/use-i18n'
import { type Dependency, type FieldConfig, type FieldConfigItem, resolveDependencies } from './field-config'
import { FormField } from './form'
import { INPUT_COMPONENTS } from './inputs'
import {
  defaultInputKind,
  elementOf,
  fieldsOfObject,
  getBaseSchema,
  getDefaultValues,
  inputAttributesOf,
  labelOf,
} from './schema'

interface ObjectProps {
  schema?: z.ZodType
  fieldConfig?: FieldConfig
  /** Of the object itself; empty for the form's own. */
  path?: string
  /**
   * Resolved against the bare names of this object's own fields; nested groups are given none.
   */
  dependencies?: readonly Dependency[]
}

export function AutoFormObject({ schema, fieldConfig = {}, path, dependencies = [] }: ObjectProps) {
  // Watches the whole form, since dependencies are resolved against all values; so each change
  // renders this again.
  const values = useWatch()
  return (
    <div className="flex flex-col gap-5">
      {fieldsOfObject(schema).map(([name, field]) => {
        const state = resolveDependencies(dependencies, name, values)
        if (state.isHidden) return null
        // With path 'tools.0' and name 'label' this is 'tools.0.label', while the configuration is
        // looked up by the bare name.
        const key = path ? `${path}.${name}` : name
        const label = labelOf(name, field)
        const { type } = getBaseSchema(field)
        if (type !== 'object' && type !== 'array') {
          return <AutoFormField key={key} {...{ label, state }} name={key} schema={field} config={fieldConfig[name]} />
        }
        const inner = { schema: field, fieldConfig: fieldConfig[name] as FieldConfig | undefined, path: key }
        return (
          <Section key={key} name={key} label={label}>
            {type === 'object' ? <AutoFormObject {...inner} /> : <AutoFormArray {...inner} />}
          </Section>
        )
      })}
    </div>
  )
}

/** Unfolds at each submit that finds an error inside, and shows the error that is the group's own. */
function Section({ name, label, children }: { name: string; label: string; children: ReactNode }) {
  const t = useI18n()
  const { errors, submitCount } = useFormState()
  const error: (FieldError & { root?: FieldError }) | undefined = get(errors, name)
  const [open, setOpen] = useState<string[]>([])
  const [unfoldedAt, setUnfoldedAt] = useState(0)
  // Setting state while rendering would repeat forever if unfoldedAt did not then equal
  // submitCount. This also lets the user fold the section again until the next submit, and before
  // the first one, with both at 0, nothing unfolds.
  if (error && unfoldedAt !== submitCount) {
    setUnfoldedAt(submitCount)
    setOpen([name])
  }
  // An array's own error lies under root, beside those of its entries. In an object, message may
  // itself be the error of a field with that name, hence the check for a string below.
  const message = error?.root?.message ?? error?.message
  // Folded content stays mounted, so its inputs stay registered with the form.
  return (
    <Accordion value={open} onValueChange={setOpen}>
      <AccordionItem value={name}>
        <AccordionTrigger>{t(label)}</AccordionTrigger>
        <AccordionContent keepMounted>{children}</AccordionContent>
        {typeof message === 'string' && <FormNotice isError>{t(message)}</FormNotice>}
      </AccordionItem>
    </Accordion>
  )
}

function AutoFormArray({ schema, fieldConfig, path }: { schema: z.ZodType; fieldConfig?: FieldConfig; path: string }) {
  // The generated id serves as the key, since an index would pass to the next entry once one is
  // removed. The path does need the index, as values are stored by position.
  const { fields: entries, append, remove } = useFieldArray({ name: path })
  const element = elementOf(schema)
  return (
    <div className="flex flex-col items-start gap-3 *:not-[button]:w-full">
      {entries.map((entry, index) => (
        <Fragment key={entry.id}>
          <AutoFormObject schema={element} fieldConfig={fieldConfig} path={`${path}.${index}`} />
          <QmButton
            size="icon"
            variant="outline"
            className="self-end"
            title={I18nKey.common.delete}
            leftSection={<Trash2 size={16} />}
            onClick={() => remove(index)}
          />
          <Separator />
        </Fragment>
      ))}
      <QmButton
        size="sm"
        variant="outline"
        label={I18nKey.common.add}
        leftSection={<Plus size={16} />}
        onClick={() => append(element ? getDefaultValues(element, fieldConfig) : {})}
      />
    </div>
  )
}

interface FieldProps {
  name: string
  label: string
  schema: z.ZodType
  config?: FieldConfigItem
  state: ReturnType<typeof resolveDependencies>
}

function AutoFormField({ name, label, schema, config = {}, state }: FieldProps) {
  const { fieldType = defaultInputKind(schema), renderParent: Parent = Fragment } = config
  const t = useI18n()
  // Taken out so that they do not reach the control with the rest: placeholder is translated
  // first, and defaultValue only stands in for a missing value.
  const { showLabel, defaultValue, placeholder, ref, ...inputProps } = config.inputProps ?? {}
  const Control = typeof fieldType === 'string' ? INPUT_COMPONENTS[fieldType] : fieldType
  const attributes = inputAttributesOf(schema)
  return (
    <FormField
      name={name}
      render={({ field }) => {
        // Later spreads win: inputProps override the form's binding, and placeholder, disabled and
        // value override both. The ?? lets 0 and false through as real values.
        const { ref, ...binding } = field
        const disabled = inputProps.disabled || state.isDisabled
        return (
          <Parent>
            <Control
              field={field}
              fieldConfigItem={config}
              label={config.label ?? label}
              isRequired={Boolean(state.isRequired || attributes.required || inputProps.required)}
              className={inputProps.className}
              schema={state.options ? z.enum(state.options) : schema}
              fieldProps={{
                ...attributes,
                ...binding,
                ...inputProps,
                placeholder: placeholder && t(placeholder),
                disabled,
                value: field.value ?? defaultValue ?? '',
              }}
            />
          </Parent>
        )
      }}
    />
  )
}
