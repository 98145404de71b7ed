import { startTransition, useCallback, useState } from 'react'

/** Scrolling brings a new row under the pointer in most frames. As a transition, its buttons are built between them. */
export function useHoverState() {
  const [hoveredRowIndex, setHoveredRowIndex] = useState<number | null>(null)
  const handleMouseEnter = useCallback((index: number) => startTransition(() => setHoveredRowIndex(index)), [])
  const handleMouseLeave = useCallback(() => startTransition(() => setHoveredRowIndex(null)), [])
  return { hoveredRowIndex, handleMouseEnter, handleMouseLeave }
}
