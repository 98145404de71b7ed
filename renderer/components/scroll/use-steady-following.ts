import { type UIEvent, useRef } from 'react'
import type { VirtuosoProps } from 'react-virtuoso'

type FollowOptions = Pick<
  VirtuosoProps<unknown, unknown>,
  'followOutput' | 'atBottomStateChange' | 'atBottomThreshold' | 'onScroll'
>

/**
 * Left to itself, the list counts the glide to a new row as having left the bottom, and stops following when rows
 * come faster than it glides. With these options only a move upwards leaves the bottom while output is followed.
 */
export function useSteadyFollowing(options: FollowOptions): FollowOptions {
  const { followOutput, atBottomStateChange, atBottomThreshold = 4, onScroll } = options
  const isAtBottom = useRef<boolean>(undefined)
  const lastOffset = useRef(0)

  function report(atBottom: boolean) {
    if (isAtBottom.current === atBottom) return
    isAtBottom.current = atBottom
    atBottomStateChange?.(atBottom)
  }

  function follow() {
    const atBottom = isAtBottom.current ?? false
    return typeof followOutput === 'function' ? followOutput(atBottom) : atBottom && (followOutput ?? false)
  }

  return {
    followOutput: followOutput ? follow : false,
    atBottomStateChange: (atBottom) => report(atBottom || Boolean(isAtBottom.current && follow())),
    onScroll(event: UIEvent<HTMLDivElement>) {
      const { scrollTop, scrollHeight, clientHeight } = event.currentTarget
      if (scrollHeight - scrollTop - clientHeight <= atBottomThreshold) report(true)
      else if (scrollTop < lastOffset.current - 1) report(false)
      lastOffset.current = scrollTop
      onScroll?.(event)
    },
  }
}
