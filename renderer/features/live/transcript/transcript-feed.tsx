import { getDurationByMillis } from '@renderer/utils/date'
import { resolveRealtimeSegmentKey } from '@shared/realtime/session-content'
import type { Segment } from '@shared/types/segment'
import { AnimatePresence, domAnimation, LazyMotion, m, useReducedMotion } from 'motion/react'
import { memo } from 'react'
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

interface LineProps {
  segment: Segment
  translation?: string
  isLoading: boolean
  showTimes: boolean
  motionProfile?: RealtimeMotionProfile
}

const Line = memo(function Line({ segment, translation, isLoading, showTimes, motionProfile }: LineProps) {
  const isReduced = useReducedMotion() ?? false
  const tuning = getRealtimeMotionTuning(motionProfile)
  const line = buildRealtimeMotionState(isReduced, {
    initial: { opacity: tuning.segmentEnterOpacity, y: tuning.segmentEnterYOffset },
    animate: { opacity: 1, y: 0 },
    exit: { opacity: 0, y: tuning.segmentExitYOffset },
  })
  const wash = buildRealtimeMotionState(isReduced, {
    initial: { opacity: tuning.segmentWashAlpha },
    animate: { opacity: 0 },
    exit: { opacity: 0 },
    duration: 0.8,
  })
  const below = buildRealtimeMotionState(isReduced, {
    initial: { opacity: 0, y: 4 },
    animate: { opacity: 1, y: 0 },
    exit: { opacity: 0, y: -2 },
  })
  return (
    <m.div {...line} className="relative select-text border-primary/25 border-l-2 py-1 pr-2 pl-3">
      <m.span {...wash} aria-hidden className="pointer-events-none absolute inset-0 rounded-r-md bg-primary/15" />
      {showTimes && (
        <time className="mr-2 text-muted-foreground text-xs tabular-nums">
          {getDurationByMillis(segment.start * 10)}
        </time>
      )}
      {isLoading && <TranslationLoadingIndicator tone="muted" />}
      <span className="whitespace-pre-wrap break-words leading-relaxed">{segment.text}</span>
      <AnimatePresence initial={false}>
        {translation && (
          <m.p {...below} className="whitespace-pre-wrap break-words pt-0.5 text-muted-foreground text-sm">
            {translation}
          </m.p>
        )}
      </AnimatePresence>
    </m.div>
  )
})

/** What has been said in a live session, oldest first. */
export const RealtimeTranscriptFeed = memo(function RealtimeTranscriptFeed(props: TranscriptFeedProps) {
  const { transcribes, translationMap, pendingTranslationIds, isTranslationEnabled } = props
  const pending = new Set(isTranslationEnabled ? pendingTranslationIds : [])
  return (
    <LazyMotion features={domAnimation}>
      <div role="log" aria-live="polite" aria-relevant="additions text" className="flex flex-col gap-2">
        <AnimatePresence initial={false}>
          {transcribes.map((segment) => {
            const key = resolveRealtimeSegmentKey(segment)
            return (
              <Line
                key={key}
                segment={segment}
                translation={isTranslationEnabled ? translationMap[key] : undefined}
                isLoading={pending.has(key)}
                showTimes={props.showTimes ?? false}
                motionProfile={props.motionProfile}
              />
            )
          })}
        </AnimatePresence>
      </div>
    </LazyMotion>
  )
})
