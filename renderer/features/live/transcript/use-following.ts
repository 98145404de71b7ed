import { useSmartAutoScroll } from '@renderer/components/scroll/use-smart-auto-scroll'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'

interface FollowingOptions {
  /** The user wants new text to be followed. */
  isWanted: boolean
  /** How near the end counts as at the end, in pixels. */
  bottomThreshold?: number
}

/** Keeps the end of a live text in view until the user scrolls up. `box` goes on what scrolls, `text` on its content. */
export function useFollowing({ isWanted, bottomThreshold }: FollowingOptions) {
  const box = useRef<HTMLDivElement>(null)
  const text = useRef<HTMLDivElement>(null)
  /** Of the box, in pixels. */
  const [size, setSize] = useState({ width: 0, height: 0 })
  const scroll = useSmartAutoScroll({ bottomThreshold })
  const latest = useRef({ isFollowing: true, markLayoutShift: scroll.markLayoutShift })
  useLayoutEffect(() => {
    latest.current = { isFollowing: isWanted && scroll.isFollowing, markLayoutShift: scroll.markLayoutShift }
  })

  useEffect(() => {
    const area = box.current
    if (!area || !text.current) return
    const observer = new ResizeObserver(() => {
      // A text that grows shorter moves the view up, which the user did not do.
      latest.current.markLayoutShift()
      if (latest.current.isFollowing) area.scrollTop = area.scrollHeight
      const [width, height] = [Math.round(area.clientWidth), Math.round(area.clientHeight)]
      setSize((last) => (last.width === width && last.height === height ? last : { width, height }))
    })
    observer.observe(area)
    observer.observe(text.current)
    return () => observer.disconnect()
  }, [])

  useEffect(() => {
    if (latest.current.isFollowing) box.current?.scrollTo({ top: box.current.scrollHeight })
  }, [isWanted])

  function goToEnd(behavior: ScrollBehavior) {
    scroll.setIsFollowing(true)
    box.current?.scrollTo({ top: box.current.scrollHeight, behavior })
  }
  const onScroll = () => box.current && scroll.handleNativeScroll(box.current)
  return { box, text, size, isFollowing: scroll.isFollowing, onScroll, goToEnd }
}
