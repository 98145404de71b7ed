/*
 * Turns the type settings of a line into the style of its rows and into an estimate of their
 * height. Style and estimate take font size and weight from the same two helpers, so a change
 * there reaches both. The estimate goes from the single text to the row and then to the block,
 * where long rows are cut and gaps added.
 */
import { buildFontString, CAPTION_FONT_STACK } from '@renderer/components/text/font'
import { layout, pretextCache } from '@renderer/components/text/text-measure'
import type { CSSProperties } from 'react'
import type { CaptionStageRow } from './stage-layout'

const LEAST_SECONDARY_FONT_SIZE = 12

/** How the rows of one line are set. */
export interface CaptionType {
  /** In pixels, as all sizes here. */
  fontSize: number
  fontWeight: number
  /** In font sizes. */
  lineHeight: number
  rowGap: number
  /** Rows of the secondary tone are smaller and lighter. */
  secondaryScale: number
  secondaryWeightFloor: number
  secondaryWeightOffset: number
}

type Row = Pick<CaptionStageRow, 'text' | 'tone'>

/**
 * With a scale of 0.6, a size of 26 gives a secondary row 15.6; a size of 16 would give 9.6 and is
 * raised to 12.
 */
export const getRowFontSize = ({ tone }: Pick<Row, 'tone'>, { fontSize, secondaryScale }: CaptionType) =>
  tone === 'primary' ? fontSize : Math.max(LEAST_SECONDARY_FONT_SIZE, fontSize * secondaryScale)

const getRowFontWeight = ({ tone }: Pick<Row, 'tone'>, type: CaptionType) =>
  tone === 'primary'
    ? type.fontWeight
    : Math.max(type.secondaryWeightFloor, type.fontWeight - type.secondaryWeightOffset)

/** In the style "karaoke" the words stand a little further apart. */
export const getRowStyle = (row: Row, type: CaptionType, isKaraoke: boolean): CSSProperties => ({
  fontSize: getRowFontSize(row, type),
  fontWeight: getRowFontWeight(row, type),
  lineHeight: type.lineHeight,
  letterSpacing: row.tone === 'secondary' ? '0.003em' : isKaraoke ? '0.01em' : '0.005em',
})

interface TextToMeasure {
  text: string
  fontSize: number
  fontWeight: number
  lineHeight: number
  width: number
}

export function estimateCaptionTextHeight({ text, fontSize, fontWeight, lineHeight, width }: TextToMeasure) {
  // Without text or width there is nothing to break into lines, so the row counts as having no
  // height.
  if (!text || width <= 0) return { height: 0, lineCount: 0 }
  // Font family and pre-wrap must be those that CaptionRow sets, or the estimated lines would
  // break elsewhere than those on screen.
  const font = buildFontString({ fontSize, fontWeight, fontFamily: CAPTION_FONT_STACK })
  return layout(pretextCache.get(text, font, { whiteSpace: 'pre-wrap' }), width, fontSize * lineHeight)
}

/** A longer text shows only its end. */
export const getRowBoxHeight = (row: Pick<Row, 'tone'>, type: CaptionType, maxLines: number) =>
  getRowFontSize(row, type) * type.lineHeight * maxLines

export const estimateCaptionRowHeight = (row: Row, type: CaptionType, width: number): number =>
  estimateCaptionTextHeight({
    text: row.text,
    fontSize: getRowFontSize(row, type),
    fontWeight: getRowFontWeight(row, type),
    lineHeight: type.lineHeight,
    width,
  }).height

export function estimateCaptionBlockHeight(rows: Row[], type: CaptionType, width: number, maxLines = Infinity): number {
  // Each row is cut on its own, so a long text takes no lines from its translation. The default of
  // Infinity cuts nothing.
  const heights = rows.map((row) =>
    Math.min(estimateCaptionRowHeight(row, type, width), getRowBoxHeight(row, type, maxLines)),
  )
  // Gaps stand only between rows: heights of 30 and 18 with a gap of 4 make 52. An empty list
  // gives 0, not a negative gap.
  return heights.reduce((sum, height) => sum + height, type.rowGap * Math.max(0, rows.length - 1))
}
