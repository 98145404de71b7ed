/*
 * Draws the caption line that is active now, centred on the focus point that the stage worked out.
 * Each of its rows gets a colour and shadow by tone and by whether the line is still a preview. A
 * new line id makes the old line animate out while the new one comes in.
 */
import { AnimatePresence, m } from 'motion/react'
import { RealtimePreviewText } from '../session/live-text'
import { buildRealtimeMotionState } from '../session/motion'
import { ActiveRow } from './caption-row'
import type { CaptionStageLine, CaptionStageRow } from './stage-layout'
import type { CaptionStage } from './use-caption-stage'

const SHADOW = '0 1px 3px rgba(0,0,0,0.6)'
const GLOW = '0 0 12px rgba(250,204,21,0.55), 0 1px 3px rgba(0,0,0,0.6)'

/**
 * The order decides: a secondary row looks the same in every style, and a primary row that is no
 * preview never glows. Only a primary preview row in karaoke style gets the yellow with the glow.
 */
function lookOf(row: CaptionStageRow, isPreview: boolean, isKaraoke: boolean) {
  if (row.tone === 'secondary') return { color: 'rgba(226,232,240,0.84)', textShadow: SHADOW }
  if (!isPreview) return { color: 'rgba(255,255,255,0.95)', textShadow: SHADOW }
  if (isKaraoke) return { color: 'rgba(254,240,138,0.98)', textShadow: GLOW }
  return { color: 'rgba(255,255,255,0.98)', textShadow: SHADOW }
}

interface ActiveCaptionProps {
  line: CaptionStageLine
  stage: CaptionStage['active']
  isKaraoke: boolean
  isMotionReduced: boolean
}

export function ActiveCaption({ line, stage, isKaraoke, isMotionReduced }: ActiveCaptionProps) {
  const { rows, type, focusPoint } = stage
  const isPreview = line.kind === 'preview'
  const movement = buildRealtimeMotionState(isMotionReduced, {
    initial: { opacity: 0.84, y: 1 },
    animate: { opacity: 1, y: 0 },
    exit: { opacity: 0, y: -2 },
    duration: 0.28,
  })
  // The key is the line's id, so text that grows under the same id updates in place without a new
  // entrance. initial={false} spares the line present at first mount its entrance.
  return (
    <AnimatePresence initial={false}>
      {/* Without a height of its own it stands around the focus, and a line that leaves takes no room. */}
      <m.div
        key={line.id}
        {...movement}
        className="absolute inset-x-0 z-1 flex h-0 items-center"
        style={{ top: focusPoint }}
      >
        <div
          data-testid={`caption-${line.kind}-line`}
          className="flex w-full shrink-0 flex-col"
          style={{ gap: type.rowGap }}
        >
          {rows.map((row) => (
            <ActiveRow
              key={row.id}
              row={row}
              type={type}
              isKaraoke={isKaraoke}
              style={lookOf(row, isPreview, isKaraoke)}
            >
              {isPreview ? <RealtimePreviewText text={row.text} /> : row.text}
            </ActiveRow>
          ))}
        </div>
      </m.div>
    </AnimatePresence>
  )
}
