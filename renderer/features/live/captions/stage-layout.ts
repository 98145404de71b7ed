import type { CaptionConfig } from './caption-config'
import type { CaptionLine, CaptionSource } from './caption-lines'

// The stage holds one active line in the lower part of the window, and above it as many earlier lines as fit.
// All lengths are pixels, and heights are measured from the top of the viewport.

export const CAPTION_CONTENT_PADDING = { horizontal: 20, top: 16, bottom: 10 }
/** Where the centre of the active line would like to be. */
const CAPTION_FOCUS_RATIO = 0.75
const CAPTION_TOP_SAFE_INSET = 12
const CAPTION_BOTTOM_SAFE_INSET = 8
const CAPTION_ACTIVE_GAP = 6
const CAPTION_HISTORY_GAP = 3
export const CAPTION_HISTORY_FONT_SCALE = 0.55
export const CAPTION_HISTORY_ROW_GAP = 4
const AUTO_MAX_HISTORY_LINES = 6

/** Where the bounds cross, the upper one wins. */
const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

export interface Size {
  width: number
  height: number
}

export function getCaptionContentViewportSize({ width, height }: Size): Size {
  const { horizontal, top, bottom } = CAPTION_CONTENT_PADDING
  return { width: Math.max(120, width - 2 * horizontal), height: Math.max(60, height - top - bottom) }
}

export const getAutoFontSize = (viewportHeight: number) => clamp(Math.round(viewportHeight * 0.09 + 12), 20, 56)

/** What a line has to show. */
export interface CaptionText {
  id: string
  text: string
  secondaryText?: string
  isTranslationPending?: boolean
}

export interface CaptionStageLine extends CaptionText {
  kind: 'preview' | 'final'
  source?: CaptionSource
}

export interface CaptionStageState {
  activeLine?: CaptionStageLine
  /** Oldest first. */
  historyLines: CaptionLine[]
  hasAnyText: boolean
}

/** What is being said is the active line; in a silence, the newest finished line is. */
export function buildCaptionStageState(finalLines: CaptionLine[], previewLine: string): CaptionStageState {
  const text = previewLine.trim()
  if (text) {
    const activeLine = { id: 'caption-preview-line', text, isTranslationPending: false, kind: 'preview' } as const
    return { activeLine, historyLines: finalLines, hasAnyText: true }
  }
  const last = finalLines.at(-1)
  if (!last) return { historyLines: [], hasAnyText: false }
  const { commitId, ...line } = last
  return { activeLine: { ...line, kind: 'final' }, historyLines: finalLines.slice(0, -1), hasAnyText: true }
}

export interface CaptionStageRow {
  id: string
  text: string
  tone: 'primary' | 'secondary'
  translationLoading?: true
}

interface RowOptions {
  /** Gives the translation the stronger tone. It stays below the text. */
  emphasizeTranslation?: boolean
  /** Whether a line that says nothing about its translation counts as waiting for it. */
  showTranslationPlaceholder?: boolean
}

export function getCaptionStageLineRows(line: CaptionText, options: RowOptions = {}): CaptionStageRow[] {
  const translation = line.secondaryText?.trim()
  const isLoading = !translation && (line.isTranslationPending ?? options.showTranslationPlaceholder)
  const isSwapped = options.emphasizeTranslation && translation
  const text: CaptionStageRow = {
    id: `${line.id}-primary`,
    text: line.text,
    tone: isSwapped ? 'secondary' : 'primary',
    ...(isLoading && { translationLoading: true }),
  }
  if (!translation) return [text]
  return [text, { id: `${line.id}-secondary`, text: translation, tone: isSwapped ? 'primary' : 'secondary' }]
}

export interface CaptionViewportLayout {
  activeGap: number
  activeHeight: number
  /** Below 1 where the active line has to shrink to fit. */
  activeScale: number
  bottomSafeInset: number
  focusCenterY: number
  historyGap: number
  historyLineHeight: number
  historyMaxHeight: number
  maxActiveHeight: number
  maxVisibleHistoryLines: number
  topSafeInset: number
}

