/*
 * Shows a picker with a search field: a trigger and a popover that holds a searchable list.
 * Combobox looks its value up in the options for the trigger's text and marks the same value in
 * the list. A pick runs from CommandItem to the pick function, which stores the value, closes the
 * popover and tells the owner. QmAutoComplete adds the frame, which supplies the options.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { Check } from 'lucide-react'
import { useState } from 'react'
import type { ControlAria } from '../frame/control-frame'
import { Popover, PopoverContent, PopoverTrigger } from '../overlay/popover'
import { useI18n } from '../text/use-i18n'
import { useFollowedState } from '../use-followed-state'
import { type ComboboxData, type ComboboxItem, findComboboxItemByValue, isGroupOption } from './combobox-data'
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from './command'
import { PickerFrame, type PickerProps, type PickerValueProps } from './picker-frame'
import { PICKER_TRIGGER, PickerCaret } from './select'

interface ComboboxProps extends PickerValueProps {
  options?: ComboboxData
  aria?: ControlAria
}

export function Combobox({ options = [], aria, ...props }: ComboboxProps) {
  const t = useI18n()
  const [isOpen, setIsOpen] = useState(false)
  // An empty string counts as no value, the same as leaving the property out.
  const [value, setValue] = useFollowedState(props.value || undefined, props.defaultValue)
  // A value missing from the options leaves this undefined, and the trigger shows the placeholder.
  // Nothing here resets the value, so its label appears once the options contain it.
  const selected = findComboboxItemByValue(options, value)
  const placeholder = t(I18nKey.options.form.pleaseSelectOption)

  // Picking the chosen option again does not clear it; it closes the popover and reports the same
  // value once more.
  function pick(picked: string) {
    setValue(picked)
    setIsOpen(false)
    props.onChange?.(picked)
  }

  // The label goes in as a keyword because the search otherwise sees the value alone: an option
  // with value a1 and label Blue is found by either.
  const row = (option: ComboboxItem) => (
    <CommandItem
      key={option.value}
      value={option.value}
      keywords={[option.label]}
      isChosen={option.value === value}
      disabled={option.disabled}
      className="text-xs"
      onSelect={pick}
    >
      <span className="min-w-0 flex-1 truncate">{option.label}</span>
      {option.value === value && <Check size={16} className="text-primary" />}
    </CommandItem>
  )

  // The trigger is named by aria-labelledby if there is one, then by an aria-label within aria,
  // which is spread later, and last by the placeholder.
  return (
    <Popover modal open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger
        role="combobox"
        aria-label={aria?.['aria-labelledby'] ? undefined : placeholder}
        {...aria}
        disabled={props.disabled}
        className={cn(PICKER_TRIGGER, 'h-8', props.buttonClassName)}
        onFocus={props.onFocus}
        onBlur={props.onBlur}
      >
        {props.leftSection}
        <span className={cn('truncate', !selected && 'text-muted-foreground')}>{selected?.label ?? placeholder}</span>
        <PickerCaret />
      </PopoverTrigger>
      <PopoverContent
        align="start"
        aria-label={placeholder}
        className="flex max-h-(--available-height) w-(--anchor-width) min-w-32 flex-col p-0"
      >
        <Command>
          <CommandInput className="h-8 text-xs" placeholder={t(I18nKey.options.form.searchOption)} />
          <CommandEmpty className="text-xs">{t(I18nKey.options.form.noOption)}</CommandEmpty>
          <CommandList aria-label={placeholder}>
            {options.map((entry) =>
              isGroupOption(entry) ? (
                <CommandGroup key={`group:${entry.group}`} heading={entry.group}>
                  {entry.items.map(row)}
                </CommandGroup>
              ) : (
                row(entry)
              ),
            )}
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  )
}

/**
 * The frame's options and aria come after the spread, so they win over properties of the same
 * name.
 */
export function QmAutoComplete(props: PickerProps) {
  return (
    <PickerFrame {...props}>{(options, aria) => <Combobox {...props} options={options} aria={aria} />}</PickerFrame>
  )
}
