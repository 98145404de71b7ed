/*
 * Shows a picker as a plain select, with icons, descriptions, groups and trailing content for its
 * options. QmSelect takes the options from PickerFrame and hands them to OptionSelect, which
 * settles the current value, draws the trigger and passes its properties on to OptionList for the
 * rows. The owner's value comes first, but a pick is stored too, so the select also works without
 * an owner.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { type ReactNode, useState } from 'react'
import { TrailingBox } from '../choice/switch'
import { TruncatedTooltipText } from '../display/truncated-tooltip-text'
import type { ControlAria } from '../frame/control-frame'
import { useI18n } from '../text/use-i18n'
import {
  type ComboboxData,
  type ComboboxItem,
  findComboboxItemByValue,
  isGroupOption,
  type OptionTrailing,
} from './combobox-data'
import { PickerFrame, type PickerProps } from './picker-frame'
import { Select, SelectContent, SelectGroup, SelectItem, SelectLabel, SelectTrigger } from './select'

/**
 * An option's own trailing wins over trailingIcon. One made from the icon sets neither show flag,
 * so it appears in the item and in the trigger.
 */
export function resolveOptionTrailing({
  trailing,
  trailingIcon: Icon,
  trailingTooltip,
}: ComboboxItem): OptionTrailing | undefined {
  return (
    trailing ?? (Icon && { content: <Icon size={14} />, tooltip: trailingTooltip, className: 'text-muted-foreground' })
  )
}

export function renderTrailing(option: ComboboxItem, surface: 'item' | 'trigger'): ReactNode {
  const trailing = resolveOptionTrailing(option)
  // Only an explicit false hides it: with showInTrigger false and showInItem unset, the item shows
  // it and the trigger gets null.
  if (!trailing || (surface === 'item' ? trailing.showInItem : trailing.showInTrigger) === false) return null
  return <TrailingBox {...trailing} />
}

export interface QmSelectProps extends PickerProps {
  open?: boolean
  onOpenChange?: (open: boolean) => void
  dropdownAlign?: 'start' | 'center' | 'end'
  /** Replaces the list's width rule. */
  contentClassName?: string
  /**
   * What it returns for a group without items stands in for the text that there are no options.
   */
  renderGroupHint?: (group: string) => ReactNode
  optionTitleWrap?: boolean
  triggerTestId?: string
  /**
   * Joined to the value with a hyphen: prefix model and value a give model-a.
   */
  optionTestIdPrefix?: string
}

function OptionList({
  options = [],
  renderGroupHint,
  optionTitleWrap,
  optionTestIdPrefix,
}: QmSelectProps & { options?: ComboboxData }) {
  const t = useI18n()
  const nothing = <div className="px-2 py-1.5 text-muted-foreground text-xs">{t(I18nKey.options.form.noOption)}</div>
  const row = (option: ComboboxItem) => (
    <SelectItem
      key={option.value}
      value={option.value}
      label={option.label}
      disabled={option.disabled}
      data-testid={optionTestIdPrefix && `${optionTestIdPrefix}-${option.value}`}
      className={cn('text-xs', option.description && 'py-2')}
    >
      <div className="flex items-center gap-2">
        {option.icon && <option.icon size={14} />}
        <div className="min-w-0 flex-1">
          <div className={optionTitleWrap ? 'wrap-anywhere' : 'truncate'}>{option.label}</div>
          {option.description && (
            <div className="mt-0.5 line-clamp-2 text-[11px] text-muted-foreground leading-snug">
              {t(option.description)}
            </div>
          )}
        </div>
        {renderTrailing(option, 'item')}
      </div>
    </SelectItem>
  )
  // Covers a list without entries; a group without items is handled inside the group, where its
  // heading stays visible.
  if (options.length === 0) return nothing
  return options.map((entry, index) =>
    isGroupOption(entry) ? (
      <SelectGroup key={`group:${entry.group}`} className={cn(index > 0 && '-mx-1 mt-1 border-t px-1 pt-1')}>
        <SelectLabel className="text-muted-foreground text-xs">{entry.group}</SelectLabel>
        {renderGroupHint?.(entry.group)}
        <div className="pl-2">
          {entry.items.length > 0 ? entry.items.map(row) : !renderGroupHint?.(entry.group) && nothing}
        </div>
      </SelectGroup>
    ) : (
      row(entry)
    ),
  )
}

function OptionSelect(props: QmSelectProps & { options?: ComboboxData; aria: ControlAria }) {
  const { options, aria, value, contentClassName = 'w-(--anchor-width) min-w-32 max-w-[min(20rem,100vw-3rem)]' } = props
  const t = useI18n()
  const [own, setOwn] = useState(value)
  // Setting state during rendering makes React render again at once, before the children, and the
  // comparison ends this after one round. If the owner passes a and the user picks b, own becomes
  // b and then a again, until the owner passes b.
  if (value !== undefined && value !== own) setOwn(value)
  // An empty value from the owner still counts and finds nothing, whereas an empty own falls
  // through to defaultValue. Without an owner's value, default a is shown until a pick of b sets
  // own to b.
  const selected = findComboboxItemByValue(options, value ?? (own || props.defaultValue))
  // A list that is empty or undefined says that there are no options instead of asking for a pick.
  const placeholder = t(options?.length ? I18nKey.options.form.pleaseSelectOption : I18nKey.options.form.noOption)
  const name = aria['aria-labelledby'] ? undefined : (aria['aria-label'] ?? placeholder)
  // Unlike undefined, null keeps the widget controlled with nothing selected, which is what a
  // value that has left the list comes to.
  return (
    <Select
      value={selected?.value ?? null}
      disabled={props.disabled}
      open={props.open}
      onOpenChange={(open) => props.onOpenChange?.(open)}
      onValueChange={(picked: string) => {
        setOwn(picked)
        props.onChange?.(picked)
      }}
    >
      <SelectTrigger
        {...aria}
        aria-label={name}
        data-testid={props.triggerTestId}
        className={cn('h-8', (!selected || selected.disabled) && 'text-muted-foreground', props.buttonClassName)}
        onFocus={props.onFocus}
        onBlur={props.onBlur}
      >
        {selected?.icon ? <selected.icon size={14} /> : props.leftSection}
        <span className="flex min-w-0 flex-1">
          <TruncatedTooltipText text={selected?.label ?? placeholder} tooltip={selected && <p>{selected.label}</p>} />
        </span>
        {selected && renderTrailing(selected, 'trigger')}
        {selected?.disabled && (
          <span className="rounded-sm bg-warning/10 px-1.5 text-[11px] text-warning">
            {t(I18nKey.options.form.disabledTag)}
          </span>
        )}
      </SelectTrigger>
      <SelectContent
        align={props.dropdownAlign ?? 'start'}
        aria-label={name}
        aria-labelledby={aria['aria-labelledby']}
        className={contentClassName}
      >
        <OptionList {...props} />
      </SelectContent>
    </Select>
  )
}

/**
 * OptionSelect gets the frame's properties as well and reads by name those it needs.
 */
export function QmSelect(props: QmSelectProps) {
  return (
    <PickerFrame {...props}>{(options, aria) => <OptionSelect {...props} options={options} aria={aria} />}</PickerFrame>
  )
}
