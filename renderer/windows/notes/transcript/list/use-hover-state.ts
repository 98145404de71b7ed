/*
 * Keeps the index of the row under the pointer, or null for none. Row 0 is a valid index, so
 * compare with null. Both handlers stay the same between renders.
 */
import { useCallback, useState } from 'react'

export function useHoverState() {
  const [hoveredRowIndex, setHoveredRowIndex] = useState<number | null>(null)
  const handleMouseEnter: (index: number) => void = setHoveredRowIndex
  const handleMouseLeave = useCallback(() => setHoveredRowIndex(null), [])
  return { hoveredRowIndex, handleMouseEnter, handleMouseLeave }
}
