import { useEffect, useMemo, useRef, useState } from 'react'

/** For this long after content changed its size, a move upwards is not taken for the user's. */
const LAYOUT_SHIFT_GUARD_MS = 160

interface SmartAutoScrollOptions {
  /** How near the bottom counts as at the bottom, in pixels. */
  bottomThreshold?: number
  /** Follow again this long after the pointer has left; 0 for never. */
  autoResumeOnMouseLeaveMs?: number
}

/** Follows the newest output, lets go when the user scrolls up, and follows again at the bottom. */
export function useSmartAutoScroll({
  bottomThreshold = 50,
  autoResumeOnMouseLeaveMs = 0,
}: SmartAutoScrollOptions = {}) {
  const [isFollowing, setIsFollowing] = useState(true)
  const lastOffset = useRef<number>(undefined)
  const guardEndsAt = useRef(0)
  const resumeTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(resumeTimer.current), [])

  const handlers = useMemo(
    () => ({
      setIsFollowing,
      atBottomStateChange: (isAtBottom: boolean) => setIsFollowing(isAtBottom),
      markLayoutShift() {
        guardEndsAt.current = Date.now() + LAYOUT_SHIFT_GUARD_MS
      },
      handleNativeScroll({
        scrollHeight,
        scrollTop,
        clientHeight,
      }: Pick<Element, 'scrollHeight' | 'scrollTop' | 'clientHeight'>) {
        const isGoingUp = lastOffset.current !== undefined && scrollTop < lastOffset.current - 1
        if (isGoingUp && guardEndsAt.current <= Date.now()) setIsFollowing(false)
        else if (scrollHeight - scrollTop - clientHeight <= Math.max(1, bottomThreshold)) setIsFollowing(true)
        lastOffset.current = scrollTop
      },
      handleMouseEnter: () => clearTimeout(resumeTimer.current),
      handleMouseLeave() {
        clearTimeout(resumeTimer.current)
        if (autoResumeOnMouseLeaveMs <= 0) return
        resumeTimer.current = setTimeout(() => setIsFollowing(true), autoResumeOnMouseLeaveMs)
      },
    }),
    [bottomThreshold, autoResumeOnMouseLeaveMs],
  )

  return useMemo(
    () => ({
      ...handlers,
      isFollowing,
      followOutput: isFollowing && ('smooth' as const),
      scrollToBottom(element: Element, behavior: ScrollBehavior = 'smooth') {
        if (isFollowing) element.scrollTo({ top: element.scrollHeight, behavior })
      },
    }),
    [handlers, isFollowing],
  )
}
