/*
 * Estimates row heights and offsets without drawing the rows. The list's width gives the width
 * left for text, text measurement turns that into heights, and their running sum gives the top of
 * each measured row. `useScrollCalculation` then answers an index with an offset, and falls back
 * to a fixed height per row when it is given no estimates.
 */
import { buildFontString } from '@renderer/components/text/font'
import { layout, pretextCache } from '@renderer/components/text/text-measure'
import type { TranslationLines } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { useCallback, useLayoutEffect, useMemo, useState } from 'react'
import { defaultRowHeight, VIRTUALIZATION_CONFIG } from './list-config'
import type { ListMode } from './list-types'

/** The box of a row in pixels, for estimates. */
export const SEGMENT_LAYOUT = {
  fontSize: 14,
  lineHeight: 21,
  paddingY: 28,
  marginY: 16,
  borderLeft: 4,
  paddingX: 24,
  marginX: 32,
  gap: 12,
  timeInfoWidth: 64,
  actionsWidth: 48,
  translationExtraSpacing: 17,
}

const FONT = buildFontString({ fontSize: SEGMENT_LAYOUT.fontSize })
const UNMEASURED_HEIGHT = 80
/** As many as a simple list can hold, whose offset must find its row. Ten hours of text would take seconds. */
const MEASURED_ROWS = VIRTUALIZATION_CONFIG.threshold

export function getSegmentContentWidth(listWidth: number): number {
  const { marginX, borderLeft, paddingX, timeInfoWidth, actionsWidth, gap } = SEGMENT_LAYOUT
  // A list 600 wide leaves 404 for text: 600 - 32 - 4 - 24 - 64 - 48 - 24. The floor of 50 keeps a
  // narrow list from yielding zero or less, which would count as unmeasured.
  return Math.max(50, listWidth - marginX - borderLeft - paddingX - timeInfoWidth - actionsWidth - 2 * gap)
}

export function calculateSegmentHeight(
  text: string,
  contentWidth: number,
  translation?: string | null,
  translationDisplay = false,
): number {
  if (contentWidth <= 0) return UNMEASURED_HEIGHT
  const { lineHeight, paddingY, marginY, translationExtraSpacing } = SEGMENT_LAYOUT
  const heightOf = (words: string) => layout(pretextCache.get(words, FONT), contentWidth, lineHeight).height
  const below = translationDisplay && translation ? translationExtraSpacing + heightOf(translation) : 0
  // One line of text gives 28 + 16 + 21 = 65; a shown translation of one line adds 17 + 21, for
  // 103.
  return paddingY + marginY + heightOf(text || ' ') + below
}

/** The first rows are measured; every later one counts as their average. */
export function useSegmentHeightEstimates(
  segments: Segment[],
  listWidth: number,
  translationDisplay: boolean,
  translateSegments: TranslationLines,
) {
  return useMemo(() => {
    const width = listWidth > 0 ? getSegmentContentWidth(listWidth) : 0
    let total = 0
    const tops = segments.slice(0, MEASURED_ROWS).map(({ text }, index) => {
      const top = total
      total += calculateSegmentHeight(text, width, translateSegments[index], translationDisplay)
      return top
    })
    // An empty list gives 0 / 0, which is NaN, so the fallback applies.
    const averageHeight = Math.round(total / tops.length) || UNMEASURED_HEIGHT
    // With 100 measured rows totalling 7000 the average is 70, and row 150 starts at 7000 + 50 *
    // 70 = 10500.
    const getCumulativeHeight = (index: number) => tops[index] ?? total + (index - tops.length) * averageHeight
    return { averageHeight, getCumulativeHeight }
  }, [segments, listWidth, translationDisplay, translateSegments])
}

export function useScrollCalculation(getCumulativeHeight?: (index: number) => number) {
  const calculateScrollTop = useCallback(
    (index: number, translationDisplay: boolean, mode: ListMode = 'preview') =>
      getCumulativeHeight?.(index) ?? index * defaultRowHeight(translationDisplay, mode),
    [getCumulativeHeight],
  )
  return { calculateScrollTop }
}

/** 0 until the element is laid out. A page that is hidden keeps the width that it had. */
export function useContainerWidth(container: HTMLElement | null): number {
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    if (!container) return
    // Changes of a pixel or less are dropped, since each adopted width makes the estimates run
    // again.
    const adopt = (next: number) => setWidth((last) => (next > 0 && Math.abs(next - last) > 1 ? next : last))
    adopt(container.clientWidth)
    const observer = new ResizeObserver(() => adopt(container.clientWidth))
    observer.observe(container)
    return () => observer.disconnect()
  }, [container])
  return width
}
