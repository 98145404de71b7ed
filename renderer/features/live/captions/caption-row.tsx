import { CAPTION_FONT_STACK } from '@renderer/components/text/font'
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react'
import { TranslationLoadingIndicator } from '../session/live-text'
import { type CaptionType, getRowBoxHeight, getRowStyle } from './caption-type'
import type { CaptionStageRow } from './stage-layout'
import { MAX_ACTIVE_ROW_LINES } from './use-caption-stage'

interface CaptionRowProps {
  row: CaptionStageRow
  type: CaptionType
  isKaraoke: boolean
  style?: CSSProperties
  /** In place of the row's plain text. */
  children?: ReactNode
}

/** One text of a line. Its mark must not make the line higher. */
export const CaptionRow = ({ row, type, isKaraoke, style, children = row.text }: CaptionRowProps) => (
  <p
    className="wrap-anywhere w-full whitespace-pre-wrap text-center [word-break:normal]"
    style={{ ...getRowStyle(row, type, isKaraoke), fontFamily: CAPTION_FONT_STACK, ...style }}
  >
    {row.translationLoading && <TranslationLoadingIndicator tone="inverse" className="-my-2" />}
    {children}
  </p>
)

/** Of a text that is too long the end stays in view, where the newest words are. */
export function ActiveRow(props: CaptionRowProps) {
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (box.current) box.current.scrollTop = box.current.scrollHeight
  })
  const maxHeight = getRowBoxHeight(props.row, props.type, MAX_ACTIVE_ROW_LINES)
  return (
    <div ref={box} className="w-full shrink-0 overflow-hidden" style={{ maxHeight }}>
      <CaptionRow {...props} />
    </div>
  )
}
