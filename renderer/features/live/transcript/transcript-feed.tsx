import { cn } from '@renderer/utils/cn'
import { getDurationByMillis } from '@renderer/utils/date'
import { resolveRealtimeSegmentKey } from '@shared/live/session-content'
import type { Segment } from '@shared/types/segment'
import { type CSSProperties, memo, useEffect, useRef, useState } from 'react'
import { TranslationLoadingIndicator } from '../session/live-text'
import { getRealtimeMotionTuning, type RealtimeMotionProfile } from '../session/motion'
import './transcript-feed.css'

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

/** It stays as it began: an element that is replaced would be read out once more. */
const Line = memo(function Line({ moves, ...line }: LineProps & { moves: boolean }) {
  const [isMoving] = useState(moves)
  return (
    <div className={cn(LINE_CLASS, isMoving && 'live-line-enter')}>
      <LineText {...line} />
      {line.translation && (
        <p className={cn(TRANSLATION_CLASS, isMoving && 'live-translation-enter')}>{line.translation}</p>
      )}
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
  const tuning = getRealtimeMotionTuning(props.motionProfile)
  const motion = {
    '--enter-opacity': tuning.segmentEnterOpacity,
    '--enter-y': `${tuning.segmentEnterYOffset}px`,
    '--wash': `${tuning.segmentWashAlpha * 15}%`,
  } as CSSProperties
  return (
    <div role="log" aria-live="polite" aria-relevant="additions text" className="flex flex-col gap-2" style={motion}>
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
          />
        )
      })}
    </div>
  )
})
