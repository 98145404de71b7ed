/*
 * Supplies one component for each kind of input that a form field can have, gathered in
 * `INPUT_COMPONENTS` for lookup by kind. The components share a frame, `Item`, which draws the
 * label, help and error message around the control. Text-like inputs take the whole of
 * `fieldProps`; widgets get the few properties picked by `widgetProps` and report their value
 * through `field.onChange`. The value itself lives in the form, and the components keep only
 * display state such as an open popover or a file's name.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import dayjs from 'dayjs'
import { CalendarDays, Trash2 } from 'lucide-react'
import { type ComponentProps, type ComponentType, lazy, type ReactNode, Suspense, useState } from 'react'
import { QmButton } from '../button/qm-button'
import { Checkbox } from '../choice/checkbox'
import { RadioGroup, RadioGroupItem } from '../choice/radio-group'
import { Switch } from '../choice/switch'
import { Input } from '../input/input'
import { Textarea } from '../input/textarea'
import { Popover, PopoverContent, PopoverTrigger } from '../overlay/popover'
import { PICKER_TRIGGER, Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../picker/select'
import { useI18n } from '../text/use-i18n'
import type { AutoFormFieldProps, InputKind } from './field-config'
import { FormControl, FormItem, FormLabel, FormMessage, useFormField } from './form'
import { enumValuesOf } from './schema'

/**
 * `lazy` expects a module with a default export, so the named `Calendar` is wrapped in one. The
 * calendar is loaded when a date popover first draws it, which is why it needs the `Suspense`
 * around it.
 */
const Calendar = lazy(async () => ({ default: (await import('../choice/calendar')).Calendar }))

/**
 * With `showLabel` set to false the label is hidden from sight but stays in the page, so the
 * control keeps its name for screen readers. The star is the reverse: seen, but not read out.
 */
function AutoFormLabel({ label, isRequired, fieldConfigItem }: AutoFormFieldProps) {
  const t = useI18n()
  return (
    <FormLabel className={cn(fieldConfigItem.inputProps?.showLabel === false && 'sr-only')}>
      {t(label)}
      {isRequired && (
        <span aria-hidden className="ml-0.5 text-destructive">
          *
        </span>
      )}
    </FormLabel>
  )
}

function AutoFormTooltip({ fieldConfigItem: { description } }: AutoFormFieldProps) {
  // The id has to come from the hook, because `FormControl` points `aria-describedby` at the same
  // one.
  const { formDescriptionId } = useFormField()
  if (!description) return null
  return (
    <p id={formDescriptionId} className="text-muted-foreground text-xs">
      {description}
    </p>
  )
}

/** Label, control, help and message. A flag's control stands before its label, any other under it. */
function Item({ isFlag, children, ...props }: AutoFormFieldProps & { isFlag?: boolean; children: ReactNode }) {
  // `FormItem` has to be the outermost element, since it creates the id from which label, control,
  // help and message derive theirs.
  return (
    <FormItem>
      <div className={isFlag ? 'flex items-center gap-3' : 'flex flex-col gap-2'}>
        {isFlag && children}
        <AutoFormLabel {...props} />
        {!isFlag && children}
      </div>
      <AutoFormTooltip {...props} />
      <FormMessage />
    </FormItem>
  )
}

/** What a widget that is no text field can take of the control's properties. */
function widgetProps({ fieldProps }: AutoFormFieldProps) {
  const { disabled, className, onBlur } = fieldProps
  // Names starting with `data-` pass through for tests and styling. From `{ min: 1, disabled:
  // true, 'data-testid': 'x' }` the result keeps `disabled` and `data-testid` but not `min`. Value
  // and change handler are left out too, as each widget binds those in its own way.
  const data = Object.entries(fieldProps).filter(([name]) => name.startsWith('data-'))
  return { disabled, className, onBlur, ...(Object.fromEntries(data) as object) }
}

