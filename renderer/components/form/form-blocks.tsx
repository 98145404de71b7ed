/*
 * Draws the entries of a form: a field with the children it shows, or a section that folds. Both
 * blocks read the current values from the form handle at each render and pass a change upwards
 * together with its field, so the owner decides what the change does. `drawnKeys` walks the same
 * entries by hiding rules alone, without drawing, which lets the owner find errors that no block
 * would show. The two walks have to agree: a new reason to hide something belongs in both.
 */
import { cn } from '@renderer/utils/cn'
import { Play } from 'lucide-react'
import { useState } from 'react'
import { QmButton } from '../button/qm-button'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../layout/collapsible'
import { useI18n } from '../text/use-i18n'
import { FieldControl } from './field-control'
import {
  type FieldSchema,
  FieldType,
  type FormEntry,
  fieldsOf,
  getVisibleFieldChildren,
  isFieldHidden,
  type SectionSchema,
} from './field-schema'
import { FormNotice } from './form-notice'
import type { FormHandle } from './use-form'

interface BlockProps<Values extends object> {
  form: FormHandle<Values>
  disabled?: boolean
  onChange: (field: FieldSchema<Values>, valueOrEvent: unknown) => void
}

const isSectionHidden = <Values extends object>(section: SectionSchema<Values>, values: Values) =>
  section.hidden || section.hiddenBy?.(values)

/** The keys of the fields that the blocks draw, those of folded sections included. */
export function drawnKeys<Values extends object>(entries: readonly FormEntry<Values>[] = [], values: Values): string[] {
  // A hidden entry takes its whole subtree with it: a hidden `parent` with a shown `child` gives
  // `[]`, not `['child']`.
  return entries.flatMap((entry) => {
    if (entry.type === FieldType.Section) return isSectionHidden(entry, values) ? [] : drawnKeys(entry.fields, values)
    return isFieldHidden(entry, values) ? [] : [entry.key, ...drawnKeys(entry.children, values)]
  })
}

export function FieldBlock<Values extends object>({
  field,
  ...block
}: BlockProps<Values> & { field: FieldSchema<Values> }) {
  const t = useI18n()
  const values = block.form.getValues()
  if (isFieldHidden(field, values)) return null
  const warning = field.warningBy?.(values)
  // Each child is drawn by this same component, so fields nest to any depth, and the box appears
  // only when a child is left to show.
  const children = getVisibleFieldChildren(field, values)
  return (
    <div className="flex flex-col gap-2">
      <FieldControl
        field={field}
        form={block.form}
        disabled={Boolean(block.disabled || field.disabled || field.disabledBy?.(values))}
        onChange={(change) => block.onChange(field, change)}
      />
      {warning && <FormNotice className="justify-end">{t(warning)}</FormNotice>}
      {children.length > 0 && (
        <div className="flex flex-col gap-2 rounded-lg bg-muted p-3 **:data-qm-help-label:text-xs">
          {children.map((child) => (
            <FieldBlock key={child.key} field={child} {...block} />
          ))}
        </div>
      )}
    </div>
  )
}

export function SectionBlock<Values extends object>({
  section,
  ...block
}: BlockProps<Values> & { section: SectionSchema<Values> }) {
  const { form } = block
  // `defaultOpened` counts at the first render only; later changes to it neither fold nor unfold
  // the section.
  const [isOpen, setIsOpen] = useState(section.defaultOpened ?? false)
  // Each validation that finds an error inside unfolds the section, or the form would refuse in silence.
  const [seenErrors, setSeenErrors] = useState(form.errors)
  // Setting state while rendering makes React render again at once, and storing the new object
  // first is what ends that loop. Objects are compared by identity, so two validations with equal
  // errors still count as two.
  if (seenErrors !== form.errors) {
    setSeenErrors(form.errors)
    if (fieldsOf(section.fields).some(({ key }) => form.getInputProps(key).error)) setIsOpen(true)
  }
  // This return has to stay below the hooks, which React needs in the same order at each render. A
  // hidden section also keeps its open state this way.
  if (isSectionHidden(section, form.getValues())) return null
  const caret = (
    <Play
      size={18}
      className={cn('fill-current p-[5px] text-muted-foreground transition-transform', isOpen && 'rotate-90')}
    />
  )
  return (
    <Collapsible open={isOpen} onOpenChange={setIsOpen} className="border-t pt-2">
      <CollapsibleTrigger
        render={
          <QmButton
            size="xs"
            variant="ghost"
            label={section.label}
            leftSection={caret}
            className="-ml-1 max-w-full gap-0.5 pr-2 pl-0"
          />
        }
      />
      <CollapsibleContent>
        <div className={cn('flex flex-col gap-3 pt-2 pl-4', section.disabled && 'opacity-85')}>
          {section.fields.map((field) => (
            <FieldBlock key={field.key} field={field} {...block} disabled={block.disabled || section.disabled} />
          ))}
        </div>
      </CollapsibleContent>
    </Collapsible>
  )
}
