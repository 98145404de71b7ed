/*
 * Measures an element on mount and at each resize, so that its container can be given a height in
 * pixels.
 */
import { useLayoutEffect, useState } from 'react'

/**
 * Takes the largest reading and rounds up, as 100.4 cut to 100 would leave a sliver to scroll.
 */
export function measureContentHeight(element: HTMLElement, resize?: ResizeObserverEntry): number {
  return Math.ceil(Math.max(resize?.contentRect.height ?? 0, element.scrollHeight, element.offsetHeight))
}

/** Follows the height of the element that is given `contentRef`, in whole pixels. */
export function useContentFitHeight(isEnabled: boolean) {
  // State instead of a ref object: the effect runs again when the element appears or changes.
  const [element, contentRef] = useState<HTMLElement | null>(null)
  const [contentHeight, setContentHeight] = useState<number | null>(null)
  useLayoutEffect(() => {
    if (!isEnabled || !element) return setContentHeight(null)
    setContentHeight(measureContentHeight(element))
    const observer = new ResizeObserver(([resize]) => setContentHeight(measureContentHeight(element, resize)))
    observer.observe(element)
    return () => observer.disconnect()
  }, [isEnabled, element])
  return { contentHeight, contentRef }
}
