import { type DOMAttributes, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { VirtuosoProps } from 'react-virtuoso'

type FollowOptions = Pick<
  VirtuosoProps<unknown, unknown>,
  | 'followOutput'
  | 'atBottomStateChange'
  | 'atBottomThreshold'
  | 'totalListHeightChanged'
  | 'scrollerRef'
  | 'onScroll'
  | 'onScrollEnd'
>

const UPWARD_KEYS = ['ArrowUp', 'PageUp', 'Home', 'Tab', ' ']

/**
 * Left to itself, the list counts the glide to a new row as having left the bottom, and gives up a glide that takes
 * too long. With these options it stays with the end until somebody moves it upwards, however slow the machine is.
 * `inputHandlers` go on a box around the list and its bar; call `expectMove` before scrolling it for the user.
 */
export function useSteadyFollowing(options: FollowOptions) {
  const { followOutput, atBottomStateChange, atBottomThreshold = 4, scrollerRef } = options
  const scroller = useRef<HTMLElement>(null)
  const isAtBottom = useRef<boolean>(undefined)
  /** Lags behind `isAtBottom` until the render in which the owner's `followOutput` has answered the report. */
  const [wasAtBottom, setWasAtBottom] = useState<boolean>()
  const lastOffset = useRef(0)
  /** Somebody has asked for a move since the list last came to its end. */
  const isMoveWanted = useRef(false)
  const expectMove = useCallback(() => {
    isMoveWanted.current = true
  }, [])
  /** Known before the rows are drawn, while the empty box still looks as if it were scrolled to its end. */
  const listHeight = useRef(0)

  function report(atBottom: boolean) {
    if (isAtBottom.current === atBottom) return
    isAtBottom.current = atBottom
    setWasAtBottom(atBottom)
    atBottomStateChange?.(atBottom)
  }

  function follow() {
    const atBottom = isAtBottom.current ?? false
    return typeof followOutput === 'function' ? followOutput(atBottom) : atBottom && (followOutput ?? false)
  }

  const isFollowed = () => isAtBottom.current && (!wasAtBottom || follow())

  function showsEnd() {
    if (!scroller.current) return false
    const { scrollTop, scrollHeight, clientHeight } = scroller.current
    const height = scrollHeight > clientHeight ? scrollHeight : listHeight.current
    return height - scrollTop - clientHeight <= atBottomThreshold
  }

  /** Also looks for a move whose event is still to come, which catching up would undo. */
  function notePosition() {
    // A hidden list has no position.
    if (!scroller.current?.clientHeight) return
    const { scrollTop, clientHeight } = scroller.current
    const rise = lastOffset.current - scrollTop
    lastOffset.current = scrollTop
    // The list moves itself up a little when rows turn out other than estimated.
    const isCorrection = !isMoveWanted.current && rise < clientHeight
    if (showsEnd()) {
      if (rise < 0 || !isAtBottom.current) isMoveWanted.current = false
      report(true)
    } else if (rise > 1 && !(isCorrection && isFollowed())) report(false)
  }

  function catchUp() {
    if (!scroller.current?.clientHeight) return
    notePosition()
    if (showsEnd() || (isAtBottom.current && !wasAtBottom)) return
    const how = isAtBottom.current && follow()
    if (how) scroller.current.scrollTo({ top: scroller.current.scrollHeight, behavior: how === true ? 'auto' : how })
    else report(false)
  }

  const latestCatchUp = useRef(catchUp)
  const frame = useRef(0)
  const catchUpWhenDrawn = useCallback(() => {
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(() => latestCatchUp.current())
  }, [])
  useLayoutEffect(() => {
    latestCatchUp.current = catchUp
  })
  useEffect(() => {
    if (wasAtBottom) catchUpWhenDrawn()
  }, [wasAtBottom, catchUpWhenDrawn])
  useEffect(() => () => cancelAnimationFrame(frame.current), [])

  const listOptions: FollowOptions = {
    followOutput: followOutput ? follow : false,
    // The list's word comes late, so it is only a reason to look.
    atBottomStateChange: catchUpWhenDrawn,
    scrollerRef: useCallback(
      (element: HTMLElement | Window | null) => {
        scroller.current = element as HTMLElement | null
        scrollerRef?.(element)
      },
      [scrollerRef],
    ),
    totalListHeightChanged(height) {
      listHeight.current = height
      catchUpWhenDrawn()
      options.totalListHeightChanged?.(height)
    },
    onScroll(event) {
      notePosition()
      options.onScroll?.(event)
    },
    onScrollEnd(event) {
      catchUpWhenDrawn()
      options.onScrollEnd?.(event)
    },
  }
  const inputHandlers: DOMAttributes<HTMLElement> = {
    onWheelCapture: ({ deltaY }) => deltaY < 0 && expectMove(),
    onKeyDownCapture: ({ key }) => UPWARD_KEYS.includes(key) && expectMove(),
    onPointerDownCapture: expectMove,
    onPointerMoveCapture: ({ buttons }) => buttons !== 0 && expectMove(),
    onTouchMoveCapture: expectMove,
  }
  return { listOptions, inputHandlers, expectMove }
}