function optionsOf({
  fieldConfigItem,
  schema,
}: AutoFormFieldProps): readonly { value: string | number; label: string }[] {
  // Configured options replace the enum's values altogether, even when the configured list is
  // empty. Without them, an enum of "tiny" and "base" gives two options whose labels equal their
  // values, and a schema that is no enum gives none.
  return fieldConfigItem.options ?? enumValuesOf(schema).map((value) => ({ value, label: String(value) }))
}

/**
 * The plain attributes stand before the spread of `fieldProps`, so a configured or passed `type`
 * wins over "text"; the number input relies on this. The `ref` is handed over separately because
 * `fieldProps` has none.
 */
function AutoFormInput(props: AutoFormFieldProps) {
  return (
    <Item {...props}>
      <FormControl>
        <Input
          type="text"
          spellCheck={false}
          autoComplete="off"
          {...props.fieldProps}
          ref={props.field.ref}
          className={cn('h-8 px-3', props.className)}
        />
      </FormControl>
    </Item>
  )
}

function AutoFormNumber(props: AutoFormFieldProps) {
  // Only the type changes. The form still holds the typed text, and `convertNumbers` turns it into
  // a number before validation.
  return <AutoFormInput {...props} fieldProps={{ ...props.fieldProps, type: 'number' }} />
}

function AutoFormTextarea(props: AutoFormFieldProps) {
  return (
    <Item {...props}>
      <FormControl>
        <Textarea {...(props.fieldProps as ComponentProps<'textarea'>)} ref={props.field.ref} />
      </FormControl>
    </Item>
  )
}

/**
 * Builds the component for a yes-or-no field around either widget. It must be called outside of
 * rendering, as below: a call during a render would give a new component type each time, and React
 * would mount the control anew.
 */
const flagInput = (Flag: typeof Switch | typeof Checkbox) =>
  function AutoFormFlag(props: AutoFormFieldProps) {
    // Comparing with `true` makes a missing value count as off, so the widget gets a boolean from
    // the first render on.
    return (
      <Item {...props} isFlag>
        <FormControl>
          <Flag
            {...widgetProps(props)}
            checked={props.field.value === true}
            onCheckedChange={(isOn: boolean) => props.field.onChange(isOn)}
          />
        </FormControl>
      </Item>
    )
  }

const AutoFormCheckbox = flagInput(Checkbox)
const AutoFormSwitch = flagInput(Switch)

