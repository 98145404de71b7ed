/*
 * Shows a centred placeholder while there is no text, and otherwise a stage with the active line
 * and the history above it. The stage first lays out an invisible copy of the active rows at their
 * full type. useCaptionStage supplies the ref for that copy, together with the two sets of values
 * from which the visible history and active line are drawn.
 */
import { CAPTION_FONT_STACK } from '@renderer/components/text/font'
import { domAnimation, LazyMotion, useReducedMotion } from 'motion/react'
import { ActiveCaption } from './active-caption'
import type { CaptionConfig } from './caption-config'
import { CaptionHistory } from './caption-history'
import { ActiveRow } from './caption-row'
import { type CaptionStageLine, type CaptionStageState, getAutoFontSize, type Size } from './stage-layout'
import { useCaptionStage } from './use-caption-stage'

interface CaptionTranscriptionContentProps extends CaptionStageState {
  config: CaptionConfig
  placeholder: string
  viewportSize: Size
  isTranslationEnabled: boolean
}

/** What is being said, large, and above it what was said before. */
export function CaptionTranscriptionContent(props: CaptionTranscriptionContentProps) {
  const { hasAnyText, activeLine, placeholder, config, viewportSize } = props
  // The line is passed again on its own because the check narrows its type, and Stage requires
  // one.
  if (hasAnyText && activeLine) return <Stage {...props} activeLine={activeLine} />
  // The placeholder follows the window and not the configured font size: a height of 154 gives 26,
  // times 0.72 is 18.72, raised to 20, while a height of 394 gives 47 and so 33.84.
  const fontSize = Math.max(20, getAutoFontSize(viewportSize.height) * 0.72)
  const style = { fontSize, fontWeight: 600, lineHeight: config.lineHeight, fontFamily: CAPTION_FONT_STACK }
  return (
    <p className="grid size-full place-items-center text-center text-white/75" style={style}>
      {placeholder}
    </p>
  )
}

/**
 * Its hooks run only while there is an active line, and start afresh when text returns after the
 * placeholder.
 */
function Stage(props: CaptionTranscriptionContentProps & { activeLine: CaptionStageLine }) {
  const { copy, active, history } = useCaptionStage(props)
  const look = { isKaraoke: props.config.visualStyle === 'karaoke', isMotionReduced: Boolean(useReducedMotion()) }
  return (
    <LazyMotion features={domAnimation}>
      <div className="relative isolate size-full overflow-hidden">
        <div
          ref={copy}
          aria-hidden
          className="-z-1 invisible absolute inset-x-0 top-0 flex flex-col"
          style={{ gap: active.fullType.rowGap }}
        >
          {active.rows.map((row) => (
            <ActiveRow key={row.id} row={row} type={active.fullType} isKaraoke={look.isKaraoke} />
          ))}
        </div>
        <CaptionHistory stage={history} {...look} />
        <ActiveCaption line={props.activeLine} stage={active} {...look} />
      </div>
    </LazyMotion>
  )
}
