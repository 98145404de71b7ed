/*
 * Turns the state of dictation into status rows. `useDictationStatus` boils several flags down to
 * one descriptor, the banner decides whether that is worth showing, and `StatusRow` draws it; the
 * warning and the running row use the same `StatusRow` with fixed texts. Nothing here keeps state:
 * callers pass in what they read from the stores.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus } from '@shared/types/enums'
import { LoaderCircle, type LucideIcon, Mic, MicOff, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

const texts = I18nKey.dictation.status

interface StatusInput {
  isEnabled: boolean
  runningStatus: RunningStatus
  engineStarting: boolean
  pendingConfigApply: boolean
  isVoiceProcessing: boolean
}

interface StatusDescriptor {
  state: 'disabled' | 'starting' | 'recording' | 'ready-pending' | 'ready' | 'error' | 'idle'
  text: string
  tone: Tone
  icon: LucideIcon
  iconClassName?: string
}

/**
 * The `Tone` type is taken from these keys, so a new tone needs only an entry here.
 */
const TONES = {
  muted: 'text-muted-foreground',
  info: 'bg-info/10 text-info',
  success: 'bg-success/10 text-success',
  warning: 'bg-warning/10 text-warning',
  destructive: 'bg-destructive/10 text-destructive',
}
type Tone = keyof typeof TONES

/** The first that holds says how dictation is doing. */
export function useDictationStatus(input: StatusInput): StatusDescriptor {
  const { isEnabled, runningStatus, engineStarting, pendingConfigApply, isVoiceProcessing } = input
  if (!isEnabled) return { state: 'disabled', text: texts.disabled, tone: 'muted', icon: MicOff }
  // Placed before the running status, so a start hides whatever that still says, an old error
  // included.
  if (engineStarting) {
    return { state: 'starting', text: texts.starting, tone: 'info', icon: LoaderCircle, iconClassName: 'animate-spin' }
  }
  // Speech still being processed counts as recording: Paused with `isVoiceProcessing` gives
  // 'recording', not 'ready'.
  if (runningStatus === RunningStatus.Running || isVoiceProcessing) {
    return { state: 'recording', text: texts.recording, tone: 'success', icon: Mic, iconClassName: 'animate-pulse' }
  }
  if (runningStatus === RunningStatus.Paused) {
    // Waiting changes show only in this state; while recording or after an error the flag has no
    // effect on the result.
    return pendingConfigApply
      ? { state: 'ready-pending', text: texts.readyWithPending, tone: 'warning', icon: Mic }
      : { state: 'ready', text: texts.ready, tone: 'success', icon: Mic }
  }
  if (runningStatus === RunningStatus.Error) {
    return { state: 'error', text: texts.error, tone: 'destructive', icon: MicOff }
  }
  // What is left once the cases above are ruled out, such as Closed.
  return { state: 'idle', text: texts.idle, tone: 'muted', icon: Mic }
}

interface StatusRowProps {
  tone: Tone
  icon: ReactNode
  text: string
  className?: string
  children?: ReactNode
}

/**
 * `text` goes through `t`, so callers pass a key. The destructive tone gets the role `alert`,
 * which screen readers announce at once; `status` waits for a pause.
 */
export function StatusRow({ tone, icon, text, className, children }: StatusRowProps) {
  const t = useI18n()
  return (
    <div
      role={tone === 'destructive' ? 'alert' : 'status'}
      className={cn(
        'flex min-h-9 shrink-0 items-center gap-2.5 rounded-lg px-3 py-1.5 text-sm',
        TONES[tone],
        className,
      )}
    >
      {icon}
      <span className="min-w-0 flex-1">{t(text)}</span>
      {children}
    </div>
  )
}

interface BannerProps extends StatusInput {
  className?: string
  showPendingNotice?: boolean
}

/** Shows only what passes: a start, a change that waits, speech that becomes text. */
export function DictationStatusBanner({ className, showPendingNotice = true, ...input }: BannerProps) {
  // Cleared before the status is worked out, so a suppressed notice neither keeps the banner up
  // nor gives the 'ready-pending' text and dot. If waiting changes are all there is and
  // `showPendingNotice` is false, nothing is drawn.
  const pendingConfigApply = input.pendingConfigApply && showPendingNotice
  const { state, text, tone, icon: Icon, iconClassName } = useDictationStatus({ ...input, pendingConfigApply })
  // Plain ready, idle and error states end here. The return comes after the hook call because
  // hooks must run on every render.
  if (!input.engineStarting && !pendingConfigApply && !input.isVoiceProcessing) return null
  const icon = (
    <span className="relative shrink-0">
      <Icon size={16} className={iconClassName} />
      {state === 'ready-pending' && (
        <span className="absolute -top-0.5 -right-0.5 size-1.5 animate-pulse rounded-full bg-current" />
      )}
    </span>
  )
  return <StatusRow {...{ tone, text, className, icon }} />
}

interface ConfigWarningProps {
  isRunning: boolean
  hasPendingChanges: boolean
  onApply?: () => unknown
  isApplying?: boolean
  className?: string
}

/**
 * Needs both flags: with dictation closed there is nothing running on old settings. Without
 * `onApply` the row is only a text; with it, `isApplying` both locks the button and changes its
 * label to a request to wait.
 */
export function DictationConfigWarning(props: ConfigWarningProps) {
  const { isRunning, hasPendingChanges, onApply, isApplying = false, className } = props
  if (!isRunning || !hasPendingChanges) return null
  const { configPendingWarning, configPendingWarningAction } = I18nKey.settings.dictation
  return (
    <StatusRow
      tone="warning"
      icon={<TriangleAlert size={16} className="shrink-0" />}
      text={configPendingWarning}
      className={className}
    >
      {onApply && (
        <QmButton
          size="xs"
          variant="secondary"
          disabled={isApplying}
          label={isApplying ? I18nKey.dictationStatus.actions.WAIT_FOR_PROCESSING : configPendingWarningAction}
          onClick={onApply}
        />
      )}
    </StatusRow>
  )
}

/**
 * Returns null when not running, which lets a parent with `empty:hidden` collapse.
 */
export function DictationRunningStatus({ isRunning, className }: { isRunning: boolean; className?: string }) {
  if (!isRunning) return null
  const dot = <span className="mx-1 size-2 shrink-0 animate-pulse rounded-full bg-current" />
  return <StatusRow tone="success" icon={dot} text={I18nKey.settings.dictation.runningStatus} className={className} />
}
