import {
  VirtualizedScrollArea,
  type VirtualizedScrollAreaHandle,
} from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { prefersReducedMotion } from '@renderer/styles/motion'
import { I18nKey } from '@shared/i18n/keys'
import type { Segment } from '@shared/types/segment'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { SCROLL_CONFIG, type VirtualizationConfig } from './list-config'
import type { ListProps } from './list-types'
import {
  findRow,
  indexOfRow,
  isRowInView,
  isScrolledToBottom,
  type RowScroll,
  rowKey,
  rowsInView,
  walkRows,
} from './row-elements'
import { useContainerWidth, useScrollCalculation, useSegmentHeightEstimates } from './row-heights'
import { getRememberedRow, rememberTranscriptionScrollTop, useScrollMemoryKey } from './scroll-memory'
import { useScrollOrigin } from './scroll-origin'
import { useAutoScroll } from './use-auto-scroll'

const READY_AFTER_MS = 100
const MOST_SKELETON_ROWS = 8
/** A list opens with this many rows above the current one. */
const ROWS_OF_CONTEXT = 5
/** Tab and the arrow keys need the next row to exist before it is in view. */
const BUILT_BEYOND_VIEW_PX = 200
/** A longer glide would build a whole view of new rows in each of its frames. */
const LONGEST_GLIDE_ROWS = 30
/** What is left to glide after the jump that takes a long glide's place. */
const APPROACH_ROWS = 3

type VirtualizedListProps = ListProps & { config: VirtualizationConfig }

const PARTS = {
  Header: () => <div className="h-1" />,
  // Keeps the last row's buttons clear of the floating one.
  Footer: () => <div className="h-8" />,
  ScrollSeekPlaceholder: ({ height }: { height: number }) => (
    <div className="px-4 py-1" style={{ height }}>
      <div className="size-full animate-pulse rounded-lg bg-secondary" />
    </div>
  ),
}

/** Builds only the rows near the view. */
export function VirtualizedList(props: VirtualizedListProps) {
  const { segments, highlightIndex, skeletonComponent: Skeleton, showSkeleton = true } = props
  const [isReady, setIsReady] = useState(false)
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const width = useContainerWidth(container)
  if (!isReady && (!showSkeleton || segments[highlightIndex])) setIsReady(true)
  useEffect(() => {
    if (isReady) return
    const timer = setTimeout(() => setIsReady(true), READY_AFTER_MS)
    return () => clearTimeout(timer)
  }, [isReady, segments, highlightIndex])

  if (!isReady && Skeleton) return <Skeleton itemCount={Math.min(MOST_SKELETON_ROWS, segments.length)} />
  return (
    <div ref={setContainer} data-content-menu className="size-full">
      {width > 0 && <MeasuredList {...props} width={width} />}
    </div>
  )
}

