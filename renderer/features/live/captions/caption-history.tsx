/*
 * Draws the earlier caption lines above the active one, the newest at the bottom and older ones
 * fainter. Heights, gaps and the hidden part come ready from the stage; only opacity is worked out
 * here.
 */
import { AnimatePresence, m } from 'motion/react'
import { buildRealtimeMotionState } from '../session/motion'
import { CaptionRow } from './caption-row'
import type { CaptionStageRow } from './stage-layout'
import type { CaptionStage } from './use-caption-stage'

/** Lines fade with their distance from the active one, which the newest stands next to. */
function opacityOf({ tone }: CaptionStageRow, distance: number): number {
  // Each step away costs 0.1 down to a floor: distance 1 gives 0.56, 3 gives 0.36, and 4 would
  // give 0.26 but stays at 0.28. A secondary row takes 0.76 of that, so about 0.43 at distance 1,
  // and never less than 0.22.
  const primary = Math.max(0.28, 0.56 - (distance - 1) * 0.1)
  return tone === 'primary' ? primary : Math.max(0.22, primary * 0.76)
}

interface CaptionHistoryProps {
  stage: CaptionStage['history']
  isKaraoke: boolean
  isMotionReduced: boolean
}

export function CaptionHistory({ stage, isKaraoke, isMotionReduced }: CaptionHistoryProps) {
  const { lines, type, gap, topInset, height, hiddenHeight } = stage
  const movement = buildRealtimeMotionState(isMotionReduced, {
    initial: { opacity: 0, y: 3 },
    animate: { opacity: 1, y: 0 },
    exit: { opacity: 0, y: -2 },
  })
  // justify-end holds the newest line at the bottom, so what doesn't fit runs over the top edge,
  // where the clip path also cuts off hiddenHeight pixels.
  return (
    <div
      className="absolute inset-x-0 top-0 flex flex-col justify-end overflow-hidden"
      style={{ height, gap, paddingTop: topInset, clipPath: `inset(${hiddenHeight}px 0 0)` }}
    >
      <AnimatePresence initial={false}>
        {lines.map(({ id, rows }, index) => (
          <m.div
            key={id}
            {...movement}
            data-testid="caption-history-line"
            className="flex shrink-0 flex-col saturate-[0.82]"
            style={{ gap: type.rowGap }}
          >
            {rows.map((row) => {
              // The last line has distance 1, not 0: of three lines, index 2 gives 1 and index 0
              // gives 3.
              const color = `rgba(255,255,255,${opacityOf(row, lines.length - index).toFixed(2)})`
              const style = { color, textShadow: '0 1px 2px rgba(0,0,0,0.5)' }
              return <CaptionRow key={row.id} row={row} type={type} isKaraoke={isKaraoke} style={style} />
            })}
          </m.div>
        ))}
      </AnimatePresence>
    </div>
  )
}
