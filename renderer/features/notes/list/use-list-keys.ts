import type { VirtualizedScrollAreaHandle } from '@renderer/components/scroll/virtualized-scroll-area'
import type { LightMedia } from '@shared/types/records'
import { type KeyboardEvent, type RefObject, useRef } from 'react'

/** A row that was far away is drawn within a few frames of the jump to it. */
const FRAMES_TO_WAIT = 30

/** The arrow keys, Home and End move among the rows, and Tab leaves them all at once: there may be thousands. */
export function useListKeys(rows: LightMedia[], list: RefObject<VirtualizedScrollAreaHandle<LightMedia> | null>) {
  const before = useRef<HTMLSpanElement>(null)
  const after = useRef<HTMLSpanElement>(null)

  function focusRow(within: HTMLElement, index: number, framesLeft = FRAMES_TO_WAIT) {
    const row = within.querySelector<HTMLElement>(`[data-note-id="${rows[index]?.id}"]`)
    if (row) {
      row.focus({ preventScroll: true })
      row.parentElement?.scrollIntoView({ block: 'nearest' })
    } else if (framesLeft > 0) {
      list.current?.getListHandle()?.scrollToIndex({ index, align: 'center' })
      requestAnimationFrame(() => focusRow(within, index, framesLeft - 1))
    }
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    // A row's menu and dialogs send their keys here too.
    const id = Number((event.target as HTMLElement).dataset.noteId)
    if (!id) return
    // The browser goes on from wherever the focus is once this handler returns.
    if (event.key === 'Tab') return (event.shiftKey ? before : after).current?.focus({ preventScroll: true })
    const at = rows.findIndex((row) => row.id === id)
    const index = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: rows.length - 1 }[event.key]
    if (index === undefined) return
    event.preventDefault()
    event.stopPropagation()
    if (rows[index]) focusRow(event.currentTarget, index)
  }

  return { onKeyDown, before, after }
}
