/*
 * Runs a click action and reports its outcome in a second tooltip anchored to the button. One
 * `status` state drives both tooltips: a finished action sets it, a timer hides it, and a shorter
 * timer clears it. The hover tooltip stays disabled until it is cleared.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { Check, X } from 'lucide-react'
import { type MouseEvent, useEffect, useState } from 'react'
import { Tooltip, TooltipContent, type TooltipSide, TooltipTrigger } from '../overlay/tooltip'
import { useI18n } from '../text/use-i18n'
import { QmButton } from './qm-button'
import type { QmTooltipButtonProps } from './qm-tooltip-button'

const HOVER_DELAY_MS = 100
/** Lets the status fade out before the hover tooltip may take its place. */
const HOVER_PAUSE_MS = 150

export interface StatusResult {
  type: 'success' | 'error'
  message?: string
}

/**
 * A message may be missing or undefined, but one of another type disqualifies the object: `{ type:
 * 'error', message: 42 }` is no status.
 */
export function isStatusObject(value: unknown): value is StatusResult {
  if (typeof value !== 'object' || value === null || !('type' in value)) return false
  const hasText = !('message' in value) || value.message === undefined || typeof value.message === 'string'
  return (value.type === 'success' || value.type === 'error') && hasText
}

interface StatusButtonProps extends QmTooltipButtonProps {
  statusPosition?: TooltipSide
  /** In milliseconds. */
  statusDuration?: number
}

/** Runs its action and then says beside itself how that went: the `StatusResult` answered, or success unless it threw. */
export function StatusButton(props: StatusButtonProps) {
  const { tooltip, side, isPortal, statusPosition = 'top', statusDuration = 2000, onClick, ...button } = props
  const t = useI18n()
  const [status, setStatus] = useState<StatusResult & { anchor: Element; isShown: boolean }>()

  useEffect(() => {
    if (!status) return
    // Hiding sets a new status, which runs this effect again for the second phase. By default that
    // is 2000 ms shown and 150 ms fading, with the message kept until the end. A new outcome
    // clears the running timer and starts over.
    const timer = status.isShown
      ? setTimeout(() => setStatus({ ...status, isShown: false }), statusDuration)
      : setTimeout(() => setStatus(undefined), HOVER_PAUSE_MS)
    return () => clearTimeout(timer)
  }, [status, statusDuration])

  async function run(event: MouseEvent<HTMLButtonElement>) {
    // Read before the `await`, because React resets `currentTarget` once the handler has returned.
    const shown = { anchor: event.currentTarget, isShown: true }
    try {
      // `QmButton` awaits the promise of `run`, so it is busy for as long as this takes. A
      // synchronous throw and a rejection both end in the `catch`.
      const answer = await onClick?.(event)
      setStatus({ ...(isStatusObject(answer) ? answer : { type: 'success' }), ...shown })
    } catch {
      setStatus({ type: 'error', ...shown })
    }
  }

  const hint = tooltip ? t(tooltip) : undefined
  const hasFailed = status?.type === 'error'
  const Mark = hasFailed ? X : Check
  return (
    <>
      <Tooltip disabled={!hint || status !== undefined}>
        <TooltipTrigger
          delay={HOVER_DELAY_MS}
          render={<QmButton aria-description={hint} {...button} onClick={run} />}
        />
        <TooltipContent side={side} isPortal={isPortal}>
          <p>{hint}</p>
        </TooltipContent>
      </Tooltip>
      <Tooltip open={status?.isShown ?? false}>
        <TooltipContent
          role="alert"
          anchor={status?.anchor}
          side={statusPosition}
          isPortal={isPortal}
          className={cn('flex items-center gap-1.5', hasFailed ? 'bg-destructive' : 'bg-success')}
        >
          <Mark size={14} />
          {t(status?.message || (hasFailed ? I18nKey.error.pleaseTryAgain : I18nKey.success.operationSuccess))}
        </TooltipContent>
      </Tooltip>
    </>
  )
}
