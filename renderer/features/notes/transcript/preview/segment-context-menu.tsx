/*
 * Wraps the transcript list in a single context menu and works out from the opening event which
 * row it belongs to. That row's segment and index are kept in state, and the menu items act on
 * this copy, not on whatever the list shows later. Removal goes through the row commands, after
 * which focus is put back into the list.
 */
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from '@renderer/components/overlay/context-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { copyText } from '@renderer/features/notes/clipboard'
import { formatSegmentSecond } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { Segment } from '@shared/types/segment'
import { Copy, Trash2 } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { findRow, indexOfRow, ROW_SELECTOR } from '../list/row-elements'
import { confirmAndRemoveRow } from '../rows/row-commands'
import { readShownSegments } from '../use-transcription'

/** One menu for the whole list, which a running transcript fills with thousands of rows. */
export function SegmentContextMenu({ children }: { children: ReactNode }) {
  const t = useI18n()
  const list = useRef<HTMLDivElement>(null)
  const [isOpen, setIsOpen] = useState(false)
  // Closing the menu does not clear this, so the content stays rendered with the last row's data.
  // It is undefined only until a row is first opened.
  const [row, setRow] = useState<{ segment: Segment; index: number }>()

  function handleOpenChange(opens: boolean, { event: { target } }: { event: Event }) {
    // A press between rows, or on a target that is no Element, gives index -1. Reading the shown
    // segments at -1 yields undefined, so the menu stays closed there.
    const element = target instanceof Element ? target.closest(ROW_SELECTOR) : null
    const index = element ? indexOfRow(element) : -1
    const segment = opens ? readShownSegments()[index] : undefined
    if (segment) setRow({ segment, index })
    setIsOpen(Boolean(segment))
  }

  async function remove(index: number) {
    // The command resolves after a declined question too, and the row at this index is then simply
    // focused again. Waiting for a frame gives the list time to render without the removed row. If
    // the last row, say 4, is gone, nothing is found at 4 and row 3 takes the focus.
    await confirmAndRemoveRow(index)
    // The keyboard stays where it was, on the row that moved up.
    requestAnimationFrame(() =>
      (findRow(list.current, index) ?? findRow(list.current, index - 1))?.focus({ preventScroll: true }),
    )
  }

  return (
    <ContextMenu open={isOpen} onOpenChange={handleOpenChange}>
      <ContextMenuTrigger ref={list} className="min-h-0 flex-1">
        {children}
      </ContextMenuTrigger>
      {row && (
        <ContextMenuContent className="w-48 *:text-xs">
          <ContextMenuItem onClick={() => copyText(row.segment.text)}>
            <Copy size={14} />
            {t(I18nKey.common.copy)}
          </ContextMenuItem>
          <ContextMenuItem onClick={() => copyText(`[${formatSegmentSecond(row.segment.start)}] ${row.segment.text}`)}>
            <Copy size={14} />
            {t(I18nKey.transcription.copyWithTimestamp)}
          </ContextMenuItem>
          <ContextMenuSeparator />
          <ContextMenuItem
            className="text-destructive data-highlighted:text-destructive"
            onClick={() => remove(row.index)}
          >
            <Trash2 size={14} />
            {t(I18nKey.transcription.removeSegment)}
          </ContextMenuItem>
        </ContextMenuContent>
      )}
    </ContextMenu>
  )
}