/** The first position and the height of unseen rows are taken once, so they wait for the list's width. */
function MeasuredList(props: VirtualizedListProps & { width: number }) {
  const { segments, highlightIndex, isInProgress, translationDisplay, translateSegments, mode, config, width } = props
  const { autoFollowEnabled, renderSegmentItem, onScroll, onHighlightVisibilityChange } = props
  const t = useI18n()
  const area = useRef<VirtualizedScrollAreaHandle<Segment>>(null)
  const viewport = useRef<HTMLElement>(null)
  const origin = useScrollOrigin()
  const memoryKey = useScrollMemoryKey(mode)
  const estimates = useSegmentHeightEstimates(segments, width, translationDisplay, translateSegments)
  const { calculateScrollTop } = useScrollCalculation(estimates.getCumulativeHeight)
  const followsEnd = isInProgress && autoFollowEnabled

  const [opening] = useState(() => {
    const nearCurrent = isInProgress ? undefined : Math.max(0, highlightIndex - ROWS_OF_CONTEXT)
    return {
      // Changing it later would make the list forget what it has measured.
      rowHeight: estimates.averageHeight,
      row: followsEnd
        ? { index: segments.length - 1, align: 'end' as const }
        : (getRememberedRow(memoryKey) ?? nearCurrent),
    }
  })

  const lastTopRow = useRef<number>(undefined)
  function scrollVirtualized(index: number, { behavior, align }: RowScroll) {
    const glides = behavior === 'smooth' && !prefersReducedMotion()
    const distance = index - (lastTopRow.current ?? index)
    if (glides && Math.abs(distance) > LONGEST_GLIDE_ROWS) {
      area.current?.scrollToIndex(index - Math.sign(distance) * APPROACH_ROWS, { align, behavior: 'auto' })
    }
    area.current?.scrollToIndex(index, { align, behavior: glides ? 'smooth' : 'auto' })
  }
  useAutoScroll(props, { origin, viewport, scrollVirtualized })

  const reportVisibility = () =>
    onHighlightVisibilityChange?.(isRowInView(viewport.current, findRow(viewport.current, highlightIndex)))
  useEffect(() => {
    if (rowsInView(viewport.current).length > 0) reportVisibility()
  })

  const lastKnownOffset = useRef(0)
  function report() {
    if (!viewport.current) return
    // While the list is flung there are only placeholders.
    const [topRow] = rowsInView(viewport.current).map(indexOfRow)
    if (topRow !== undefined) {
      lastTopRow.current = topRow
      lastKnownOffset.current = calculateScrollTop(topRow, translationDisplay, mode)
      rememberTranscriptionScrollTop(memoryKey, lastKnownOffset.current, topRow)
    }
    const isAtBottom = isScrolledToBottom(viewport.current)
    const { isUserInitiated, isProgrammatic } = origin.classify()
    // New rows are drawn before the list has caught up with them, which is no reason to let go of the end.
    const isOwn = isProgrammatic || (followsEnd && !isUserInitiated)
    onScroll({ scrollTop: lastKnownOffset.current, isAtBottom, isUserInitiated, isProgrammatic: isOwn })
    if (isAtBottom) origin.clearUserIntent()
    reportVisibility()
  }
  // The list tells of new rows before it has drawn them.
  const frame = useRef(0)
  function reportWhenDrawn() {
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(report)
  }
  useEffect(() => () => cancelAnimationFrame(frame.current), [])

  function handleScroll() {
    const { isUserInitiated, isProgrammatic } = origin.classify()
    // Now, or a busy page would scroll back before it has drawn where the user went.
    if (autoFollowEnabled && isUserInitiated && viewport.current) {
      const isAtBottom = isScrolledToBottom(viewport.current)
      onScroll({ scrollTop: lastKnownOffset.current, isAtBottom, isUserInitiated, isProgrammatic })
    }
    reportWhenDrawn()
  }

  const seeking = useMemo(() => {
    const { enter, exit } = SCROLL_CONFIG.seekVelocity
    return {
      // A jump to a row is fast too, but must land on real rows to find their middle.
      enter: (velocity: number) => Math.abs(velocity) > enter && origin.classify().isUserInitiated,
      exit: (velocity: number) => Math.abs(velocity) < exit,
    }
  }, [origin])
  const keyOfRow = useCallback((index: number) => rowKey(segments, index), [segments])
  const keepViewport = useCallback((element: HTMLElement | Window | null) => {
    viewport.current = element as HTMLElement | null
  }, [])

  return (
    <div className="size-full" {...origin.intentHandlers}>
      <VirtualizedScrollArea
        ref={area}
        scrollerRef={keepViewport}
        role="region"
        aria-label={t(I18nKey.transcription.list.rows)}
        data={segments}
        itemContent={renderSegmentItem}
        computeItemKey={keyOfRow}
        overscan={config.overscan}
        increaseViewportBy={BUILT_BEYOND_VIEW_PX}
        initialItemCount={config.initialItemCount}
        initialTopMostItemIndex={opening.row}
        defaultItemHeight={opening.rowHeight}
        components={PARTS}
        scrollSeekConfiguration={seeking}
        followOutput={followsEnd && 'auto'}
        onScroll={handleScroll}
        itemsRendered={reportWhenDrawn}
        isScrolling={reportWhenDrawn}
        onKeyDown={(event) => walkRows(event, viewport.current)}
      />
    </div>
  )
}
