import { getDurationByMillis } from '@renderer/utils/date'
import { resolveRealtimeSegmentKey } from '@shared/live/session-content'
import type { Segment } from '@shared/types/segment'
import { AnimatePresence, domAnimation, LazyMotion, m, useReducedMotion } from 'motion/react'
import { memo, useEffect, useRef, useState } from 'react'
import { TranslationLoadingIndicator } from '../session/live-text'
import { buildRealtimeMotionState, getRealtimeMotionTuning, type RealtimeMotionProfile } from '../session/motion'

interface TranscriptFeedProps {
  transcribes: Segment[]
  /** By segment key, as the list of those on their way. */
  translationMap: Record<string, string>
  pendingTranslationIds: string[]
  isTranslationEnabled: boolean
  /** Each line then has its place in the recording. */
  showTimes?: boolean
  motionProfile?: RealtimeMotionProfile
}

/** Lines that come together, as when a long session is opened again, move only at the end. */
const MOVING_LINES = 20

interface LineProps {
  segment: Segment
  translation?: string
  isLoading: boolean
  showTimes: boolean
}

interface MovingLineProps extends LineProps {
  motionProfile?: RealtimeMotionProfile
}

const LINE_CLASS = 'relative select-text border-primary/25 border-l-2 py-1 pr-2 pl-3'
const TRANSLATION_CLASS = 'whitespace-pre-wrap break-words pt-0.5 text-muted-foreground text-sm'

const LineText = ({ segment, isLoading, showTimes }: LineProps) => (
  <>
    {showTimes && (
      <time className="mr-2 text-muted-foreground text-xs tabular-nums">{getDurationByMillis(segment.start * 10)}</time>
    )}
    {isLoading && <TranslationLoadingIndicator tone="muted" />}
    <span className="whitespace-pre-wrap break-words leading-relaxed">{segment.text}</span>
  </>
)

function MovingLine({ motionProfile, ...line }: MovingLineProps) {
  const isReduced = useReducedMotion() ?? false
  const tuning = getRealtimeMotionTuning(motionProfile)
  const entrance = buildRealtimeMotionState(isReduced, {
    initial: { opacity: tuning.segmentEnterOpacity, y: tuning.segmentEnterYOffset },
    animate: { opacity: 1, y: 0 },
    exit: {},
  })
  const wash = buildRealtimeMotionState(isReduced, {
    initial: { opacity: tuning.segmentWashAlpha },
    animate: { opacity: 0 },
    exit: {},
    duration: 0.8,
  })
  const below = buildRealtimeMotionState(isReduced, {
    initial: { opacity: 0, y: 4 },
    animate: { opacity: 1, y: 0 },
    exit: { opacity: 0, y: -2 },
  })
  return (
    <m.div {...entrance} className={LINE_CLASS}>
      <m.span {...wash} aria-hidden className="pointer-events-none absolute inset-0 rounded-r-md bg-primary/15" />
      <LineText {...line} />
      <AnimatePresence initial={false}>
        {line.translation && (
          <m.p {...below} className={TRANSLATION_CLASS}>
            {line.translation}
          </m.p>
        )}
      </AnimatePresence>
    </m.div>
  )
}

/** It stays as it began: an element that is replaced would be read out once more. */
const Line = memo(function Line({ moves, motionProfile, ...line }: MovingLineProps & { moves: boolean }) {
  const [isMoving] = useState(moves)
  if (isMoving) return <MovingLine {...line} motionProfile={motionProfile} />
  return (
    <div className={LINE_CLASS}>
      <LineText {...line} />
      {line.translation && <p className={TRANSLATION_CLASS}>{line.translation}</p>}
    </div>
  )
})

/** What has been said in a live session, oldest first. After hours there are thousands of lines, so only new ones are drawn. */
export const RealtimeTranscriptFeed = memo(function RealtimeTranscriptFeed(props: TranscriptFeedProps) {
  const { transcribes, translationMap, pendingTranslationIds, isTranslationEnabled } = props
  const pending = new Set(isTranslationEnabled ? pendingTranslationIds : [])
  const hasShown = useRef(false)
  useEffect(() => {
    hasShown.current = true
  }, [])
  return (
    <LazyMotion features={domAnimation}>
      <div role="log" aria-live="polite" aria-relevant="additions text" className="flex flex-col gap-2">
        {transcribes.map((segment, index) => {
          const key = resolveRealtimeSegmentKey(segment)
          return (
            <Line
              key={key}
              moves={hasShown.current && index >= transcribes.length - MOVING_LINES}
              segment={segment}
              translation={isTranslationEnabled ? translationMap[key] : undefined}
              isLoading={pending.has(key)}
              showTimes={props.showTimes ?? false}
              motionProfile={props.motionProfile}
            />
          )
        })}
      </div>
    </LazyMotion>
  )
})
