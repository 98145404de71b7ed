/*
 * Turns a viewport, a config and the caption lines into the sizes and places of an active line and
 * the history above it. The active line is first sized at its full font, by estimate and by a
 * hidden copy that the caller must draw with the returned ref. That height gives the viewport
 * layout, whose scale then shrinks the type that is shown. History lines are picked by estimated
 * height, newest kept, and get the room left above the active line. Only the measured height is
 * state; the rest is calculated anew in each render.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import type { CaptionConfig } from './caption-config'
import type { CaptionLine } from './caption-lines'
import { type CaptionType, estimateCaptionBlockHeight, estimateCaptionRowHeight, getRowBoxHeight } from './caption-type'
import {
  CAPTION_HISTORY_FONT_SCALE,
  CAPTION_HISTORY_ROW_GAP,
  type CaptionStageLine,
  type CaptionStageRow,
  type CaptionText,
  calculateCaptionViewportLayout,
  getAutoFontSize,
  getCaptionFocusPoint,
  getCaptionStageLineRows,
  getVisibleHistoryLineCount,
  getWholeLinesHeight,
  type Size,
} from './stage-layout'

const MIN_ACTIVE_BASE_HEIGHT = 24
const MIN_HISTORY_FONT_SIZE = 14
const CAPTION_ACTIVE_ROW_GAP = 6
/** Of the text and of its translation. */
export const MAX_ACTIVE_ROW_LINES = 3
/** In pixels: what is drawn may differ so much from what was calculated. */
const TOLERANCE = 1

const ACTIVE_SECONDARY = { secondaryScale: 0.7, secondaryWeightFloor: 520, secondaryWeightOffset: 140 }
const HISTORY_SECONDARY = { secondaryScale: 0.82, secondaryWeightFloor: 480, secondaryWeightOffset: 130 }

const round = (value: number, digits: number) => Number(value.toFixed(digits))

/**
 * The height of the active line at its full size. It is calculated, and then measured on a hidden copy, because a
 * browser may break the lines elsewhere.
 */
function useActiveBaseHeight(rows: CaptionStageRow[], type: CaptionType, width: number) {
  const copy = useRef<HTMLDivElement>(null)
  const [drawn, setDrawn] = useState(0)
  // Runs after each render, since text, font or width may have changed. An unchanged height sets
  // the same state, so React stops there instead of looping. Without a mounted copy it stores 0,
  // which counts as not measured.
  useLayoutEffect(() => setDrawn(copy.current?.getBoundingClientRect().height ?? 0))
  const least = Math.max(MIN_ACTIVE_BASE_HEIGHT, type.fontSize * type.lineHeight)
  const estimated = Math.max(least, estimateCaptionBlockHeight(rows, type, width, MAX_ACTIVE_ROW_LINES))
  const measured = Math.max(least, drawn || estimated)
  // A small difference keeps the estimate, so that fractions of a pixel don't move the stage: with
  // 96 estimated, 96.6 measured still gives 96, but 99 gives 99.
  return { copy, baseHeight: Math.abs(measured - estimated) > TOLERANCE ? measured : estimated }
}

interface StageInput {
  activeLine: CaptionStageLine
  /** Oldest first. */
  historyLines: CaptionLine[]
  config: CaptionConfig
  viewportSize: Size
  isTranslationEnabled: boolean
}

/** Sizes and places of all that the stage shows. */
export function useCaptionStage(input: StageInput) {
  const { activeLine, historyLines, config, isTranslationEnabled } = input
  const { width, height } = input.viewportSize
  const { lineHeight, fontWeight } = config
  const fontSize = getAutoFontSize(height)

  // Decided once for the active line and the whole history, so that one translated line changes
  // the emphasis of the others too. A translation of mere spaces doesn't count.
  const emphasizeTranslation = [activeLine, ...historyLines].some(({ secondaryText }) => secondaryText?.trim())
  const rowsOf = (line: CaptionText) =>
    getCaptionStageLineRows(line, { emphasizeTranslation, showTranslationPlaceholder: isTranslationEnabled })

  const rows = rowsOf(activeLine)
  const fullType: CaptionType = {
    fontSize,
    fontWeight: activeLine.kind === 'preview' ? Math.max(700, fontWeight) : fontWeight,
    lineHeight,
    rowGap: CAPTION_ACTIVE_ROW_GAP,
    ...ACTIVE_SECONDARY,
  }
  // Measured with the full type, not the scaled one below: otherwise the shrunken height would
  // feed back into the scale that is derived from it.
  const { copy, baseHeight } = useActiveBaseHeight(rows, fullType, width)
  const layout = calculateCaptionViewportLayout(height, baseHeight, { fontSize, lineHeight })
  // With a font of 40 and a scale of 0.8333, the scale becomes 0.833, the font 33.32 and the row
  // gap 5. At a scale of 0.4 the gap would be 2.4 and is held at 3.
  const scale = round(layout.activeScale, 3)
  const type: CaptionType = {
    ...fullType,
    fontSize: round(fontSize * scale, 2),
    rowGap: round(Math.max(3, CAPTION_ACTIVE_ROW_GAP * scale), 2),
  }

  const historyType: CaptionType = {
    fontSize: Math.max(MIN_HISTORY_FONT_SIZE, fontSize * CAPTION_HISTORY_FONT_SCALE),
    fontWeight: Math.max(560, fontWeight - 80),
    lineHeight,
    rowGap: CAPTION_HISTORY_ROW_GAP,
    ...HISTORY_SECONDARY,
  }
  const { historyGap, historyMaxHeight, maxVisibleHistoryLines, topSafeInset } = layout
  const candidates = historyLines.slice(-maxVisibleHistoryLines).map((line) => {
    const lineRows = rowsOf(line)
    return { id: line.id, rows: lineRows, height: estimateCaptionBlockHeight(lineRows, historyType, width) }
  })
  const heights = candidates.map((line) => line.height)
  const count = getVisibleHistoryLineCount(heights, historyGap, historyMaxHeight, maxVisibleHistoryLines)
  // Counted from the front because slice(-count) would return the whole list for a count of 0. Of
  // 4 candidates with a count of 2, the last two stay.
  const visible = historyMaxHeight > topSafeInset ? candidates.slice(candidates.length - count) : []
  const focusPoint = getCaptionFocusPoint(
    height,
    layout,
    visible.map((line) => line.height),
  )
  // The focus point is the middle of the active line: 300, less half of a height of 120, less a
  // gap of 16, leaves 224 for the history.
  const historyHeight = Math.max(0, focusPoint - layout.activeHeight / 2 - layout.activeGap)

  /** Of a single line that is too high, the part that would show cut letters. */
  function getHiddenHeight(): number {
    const [line, ...others] = visible
    if (!line || others.length > 0 || line.height <= historyHeight) return 0
    const rowHeights = line.rows.map((row) => ({
      height: estimateCaptionRowHeight(row, historyType, width),
      lineHeight: getRowBoxHeight(row, historyType, 1),
    }))
    // With 100 pixels of room and whole text lines filling 84 of them, 16 are hidden.
    return historyHeight - getWholeLinesHeight(rowHeights, historyType.rowGap, historyHeight)
  }

  return {
    /** Goes on the hidden copy of the active line. */
    copy,
    active: { rows, type, fullType, focusPoint },
    history: {
      /** Oldest first. */
      lines: visible,
      type: historyType,
      gap: historyGap,
      topInset: topSafeInset,
      height: historyHeight,
      hiddenHeight: getHiddenHeight(),
    },
  }
}

export type CaptionStage = ReturnType<typeof useCaptionStage>