export function calculateCaptionViewportLayout(
  viewportHeight: number,
  activeBaseHeight: number,
  { fontSize, lineHeight }: Pick<CaptionConfig, 'fontSize' | 'lineHeight'>,
): CaptionViewportLayout {
  const height = Math.max(1, viewportHeight)
  const baseHeight = Math.max(1, activeBaseHeight)
  const maxActiveHeight = Math.max(1, height - CAPTION_TOP_SAFE_INSET - CAPTION_BOTTOM_SAFE_INSET)
  const activeScale = Math.min(1, maxActiveHeight / baseHeight)
  const activeHeight = baseHeight * activeScale
  const focusCenterY = keepInViewport(height * CAPTION_FOCUS_RATIO, height, activeHeight)
  const historyLineHeight = Math.max(14, fontSize * CAPTION_HISTORY_FONT_SCALE * lineHeight + CAPTION_HISTORY_ROW_GAP)
  const historyMaxHeight = Math.max(0, focusCenterY - CAPTION_TOP_SAFE_INSET - activeHeight / 2 - CAPTION_ACTIVE_GAP)
  const fitting = Math.floor(historyMaxHeight / historyLineHeight)
  return {
    activeGap: CAPTION_ACTIVE_GAP,
    activeHeight,
    activeScale,
    bottomSafeInset: CAPTION_BOTTOM_SAFE_INSET,
    focusCenterY,
    historyGap: CAPTION_HISTORY_GAP,
    historyLineHeight,
    historyMaxHeight,
    maxActiveHeight,
    maxVisibleHistoryLines: Math.max(1, Math.min(AUTO_MAX_HISTORY_LINES, fitting)),
    topSafeInset: CAPTION_TOP_SAFE_INSET,
  }
}

const keepInViewport = (centre: number, height: number, activeHeight: number) =>
  clamp(centre, CAPTION_TOP_SAFE_INSET + activeHeight / 2, height - CAPTION_BOTTOM_SAFE_INSET - activeHeight / 2)

/** How many of the newest lines fit into the room. The newest one shows even where it does not. */
export function getVisibleHistoryLineCount(heights: number[], gap: number, room: number, most: number): number {
  let count = 0
  let occupied = -gap
  for (const height of heights.toReversed()) {
    if (!(height > 0) || count >= most) break
    occupied += gap + height
    if (occupied > room + 0.5) break
    count++
  }
  return count || (most > 0 && (heights.at(-1) ?? 0) > 0 ? 1 : 0)
}

/** How much of the end of a text fits into the room without a cut through its letters. Its rows stand `gap` apart. */
export function getWholeLinesHeight(rows: { height: number; lineHeight: number }[], gap: number, room: number): number {
  let occupied = -gap
  for (const { height, lineHeight } of rows.toReversed()) {
    const free = room - occupied - gap
    if (height <= free) occupied += gap + height
    else if (lineHeight > free) break
    else return occupied + gap + Math.floor(free / lineHeight) * lineHeight
  }
  return Math.max(0, occupied)
}

/** The centre of the active line: history and active line stand together in the middle, but never below the focus. */
export function getCaptionFocusPoint(
  viewportHeight: number,
  { activeHeight, focusCenterY }: CaptionViewportLayout,
  historyHeights: number[],
): number {
  const gaps = CAPTION_HISTORY_GAP * (historyHeights.length - 1) + CAPTION_ACTIVE_GAP
  const above = historyHeights.length > 0 ? historyHeights.reduce((sum, height) => sum + height, gaps) : 0
  const block = CAPTION_TOP_SAFE_INSET + above + activeHeight + CAPTION_BOTTOM_SAFE_INSET
  const margin = Math.max(0, (viewportHeight - block) / 2)
  const centre = margin + CAPTION_TOP_SAFE_INSET + above + activeHeight / 2
  return keepInViewport(Math.min(centre, focusCenterY), viewportHeight, activeHeight)
}
