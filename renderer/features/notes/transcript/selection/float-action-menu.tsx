import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { motionPreset } from '@renderer/styles/motion'
import { I18nKey } from '@shared/i18n/keys'
import { Copy, ListChecks, Sparkles } from 'lucide-react'
import { AnimatePresence, m } from 'motion/react'
import {
  type KeyboardEvent,
  type ReactNode,
  type SyntheticEvent,
  useCallback,
  useEffect,
  useRef,
  useState,
} from 'react'
import { analyzeSelection, elementOf, type SelectionAnalysis } from './analyze-selection'
import { addSelectionToPrompt, copySelectedRows, copySelection, type SelectionCommand } from './selection-commands'
import { currentEnds, isOnScreen, type SelectionEnds, selectBetween, wholeTranscript } from './text-point'

const ABOVE_TEXT_PX = 35

const BUTTONS = [
  { tooltip: I18nKey.common.copy, Icon: Copy, command: copySelection },
  { tooltip: I18nKey.transcription.copySelectedRows, Icon: ListChecks, command: copySelectedRows },
  { tooltip: I18nKey.transcription.addToPrompt, Icon: Sparkles, command: addSelectionToPrompt, needsOneKind: true },
]

interface OpenMenu {
  analysis: SelectionAnalysis
  /** Of the menu's top edge and middle, in the window. */
  place: { top: number; left: number }
  /** Gets the focus back from the menu. */
  opener: Element | null
}

/** Once a long list has taken down a row where the selection ends, the browser drops all up to the next one that is left. */
const readBeyondScreen = ({ start, end }: SelectionEnds) =>
  start && end && !(isOnScreen(start) && isOnScreen(end)) ? selectBetween(start, end) : undefined

const readSelection = (ends: SelectionEnds) => readBeyondScreen(ends) ?? analyzeSelection(getSelection())

function menuForSelection(list: Element, ends: SelectionEnds): OpenMenu | undefined {
  const selection = getSelection()
  const analysis = readSelection(ends)
  if (!selection || !analysis?.text || analysis.primaryIndex === undefined) return undefined
  const range = selection.getRangeAt(0)
  const block = elementOf(range.startContainer)?.getBoundingClientRect()
  if (!block) return undefined
  const selected = range.getBoundingClientRect()
  const { left, width } = selected.width < block.width ? selected : block
  // The selection may begin in a row that has been scrolled out of sight.
  const top = Math.max(block.top, list.getBoundingClientRect().top) - ABOVE_TEXT_PX
  return { analysis, place: { top, left: left + width / 2 }, opener: document.activeElement }
}

/** Offers actions on the text selected in its children. From the keyboard, Tab leads from a selection into the menu. */
export function FloatActionMenu({ children }: { children: ReactNode }) {
  const t = useI18n()
  const toolbar = useRef<HTMLDivElement>(null)
  const [menu, setMenu] = useState<OpenMenu>()
  const list = useRef<HTMLDivElement>(null)
  const ends = useRef<SelectionEnds>({})
  const isPressed = useRef(false)
  const follow = useCallback(() => {
    if (list.current) ends.current = currentEnds(list.current, ends.current, isPressed.current)
  }, [])
  const holds = (node: EventTarget | null) => node instanceof Node && Boolean(toolbar.current?.contains(node))

  function open({ target, currentTarget }: SyntheticEvent) {
    const next = holds(target) ? undefined : menuForSelection(currentTarget, ends.current)
    if (next) setMenu(next)
  }

  function close() {
    if (holds(document.activeElement) && menu?.opener instanceof HTMLElement) menu.opener.focus()
    setMenu(undefined)
  }

  function hide() {
    close()
    // A field without any selection would drop the next keys.
    if (menu?.opener?.hasAttribute('data-edit-index') && getSelection()?.rangeCount) getSelection()?.collapseToEnd()
    else getSelection()?.removeAllRanges()
  }

  useEffect(() => {
    const copy = (event: ClipboardEvent) => {
      const text = readBeyondScreen(ends.current)?.text
      if (!text) return
      event.clipboardData?.setData('text/plain', text)
      event.preventDefault()
    }
    // The selection may end outside the list, and is copied there.
    document.addEventListener('copy', copy)
    document.addEventListener('selectionchange', follow)
    return () => {
      document.removeEventListener('copy', copy)
      document.removeEventListener('selectionchange', follow)
    }
  }, [follow])

  useEffect(() => {
    if (!menu) return
    const listening = new AbortController()
    const options = { signal: listening.signal, capture: true }
    // A click with Shift extends the selection.
    document.addEventListener('pointerdown', ({ target, shiftKey }) => holds(target) || shiftKey || hide(), options)
    // Typing over the selection, or moving the caret, leaves nothing to act on.
    const isCollapsed = () => getSelection()?.isCollapsed && !holds(document.activeElement)
    document.addEventListener('selectionchange', () => isCollapsed() && close(), options)
    return () => listening.abort()
  })

  /** The browser would take the whole page, but of a long list only the rows in view. */
  function selectAll(event: KeyboardEvent) {
    event.preventDefault()
    ends.current = wholeTranscript()
    getSelection()?.selectAllChildren(event.currentTarget)
  }

  function handleKey(event: KeyboardEvent) {
    const isInField = elementOf(event.target as Node)?.closest('[data-edit-index]')
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'a' && !isInField) selectAll(event)
    if (!menu) return
    if (event.key === 'Escape') close()
    if (event.key !== 'Tab' || event.shiftKey || holds(event.target)) return
    event.preventDefault()
    toolbar.current?.querySelector('button')?.focus()
  }

  async function run(command: SelectionCommand, analysis: SelectionAnalysis) {
    if (await command(analysis)) hide()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches what happens in the list
    <div
      ref={list}
      className="size-full min-h-0"
      onPointerDownCapture={({ shiftKey }) => {
        if (!shiftKey) ends.current = {}
        isPressed.current = true
        const release = () => {
          // The list scrolls while the pointer waits below it, of which the selection tells nothing.
          follow()
          isPressed.current = false
        }
        document.addEventListener('pointerup', release, { capture: true, once: true })
      }}
      // A finger that scrolls, or a selection that is dragged away, is never released.
      onPointerCancel={() => {
        isPressed.current = false
      }}
      onPointerUp={open}
      onKeyDown={handleKey}
      onKeyUp={(event) => ['Shift', 'Control', 'Meta'].includes(event.key) && open(event)}
      onWheel={() => menu && close()}
    >
      {children}
      <AnimatePresence>
        {menu && (
          <m.div
            {...motionPreset.fadeUp}
            key="menu"
            ref={toolbar}
            role="toolbar"
            aria-label={t(I18nKey.transcription.selectionActions)}
            className="-translate-x-1/2 fixed z-30 flex select-none rounded-lg bg-foreground p-0.5 shadow-md"
            style={menu.place}
            // Keeps the selection, and the focus of a field.
            onMouseDown={(event) => event.preventDefault()}
          >
            {BUTTONS.filter(({ needsOneKind }) => !needsOneKind || menu.analysis.isSingleType).map(
              ({ tooltip, Icon, command }) => (
                <QmTooltipButton
                  key={tooltip}
                  size="icon"
                  variant="transparent"
                  className="hover:bg-background/20"
                  tooltip={tooltip}
                  leftSection={<Icon size={16} />}
                  onClick={() => run(command, menu.analysis)}
                />
              ),
            )}
          </m.div>
        )}
      </AnimatePresence>
    </div>
  )
}
