/*
 * Provides a searchable list whose parts talk through a context. Command owns the search text and
 * the id of the highlighted item; CommandInput writes the text, each CommandItem decides for
 * itself whether it matches, and Command then reads the remaining options from the DOM to choose
 * the highlight. Enter clicks the highlighted element, so keyboard and pointer end in the same
 * onSelect. No list of items is kept in state: an item merely reports that it came or went, which
 * makes Command look again.
 */
import { cn } from '@renderer/utils/cn'
import { searchable } from '@shared/utils/searchable'
import { Search } from 'lucide-react'
import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type ReactNode,
  use,
  useCallback,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { QmButton } from '../button/qm-button'
import { Popover, PopoverContent, PopoverTrigger } from '../overlay/popover'
import { SURFACE_ROW, SURFACE_SEPARATOR } from '../overlay/surface'
import { useI18n } from '../text/use-i18n'

interface CommandState {
  listId: string
  search: string
  setSearch: (search: string) => void
  /** The item that Enter would pick; none when nothing is left to pick. */
  activeId?: string
  setActiveId: (id: string) => void
  noteItemsChanged: () => void
}

const CommandContext = createContext<CommandState | null>(null)

function useCommand(): CommandState {
  const command = use(CommandContext)
  if (!command) throw new Error('The parts of a searchable list belong inside <Command>')
  return command
}

/**
 * Document order is the order the arrow keys follow. Disabled items are left out, so neither the
 * arrows nor Enter reach them.
 */
const pickableItems = (root: Element | null) => [
  ...(root?.querySelectorAll<HTMLElement>('[role=option]:not([data-disabled])') ?? []),
]

/** A searchable list. The focus stays in the search field; the arrow keys move a highlight through the items. */
export function Command({ className, ...props }: ComponentProps<'div'>) {
  const listId = useId()
  const root = useRef<HTMLDivElement>(null)
  const [search, setSearch] = useState('')
  const [activeId, setActiveId] = useState<string>()
  const [itemsVersion, setItemsVersion] = useState(0)
  // Must stay the same function across renders: items run their effect again when it changes, and
  // each run raises the version, so a new function per render would never settle.
  const noteItemsChanged = useCallback(() => setItemsVersion((version) => version + 1), [])

  const highlight = useCallback((item?: HTMLElement) => {
    setActiveId(item?.id)
    item?.scrollIntoView({ block: 'nearest' })
  }, [])

  // The version stands for the items, which are read from the page.
  useLayoutEffect(() => {
    // A layout effect runs after the DOM has changed and before painting, so the filtered options
    // are already in place. Without a search the chosen item is highlighted, otherwise the first
    // one; an empty list clears the highlight.
    const items = pickableItems(root.current)
    highlight(items.find((item) => !search && item.ariaSelected === 'true') ?? items[0])
  }, [search, itemsVersion, highlight])

  function handleKey(event: KeyboardEvent) {
    // While an input method is composing text, Enter and the arrows belong to it and not to the
    // list.
    if (event.nativeEvent.isComposing) return
    const items = pickableItems(root.current)
    // Both ends wrap: of three items, ArrowDown at index 2 gives 3 % 3 = 0, and ArrowUp at index 0
    // gives at(-1), the last. Without items both look up undefined, which clears the highlight.
    const index = items.findIndex((item) => item.id === activeId)
    if (event.key === 'Enter') items[index]?.click()
    else if (event.key === 'ArrowDown') highlight(items[(index + 1) % items.length])
    else if (event.key === 'ArrowUp') highlight(items.at(index - 1))
    else return
    // Keeps the arrows from moving the text cursor and Enter from submitting a form around the
    // list.
    event.preventDefault()
  }

  return (
    <CommandContext value={{ listId, search, setSearch, activeId, setActiveId, noteItemsChanged }}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the search field inside */}
      <div ref={root} className={cn('flex min-h-0 flex-col', className)} onKeyDown={handleKey} {...props} />
    </CommandContext>
  )
}

