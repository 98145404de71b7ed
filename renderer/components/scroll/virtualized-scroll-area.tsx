/*
 * Draws a long list through Virtuoso, with skeleton rows while an empty list loads and an optional
 * empty state when it stays empty. The props are split: the opening position is worked out here,
 * the scroll callbacks go through useSteadyFollowing, and the rest reaches Virtuoso. The ref
 * handle scrolls by index or by item after a short delay. Virtuoso is mounted only while there are
 * rows, so emptying the data unmounts it.
 */
import { cn } from '@renderer/utils/cn'
import {
  Fragment,
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
} from 'react'
import { Virtuoso, type VirtuosoHandle, type VirtuosoProps } from 'react-virtuoso'
import { Skeleton } from '../display/skeleton'
import {
  type InitialPositionProps,
  isScrollableIndex,
  positionOfItem,
  resolveInitialPosition,
  type ScrollOptions,
  type ScrollToItemRequest,
} from './list-position'
import { CustomScroller } from './scroll-area'
import { useSteadyFollowing } from './use-steady-following'

/**
 * In pixels. Serves the default skeletons, rows without content and the list's own first estimate.
 */
export const DEFAULT_ITEM_HEIGHT = 72
/**
 * Both the number of skeletons and the most rows drawn before anything is measured.
 */
export const DEFAULT_INITIAL_ITEM_COUNT = 10

/** Lets the list take in rows that arrived together with the wish to scroll to them. */
const SCROLL_DELAY_MS = 50

export interface VirtualizedScrollAreaHandle<Item = unknown> {
  scrollToIndex(index: number, options?: ScrollOptions): void
  scrollToItem(request: ScrollToItemRequest<Item>): void
  getListHandle(): VirtuosoHandle | null
}

/**
 * Virtuoso's own initialTopMostItemIndex is left out because InitialPositionProps brings its own
 * form of it.
 */
export interface VirtualizedScrollAreaProps<Item, Context = unknown>
  extends Omit<VirtuosoProps<Item, Context>, 'initialTopMostItemIndex'>,
    InitialPositionProps<Item> {
  /**
   * Brings up skeletons only while there are no rows. With rows present it just marks the area as
   * busy.
   */
  isLoading?: boolean
  /** In milliseconds. */
  loadingTransitionDuration?: number
  renderSkeleton?: (index: number) => ReactNode
  renderEmpty?: () => ReactNode
  ref?: Ref<VirtualizedScrollAreaHandle<Item>>
}

function DefaultSkeletonItem({ height }: { height: number }) {
  return (
    <div className="flex w-full items-center gap-3 px-3" style={{ height }}>
      <Skeleton className="size-10 bg-secondary" />
      <div className="flex-1 space-y-2">
        <Skeleton className="h-4 w-3/4 bg-secondary" />
        <Skeleton className="h-3 w-1/2 bg-secondary" />
      </div>
    </div>
  )
}

/** Fills its parent, which must have a height. */
export function VirtualizedScrollArea<Item, Context = unknown>(props: VirtualizedScrollAreaProps<Item, Context>) {
  const {
    data,
    isLoading,
    loadingTransitionDuration = 200,
    renderSkeleton,
    renderEmpty,
    className,
    ref,
    ...others
  } = props
  const { defaultItemHeight = DEFAULT_ITEM_HEIGHT, initialItemCount = DEFAULT_INITIAL_ITEM_COUNT, ...options } = others
  // These four must not reach the list as they are: the position is passed on only until it has
  // been used, and the row content and components are wrapped below.
  const { initialTopMostItemIndex, initialScrollToItem, itemContent, components, ...listOptions } = options
  const count = data?.length ?? 0
  const list = useRef<VirtuosoHandle>(null)
  // The returned options are spread after the caller's and call the caller's callbacks themselves,
  // so swapping the two spreads would switch the following off.
  const { listOptions: following, inputHandlers, expectMove } = useSteadyFollowing(listOptions)
  // The handle outlives many renders and reads the count from here, as a captured one would go
  // stale.
  const latestCount = useRef(count)
  useLayoutEffect(() => {
    latestCount.current = count
  })

  useImperativeHandle(ref, () => {
    function scrollTo(index: number | undefined, { behavior = 'auto', align = 'center' }: ScrollOptions = {}) {
      if (index === undefined) return
      setTimeout(() => {
        // Must come before the scroll. Otherwise a move up by 300 in a box 600 high passes for the
        // list's own correction, and a followed list is taken back to its end.
        expectMove()
        list.current?.scrollToIndex({ index, behavior, align })
      }, SCROLL_DELAY_MS)
    }
    return {
      // The range is checked at the call, not after the delay, against the last committed count.
      // An index outside it does nothing.
      scrollToIndex: (index, how) => scrollTo(isScrollableIndex(index, latestCount.current) ? index : undefined, how),
      scrollToItem: (request) => scrollTo(positionOfItem(request), request.options),
      getListHandle: () => list.current,
    }
  }, [expectMove])

  // Handed over once: a list that is emptied and filled again starts at its top.
  const isPositioned = useRef(false)
  // Worked out from the first data that has rows. The effect below then sets the flag, which is
  // not reset, so later renders get undefined.
  const position = data?.length && !isPositioned.current ? resolveInitialPosition(data, props) : undefined
  useEffect(() => {
    if (position !== undefined) isPositioned.current = true
  })

  // The list cannot measure a row without height.
  const renderRow = useCallback(
    (index: number, item: Item, context: Context) =>
      itemContent?.(index, item, context) || <div style={{ height: defaultItemHeight }} />,
    [itemContent, defaultItemHeight],
  )
  // A caller's own Scroller wins, because its components are spread last.
  const parts = useMemo(() => ({ Scroller: CustomScroller, ...components }), [components])
  const fade = { transition: `opacity ${loadingTransitionDuration}ms ease-in-out` }
  // Rows drawn before anything is measured are counted from the initial position on and must all exist.
  const hasInitialPosition = position !== undefined || isPositioned.current
  // With 3 rows and the default of 10, 3 are drawn; with an initial position, none.
  const unmeasuredRows = hasInitialPosition ? 0 : Math.min(initialItemCount, count)

  return (
    <div className={cn('relative size-full min-h-0', className)} aria-busy={isLoading}>
      {count === 0 && isLoading && (
        <div className="absolute inset-0 z-10 space-y-1 overflow-hidden" style={fade}>
          {[...Array(initialItemCount).keys()].map((row) => (
            <Fragment key={row}>{renderSkeleton?.(row) ?? <DefaultSkeletonItem height={defaultItemHeight} />}</Fragment>
          ))}
        </div>
      )}
      {count > 0 && (
        <div className="size-full" style={fade} {...inputHandlers}>
          <Virtuoso<Item, Context>
            overscan={200}
            {...listOptions}
            {...following}
            {...(position !== undefined && { initialTopMostItemIndex: position })}
            ref={list}
            data={data}
            defaultItemHeight={defaultItemHeight}
            initialItemCount={unmeasuredRows}
            itemContent={renderRow}
            components={parts}
          />
        </div>
      )}
      {count === 0 && !isLoading && renderEmpty && (
        <div className="flex size-full items-center justify-center">{renderEmpty()}</div>
      )}
    </div>
  )
}
