/*
 * Turns the state of a recording or live session into a small coloured pill. A status leads to a
 * variant and a text key through one table, and the variant leads to its classes through another,
 * so several statuses can share a look. A separate readout shows a capture's frame rate in
 * development.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingStatus } from '@shared/types/enums'
import { Circle, Pause } from 'lucide-react'

export type SessionStatus =
  'idle' | 'selectSource' | 'starting' | 'recording' | 'paused' | 'finishing' | 'stopped' | 'finished' | 'disconnected'

type Variant = 'default' | 'idle' | 'recording' | 'paused' | 'finished' | 'disconnected'

const texts = I18nKey.realtimeApp.status

/**
 * Both tables are complete by type: a new status or variant won't compile until it has an entry.
 * Steps in between, such as starting and finishing, share the default look.
 */
const STATUSES: Record<SessionStatus, { variant: Variant; label: string }> = {
  idle: { variant: 'idle', label: texts.ready },
  selectSource: { variant: 'default', label: texts.selectSource },
  starting: { variant: 'default', label: texts.starting },
  recording: { variant: 'recording', label: texts.inProgress },
  paused: { variant: 'paused', label: texts.paused },
  finishing: { variant: 'default', label: texts.finishing },
  stopped: { variant: 'idle', label: texts.stopped },
  finished: { variant: 'finished', label: texts.finished },
  disconnected: { variant: 'disconnected', label: texts.disconnected },
}

const VARIANT_CLASSES: Record<Variant, string> = {
  default: 'bg-secondary text-secondary-foreground',
  idle: 'bg-muted text-muted-foreground',
  recording: 'bg-info/10 text-info',
  paused: 'bg-warning/10 text-warning',
  finished: 'bg-success/10 text-success',
  disconnected: 'bg-destructive/10 text-destructive',
}

/** @public */
export const getSessionStatusIndicatorStatusClassName = (status: SessionStatus): Variant => STATUSES[status].variant
/** @public */
export const getSessionStatusIndicatorVariantClassName = (variant: Variant): string => VARIANT_CLASSES[variant]

/**
 * A value outside these three gives undefined in spite of the cast. The indicator then falls back
 * on its default, idle.
 */
export const mapRecordingStatusToSessionStatus = (status: RecordingStatus): SessionStatus =>
  ({
    [RecordingStatus.Recording]: 'recording',
    [RecordingStatus.Paused]: 'paused',
    [RecordingStatus.Stopped]: 'stopped',
  })[status] as SessionStatus

interface SessionStatusIndicatorProps {
  status?: SessionStatus
  /** In place of the status's own text. */
  label?: string
  /**
   * Already formatted. An empty text or "00:00" is not drawn, even when showDuration is true.
   */
  duration?: string
  /** While it runs, is paused or has finished, unless said otherwise. */
  showDuration?: boolean
  /**
   * Merged last, so it can override the classes of the variant.
   */
  className?: string
  testId?: string
}

/** How a recording or live session is getting on, in one line. */
export function SessionStatusIndicator(props: SessionStatusIndicatorProps) {
  const { status = 'idle', duration = '00:00' } = props
  const t = useI18n()
  const { variant, label } = STATUSES[status]
  // An explicit false wins over the status, since ?? only steps in when nothing was given. Without
  // it, "paused" shows its time and "stopped" doesn't.
  const isDurationWanted = props.showDuration ?? ['recording', 'paused', 'finished'].includes(status)
  // Prefix for the test ids of the inner parts. They stay the same whatever testId the caller sets
  // on the pill.
  const id = 'session-status-indicator'
  // data-show-duration tells whether a time is wanted, not whether one is visible: it is true for
  // a recording that still stands at "00:00".
  return (
    <span
      role="status"
      data-testid={props.testId}
      data-show-duration={isDurationWanted}
      className={cn(
        'inline-flex h-6 shrink-0 items-center gap-1.5 whitespace-nowrap rounded-full px-2.5 font-medium text-xs',
        VARIANT_CLASSES[variant],
        props.className,
      )}
    >
      {variant === 'recording' && (
        <Circle size={8} data-testid={`${id}-recording`} className="fill-current motion-safe:animate-pulse" />
      )}
      {variant === 'paused' && <Pause size={10} data-testid={`${id}-paused`} className="fill-current" />}
      {props.label ?? t(label)}
      {isDurationWanted && duration && duration !== '00:00' && (
        <>
          <span aria-hidden>·</span>
          {/* A reader would speak every second of it. */}
          <span aria-hidden data-testid={`${id}-duration`} className="tabular-nums">
            {duration}
          </span>
        </>
      )}
    </span>
  )
}

interface DevCaptureFrameRateProps {
  /**
   * Null as long as there is no rate to show.
   */
  fps: number | null
  className?: string
  testId?: string
}

/** For developers only: the rate that a screen capture really delivers. */
export function DevCaptureFrameRate({ fps, className, testId }: DevCaptureFrameRateProps) {
  // NaN and infinity are dropped as well, but 0 is a real reading and is shown.
  if (!CONFIG.isDev || fps === null || !Number.isFinite(fps)) return null
  // Whole rates stay whole, others get one decimal: 30 reads "30", 23.456 reads "23.5" and 29.97
  // reads "30.0".
  return (
    <span data-testid={testId} className={cn('text-muted-foreground text-xs tabular-nums', className)}>
      FPS {Number.isInteger(fps) ? fps : fps.toFixed(1)}
    </span>
  )
}
