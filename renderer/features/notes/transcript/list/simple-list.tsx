/*
 * Draws a transcript with every row in the page and keeps its place between openings. On mount the
 * remembered offset is restored; after that each scroll is remembered, classified by `origin` and
 * reported to the owner of the follow state. `useAutoScroll` moves the same viewport and shares
 * that `origin`, so its scrolls can be told from the user's.
 */
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { type UIEvent, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { ListProps } from './list-types'
import { findRow, indexOfRow, isRowInView, isScrolledToBottom, rowKey, rowsInView, walkRows } from './row-elements'
import {
  getRememberedTranscriptionScrollTop,
  rememberTranscriptionScrollTop,
  useScrollMemoryKey,
} from './scroll-memory'
import { useScrollOrigin } from './scroll-origin'
import { useAutoScroll } from './use-auto-scroll'

/** Builds every row. */
export function SimpleList(props: ListProps) {
  const { segments, highlightIndex, mode, renderSegmentItem, onScroll, onHighlightVisibilityChange } = props
  const t = useI18n()
  const viewport = useRef<HTMLDivElement>(null)
  const origin = useScrollOrigin()
  const memoryKey = useScrollMemoryKey(mode)
  useAutoScroll(props, { origin, viewport })

  const reportVisibility = () =>
    onHighlightVisibilityChange?.(isRowInView(viewport.current, findRow(viewport.current, highlightIndex)))
  // After every drawing: another current row, or fewer rows, change the answer without a scroll.
  useEffect(reportVisibility)
  // A list that was drawn on a hidden page gets its size only when the page shows.
  const onResize = useEffectEvent(reportVisibility)
  // The observer is set up once, yet `onResize` reads the latest `highlightIndex`, being an effect
  // event.
  useEffect(() => {
    if (!viewport.current) return
    const observer = new ResizeObserver(() => onResize())
    observer.observe(viewport.current)
    return () => observer.disconnect()
  }, [])

  const restorePosition = useEffectEvent(() => {
    const scrollTop = getRememberedTranscriptionScrollTop(memoryKey)
    if (scrollTop === undefined || !viewport.current) return
    // Must precede the assignment: the scroll event comes later, and unmarked it could switch
    // following off.
    origin.markOwnScroll()
    viewport.current.scrollTop = scrollTop
    // Reported here as well, because an offset that does not change fires no scroll event.
    onScroll({ scrollTop, isAtBottom: isScrolledToBottom(viewport.current), isProgrammatic: true })
  })
  // Layout effects run before the effects of `useAutoScroll`, so following the end still wins over
  // the restored offset.
  useLayoutEffect(() => restorePosition(), [])

  function handleScroll({ currentTarget }: UIEvent) {
    const isAtBottom = isScrolledToBottom(currentTarget)
    // The virtualised list shares this key and opens at the row, should the transcript outgrow
    // this list.
    rememberTranscriptionScrollTop(memoryKey, currentTarget.scrollTop, rowsInView(currentTarget).map(indexOfRow)[0])
    onScroll({ scrollTop: currentTarget.scrollTop, isAtBottom, ...origin.classify() })
    // Cleared only after `classify`, or the scroll that reached the end would lose its user
    // origin.
    if (isAtBottom) origin.clearUserIntent()
    reportVisibility()
  }

  return (
    <ScrollArea
      hoverBarBig
      className="size-full"
      viewportRef={viewport}
      viewportProps={{ role: 'region', 'aria-label': t(I18nKey.transcription.list.rows), tabIndex: 0 }}
      onScroll={handleScroll}
      onKeyDown={(event) => walkRows(event, viewport.current)}
      {...origin.intentHandlers}
    >
      <div data-content-menu className="pt-1 pb-8">
        {segments.map((_, index) => (
          <div key={rowKey(segments, index)}>{renderSegmentItem(index)}</div>
        ))}
      </div>
    </ScrollArea>
  )
}
