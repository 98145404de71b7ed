/*
 * Wraps the Base UI select in the kit's styling and works out the labels for its values. `Select`
 * scans its children for `SelectItem` elements and hands the root a list of value and label pairs,
 * which `SelectValue` can draw on while the popup is closed. A pick travels back through the
 * root's change handler, which drops resets before the owner hears of them. `SelectContent` builds
 * the popup: placement goes to the positioner, and the items sit in a list between two scroll
 * arrows.
 */
import { Select as Primitive } from '@base-ui/react/select'
import { cn } from '@renderer/utils/cn'
import { Check, ChevronDown, ChevronsUpDown, ChevronUp } from 'lucide-react'
import { Children, isValidElement, type ReactNode } from 'react'
import { type PlacementProps, splitPlacement } from '../overlay/popover'
import { SURFACE, SURFACE_ROW } from '../overlay/surface'
import type { Styled } from '../styled'

/** The closed list is not drawn, so what the trigger shows is read from the items as they are written. */
function collectItems(children: ReactNode): { value: unknown; label: ReactNode }[] {
  // Whatever isn't an element, such as text or null, is dropped, and any other element is searched
  // through its own children. A group holding a label and two items gives two entries: the label
  // has only text inside, so it adds none. The search reads elements as written and doesn't render
  // them, so a component that returns a `SelectItem` from its own body adds no entry.
  return Children.toArray(children)
    .filter(isValidElement<{ value?: unknown; children?: ReactNode }>)
    .flatMap(({ type, props }) =>
      type === SelectItem ? [{ value: props.value, label: props.children }] : collectItems(props.children),
    )
}

/**
 * The handler takes a plain `Value`, without null, because `Select` cancels a change to null
 * before it would reach the owner.
 */
interface SelectProps<Value> extends Omit<Primitive.Root.Props<Value>, 'onValueChange'> {
  onValueChange?: (value: Value) => void
}

/**
 * `items` stands before the spread, so a list given by the caller replaces the collected one.
 * `onValueChange` is taken out of the props first, so the filtering handler below can't be
 * overridden by the spread.
 */
export function Select<Value = string>({ onValueChange, ...props }: SelectProps<Value>) {
  return (
    <Primitive.Root<Value>
      items={collectItems(props.children)}
      {...props}
      onValueChange={(value, details) => {
        // The widget also resets itself when its options change; only a pick may change the owner's value.
        if (value === null || details.reason === 'none') details.cancel()
        else onValueChange?.(value as Value)
      }}
    />
  )
}

export const SelectGroup = Primitive.Group

export function SelectValue({ className, ...props }: Styled<Primitive.Value.Props>) {
  return (
    <Primitive.Value
      className={cn('min-w-0 flex-1 truncate data-placeholder:text-muted-foreground', className)}
      {...props}
    />
  )
}

export const PICKER_TRIGGER =
  'qm-field qm-control-disabled qm-motion-highlight flex h-7 w-full min-w-0 select-none items-center gap-1.5 whitespace-nowrap pr-2 pl-2.5 text-left text-xs'

export function PickerCaret() {
  return <ChevronsUpDown size={16} className="ml-auto p-px opacity-50" />
}

export function SelectTrigger({ className, children, ...props }: Styled<Primitive.Trigger.Props>) {
  return (
    <Primitive.Trigger className={cn(PICKER_TRIGGER, className)} {...props}>
      {children}
      <PickerCaret />
    </Primitive.Trigger>
  )
}

const SCROLL_BUTTON = 'z-1 flex w-full justify-center bg-popover py-1 text-muted-foreground'

export function SelectScrollUpButton() {
  return (
    <Primitive.ScrollUpArrow className={cn(SCROLL_BUTTON, 'top-0')}>
      <ChevronUp size={14} />
    </Primitive.ScrollUpArrow>
  )
}

export function SelectScrollDownButton() {
  return (
    <Primitive.ScrollDownArrow className={cn(SCROLL_BUTTON, 'bottom-0')}>
      <ChevronDown size={14} />
    </Primitive.ScrollDownArrow>
  )
}

interface SelectContentProps extends Styled<Primitive.Popup.Props>, PlacementProps {
  /** "item-aligned" lays the chosen item over the trigger. */
  position?: 'popper' | 'item-aligned'
}

export function SelectContent(props: SelectContentProps) {
  const [placement, { position = 'popper', className, children, ...others }] = splitPlacement(props)
  // The accessible name is taken off the popup's props and put on the list, the element that
  // directly holds the options; the popup also contains the scroll arrows.
  const { 'aria-label': name, 'aria-labelledby': namedBy, ...popup } = others
  return (
    <Primitive.Portal>
      <Primitive.Positioner {...placement} alignItemWithTrigger={position === 'item-aligned'}>
        <Primitive.Popup
          className={cn(SURFACE, 'relative min-w-[max(8rem,var(--anchor-width))] overflow-hidden', className)}
          {...popup}
        >
          <SelectScrollUpButton />
          <Primitive.List
            aria-label={name}
            aria-labelledby={namedBy}
            className="max-h-[min(18rem,var(--available-height))] scroll-py-6 overflow-y-auto p-1 outline-none"
          >
            {children}
          </Primitive.List>
          <SelectScrollDownButton />
        </Primitive.Popup>
      </Primitive.Positioner>
    </Primitive.Portal>
  )
}

export function SelectItem({ className, children, ...props }: Styled<Primitive.Item.Props>) {
  // The right padding keeps a long label clear of the check mark, which is positioned absolutely
  // and so takes up no room in the row.
  return (
    <Primitive.Item
      className={cn(SURFACE_ROW, 'pr-8 data-disabled:bg-muted/40 data-disabled:text-muted-foreground', className)}
      {...props}
    >
      <Primitive.ItemText className="min-w-0 flex-1">{children}</Primitive.ItemText>
      <Primitive.ItemIndicator className="absolute right-2 text-primary">
        <Check size={16} />
      </Primitive.ItemIndicator>
    </Primitive.Item>
  )
}

/** Stands inside a `SelectGroup`. */
export function SelectLabel({ className, ...props }: Styled<Primitive.GroupLabel.Props>) {
  return <Primitive.GroupLabel className={cn('px-2 py-1.5 font-semibold text-sm', className)} {...props} />
}
