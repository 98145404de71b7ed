/*
 * Draws the ring at the heart of the benchmark screen, with the start button, the percentage or
 * the score in its middle. PerformanceBenchmarkRadialStatus derives the fill and size from the
 * step and hands the bounded progress on to Centre, which chooses the content. No state is kept
 * here: what is shown comes from the props, and a start is reported through onStart.
 */
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { RingProgress } from '@renderer/components/display/ring-progress'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { BenchmarkFlow } from '../run/use-benchmark-flow'
import './radial-status.css'

/**
 * The ring is laid out at this size in every step and only scaled for the result, by 158 / 236 or
 * about 0.67. The outer box is given the final size itself, because a CSS transform does not
 * change the room an element takes up.
 */
const SIZE = 236
const SIZE_WITH_RESULT = 158

const { modal, radial, startPage } = I18nKey.performanceBenchmark

interface RadialStatusProps
  extends Pick<BenchmarkFlow, 'step' | 'error' | 'progress' | 'statusLabel' | 'canStart' | 'isInitializing'> {
  /**
   * May be missing even in the result step; the number then reads '--' and the status label stands
   * below it.
   */
  score?: { score: number; label: string }
  onStart: () => unknown
}

/**
 * Expects progress already bounded to 0 to 100, as the ring's component passes it.
 */
function Centre({ step, progress, statusLabel, canStart, isInitializing, score, onStart }: RadialStatusProps) {
  const t = useI18n()
  const checking = t(modal.footer.assetsChecking)
  if (step === 'start') {
    // During initialization there is no button at all. Afterwards it is drawn but stays disabled,
    // still with the checking text, until canStart is true.
    if (isInitializing) {
      return (
        <span role="status" className="flex flex-col items-center gap-2 text-muted-foreground text-sm">
          <LoadingSpinner />
          {checking}
        </span>
      )
    }
    return (
      <button
        type="button"
        disabled={!canStart}
        onClick={onStart}
        className="qm-motion-highlight size-37.5 rounded-full bg-primary font-semibold text-lg text-primary-foreground hover:bg-primary/90 disabled:bg-muted disabled:text-muted-foreground"
      >
        {canStart ? t(radial.start) : checking}
      </button>
    )
  }
  const isRunning = step === 'running'
  // The || operator is meant here: a blank label counts as missing too, so a running label of
  // spaces gives way to the general title. The score below uses ?? instead, so that a score of 0
  // is shown and not replaced by '--'.
  const label = isRunning ? statusLabel.trim() || t(radial.runningTitle) : score?.label || statusLabel
  return (
    <span role="status" className="flex w-37.5 flex-col items-center gap-1 text-center">
      {/* The ring with the result is drawn smaller, and its texts with it. */}
      <span className={cn('font-semibold tabular-nums', isRunning ? 'text-4xl' : 'text-6xl')}>
        {isRunning ? `${Math.round(progress)}%` : (score?.score ?? '--')}
      </span>
      <span className={cn('line-clamp-3 text-muted-foreground', isRunning ? 'text-xs' : 'text-lg leading-tight')}>
        {label}
      </span>
    </span>
  )
}

/** The ring that holds the start button, then the progress, and at last the score. */
export function PerformanceBenchmarkRadialStatus(props: RadialStatusProps) {
  const t = useI18n()
  const { step } = props
  // A result fills the ring whatever the flow last reported. Other values are bounded, so 104
  // becomes 100 and -3 becomes 0.
  const progress = step === 'result' ? 100 : Math.max(0, Math.min(100, props.progress))
  const size = step === 'result' ? SIZE_WITH_RESULT : SIZE
  // The result step also lands on the start texts, but they are not drawn then.
  const texts =
    step === 'running'
      ? { title: radial.runningTitle, description: radial.runningDescription }
      : { title: startPage.title, description: startPage.description }
  return (
    <div className="flex flex-col items-center gap-6">
      <div className="relative transition-[width,height] duration-700" style={{ width: size, height: size }}>
        <div
          className="absolute top-0 left-0 origin-top-left transition-transform duration-700"
          style={{ transform: `scale(${size / SIZE})` }}
        >
          {step === 'running' && (
            <span aria-hidden="true">
              <span className="benchmark-pulse">
                <i />
                <i />
              </span>
              <span className="benchmark-particles">
                <i />
                <i />
                <i />
              </span>
            </span>
          )}
          <RingProgress value={progress} size={SIZE} thickness={12} label={<Centre {...props} progress={progress} />} />
        </div>
      </div>
      {/* What stopped a run, the banner tells. */}
      {step !== 'result' && !(step === 'running' && props.error) && (
        <div className="max-w-md space-y-1.5 text-center">
          <h2 className="font-semibold text-lg">{t(texts.title)}</h2>
          <p className="text-balance text-muted-foreground text-sm leading-relaxed">{t(texts.description)}</p>
        </div>
      )}
    </div>
  )
}