export function CommandInput({ className, ...props }: ComponentProps<'input'>) {
  const { listId, search, setSearch, activeId } = useCommand()
  return (
    <div className="flex items-center gap-2 border-b px-3">
      <Search size={16} className="opacity-50" />
      <input
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-autocomplete="list"
        aria-activedescendant={activeId}
        aria-label={props.placeholder}
        autoComplete="off"
        spellCheck={false}
        className={cn('h-9 w-full min-w-0 text-sm outline-none placeholder:text-muted-foreground', className)}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
        {...props}
      />
    </div>
  )
}

export function CommandList({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      id={useCommand().listId}
      role="listbox"
      tabIndex={-1}
      className={cn(
        'max-h-72 scroll-py-1 overflow-y-auto p-1 outline-none not-has-[[role=option],[role=status]]:hidden',
        className,
      )}
      {...props}
    />
  )
}

export function CommandEmpty({ className, ...props }: ComponentProps<'div'>) {
  // No highlight means that nothing can be picked, so this also shows when the only matches are
  // disabled.
  if (useCommand().activeId) return null
  return (
    <div role="status" className={cn('px-2 py-5 text-center text-muted-foreground text-sm', className)} {...props} />
  )
}

/**
 * Items filter themselves, so the group cannot tell from its children whether any are left; CSS
 * hides it when it contains no option.
 */
export function CommandGroup({ heading, children }: { heading?: string; children?: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a group of options is no fieldset
    <div role="group" aria-label={heading} className="not-has-[[role=option]]:hidden">
      {heading && (
        <div aria-hidden className="px-2 py-1.5 font-medium text-muted-foreground text-xs">
          {heading}
        </div>
      )}
      {children}
    </div>
  )
}

export function CommandSeparator() {
  return useCommand().search ? null : <div className={SURFACE_SEPARATOR} />
}

interface CommandItemProps extends Omit<ComponentProps<'div'>, 'onSelect'> {
  /** The item stays while the search text is part of its value or of a keyword. */
  value: string
  keywords?: string[]
  isChosen?: boolean
  disabled?: boolean
  onSelect?: (value: string) => void
}

export function CommandItem({
  value,
  keywords = [],
  isChosen = false,
  disabled,
  onSelect,
  className,
  ...props
}: CommandItemProps) {
  const { search, activeId, setActiveId, noteItemsChanged } = useCommand()
  const id = useId()
  // Reports mounting and unmounting. Being hidden by the search needs no report, since Command's
  // effect depends on the search text itself.
  useLayoutEffect(() => {
    noteItemsChanged()
    return noteItemsChanged
  }, [noteItemsChanged])
  // Stands after the hooks, which must run on every render; an item that does not match stays
  // mounted and can come back.
  if (![value, ...keywords].some((text) => searchable(text).includes(searchable(search)))) return null
  // The data attributes need undefined instead of false: React would write out the text "false",
  // and the selectors test for mere presence. The pointer sets the highlight without scrolling, so
  // the list does not move under it.
  return (
    // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the search field has the focus and the keys
    <div
      id={id}
      role="option"
      aria-selected={isChosen}
      aria-disabled={disabled}
      data-disabled={disabled || undefined}
      data-highlighted={id === activeId || undefined}
      className={cn(SURFACE_ROW, 'data-disabled:opacity-50', className)}
      onPointerMove={() => setActiveId(id)}
      onClick={() => !disabled && onSelect?.(value)}
      {...props}
    />
  )
}

interface CommandPopoverProps {
  label: string
  className?: string
  open?: boolean
  onOpenChange?: (open: boolean) => void
  children?: ReactNode
}

/**
 * Without open, the popover keeps its own open state.
 */
export function CommandPopover({ label, className, children, ...popover }: CommandPopoverProps) {
  const t = useI18n()
  return (
    <Popover {...popover}>
      <PopoverTrigger render={<QmButton size="xs" variant="secondary" label={label} className={className} />} />
      <PopoverContent aria-label={t(label)} className="p-0">
        <Command>{children}</Command>
      </PopoverContent>
    </Popover>
  )
}