function AutoFormEnum(props: AutoFormFieldProps) {
  // The placeholder may be configured through `inputProps`; otherwise the general hint to choose
  // an option is used. Both are translated.
  const { value, placeholder = I18nKey.options.form.pleaseSelectOption } = props.fieldProps
  const t = useI18n()
  // An empty string is handed to the select as null, meaning that nothing is chosen, rather than
  // as the value of an option. The binding's `ref` goes to the trigger, the part that can take the
  // focus.
  return (
    <Item {...props}>
      <Select value={value === '' ? null : value} onValueChange={props.field.onChange}>
        <FormControl>
          <SelectTrigger {...widgetProps(props)} ref={props.field.ref} className={cn('h-8', props.className)}>
            <SelectValue placeholder={t(placeholder)} />
          </SelectTrigger>
        </FormControl>
        <SelectContent aria-label={t(props.label)}>
          {optionsOf(props).map((option) => (
            <SelectItem key={option.value} value={option.value} className="text-xs">
              {option.label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </Item>
  )
}

/**
 * The group is not wrapped in `FormControl`, so it does not get the id that the label refers to.
 * Its name comes from `aria-label` instead, and each option has a label element of its own around
 * the radio item.
 */
function AutoFormRadioGroup(props: AutoFormFieldProps) {
  const t = useI18n()
  return (
    <Item {...props}>
      <RadioGroup
        {...widgetProps(props)}
        aria-label={t(props.label)}
        className={cn('flex flex-col gap-2', props.className)}
        value={props.fieldProps.value}
        onValueChange={(value) => props.field.onChange(value)}
      >
        {optionsOf(props).map((option) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the radio item holds the input
          <label key={option.value} className="flex items-center gap-2 text-sm">
            <RadioGroupItem value={option.value} />
            {option.label}
          </label>
        ))}
      </RadioGroup>
    </Item>
  )
}

function AutoFormDate(props: AutoFormFieldProps) {
  const t = useI18n()
  // The popover is controlled from here so that picking a day can close it.
  const [isOpen, setIsOpen] = useState(false)
  // Null, undefined and an empty string all become undefined, which means no selected day, no
  // given month and the hint in place of a date.
  const date: Date | undefined = props.field.value || undefined
  return (
    <Item {...props}>
      <Popover open={isOpen} onOpenChange={setIsOpen}>
        <FormControl>
          <PopoverTrigger
            {...widgetProps(props)}
            className={cn(PICKER_TRIGGER, 'h-8', !date && 'text-muted-foreground')}
          >
            <CalendarDays size={14} />
            {date ? dayjs(date).format('YYYY-MM-DD') : t(I18nKey.kit.pickDate)}
          </PopoverTrigger>
        </FormControl>
        <PopoverContent align="start" aria-label={t(props.label)} className="w-auto p-0">
          <Suspense>
            <Calendar
              autoFocus
              mode="single"
              selected={date}
              defaultMonth={date}
              onSelect={(picked) => {
                // A selection that was taken back arrives as undefined and is stored as null, an
                // explicit empty value that the line for `date` reads as no date.
                props.field.onChange(picked ?? null)
                setIsOpen(false)
              }}
            />
          </Suspense>
        </PopoverContent>
      </Popover>
    </Item>
  )
}

/** Its value is the chosen file as a data URL. */
function AutoFormFile(props: AutoFormFieldProps) {
  // `value` is taken out because a browser refuses a script that sets a file input to a non-empty
  // text such as a data URL. `onChange` is taken out because the input's event carries a file,
  // which has to be read first.
  const { value, onChange, ...input } = props.fieldProps
  // The name is not part of the form's value, so it is known only for a file chosen here. A value
  // that came from elsewhere has no name, and the file input is shown. Removing the file empties
  // the value, which is enough to bring the input back although the name remains.
  const [fileName, setFileName] = useState<string>()

  function read(file?: File) {
    // Closing the file picker without a choice can give an empty list; the value then stays as it
    // was.
    if (!file) return
    const reader = new FileReader()
    // Reading is asynchronous. Name and value are set together once it has finished, so the row
    // with the name does not appear ahead of its data.
    reader.onload = () => {
      setFileName(file.name)
      onChange(reader.result)
    }
    reader.readAsDataURL(file)
  }

  return (
    <Item {...props}>
      {value && fileName ? (
        <div className="flex h-10 items-center justify-between gap-2 rounded-md border pr-1.5 pl-3 text-xs">
          <span className="truncate">{fileName}</span>
          <QmButton
            size="icon"
            variant="ghost"
            title={I18nKey.kit.removeImage}
            leftSection={<Trash2 size={16} />}
            onClick={() => onChange('')}
          />
        </div>
      ) : (
        <FormControl>
          <Input
            {...input}
            type="file"
            className={cn('h-8', props.className)}
            onChange={(event) => read(event.target.files?.[0])}
          />
        </FormControl>
      )}
    </Item>
  )
}

/**
 * The `Record` over `InputKind` makes the compiler demand a component for any kind added to that
 * type.
 */
export const INPUT_COMPONENTS: Record<InputKind, ComponentType<AutoFormFieldProps>> = {
  checkbox: AutoFormCheckbox,
  date: AutoFormDate,
  select: AutoFormEnum,
  radio: AutoFormRadioGroup,
  switch: AutoFormSwitch,
  textarea: AutoFormTextarea,
  number: AutoFormNumber,
  file: AutoFormFile,
  fallback: AutoFormInput,
}
