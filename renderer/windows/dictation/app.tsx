/*
 * Shows one of two dictation views inside an error boundary. The mode is first read from the
 * address and may then be changed by the dictation listeners. The boundary's key joins the
 * dictation number from the runtime store with the count of retries, so a change in either drops
 * the old view with its local state and mounts a new one.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { ErrorBoundary } from '@renderer/components/layout/error-boundary'
import { useI18n } from '@renderer/components/text/use-i18n'
import { sentryHelper } from '@renderer/services/crash/sentry-helper'
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { domAnimation, LazyMotion, MotionConfig } from 'motion/react'
import { useState } from 'react'
import { SpotlightDictationApp } from './bar/spotlight-dictation-app'
import { BatchDictationApp } from './batch-dictation-app'
import { useDictationRuntimeData } from './runtime.store'
import { useDictationListeners } from './use-dictation-listeners'

function DictationFallback({ error, onRetry }: { error: unknown; onRetry(): void }) {
  const t = useI18n()
  return (
    <div
      role="alert"
      data-window-shape
      className="flex size-full flex-col items-center justify-center gap-1.5 rounded-xl bg-card text-sm"
    >
      <p>{t(I18nKey.dictation.window.unexpectedError)}</p>
      <p className="max-w-90 truncate text-muted-foreground text-xs">{tryGetErrorMessage(error)}</p>
      <QmButton size="xs" variant="outline" label={I18nKey.common.retry} onClick={onRetry} />
    </div>
  )
}

/**
 * Called by the boundary when a view fails to render. The log gets the message alone, the crash
 * report the error itself.
 */
function reportFailure(error: unknown): void {
  const extra = { error: tryGetErrorMessage(error) }
  OBS_LOGGER.error({ event: 'dictation.window.error-boundary', message: '[DictationErrorBoundary]', extra })
  sentryHelper.captureException(error, { level: 'error', tags: { window: 'dictation', source: 'error-boundary' } })
}

/** A pill beside the text cursor, or a bar with the text as it is spoken. Each dictation gets a fresh one. */
export function App() {
  const [isRealtime, setIsRealtime] = useState(() => new URLSearchParams(location.search).get('mode') === 'realtime')
  // Retrying only has to change the key: from 3-0 to 3-1, say, which clears the failed boundary.
  const [attempt, setAttempt] = useState(0)
  const { dictationNumber } = useDictationRuntimeData()
  // Called outside the boundary, so the listeners live on when a view fails or is replaced.
  useDictationListeners(setIsRealtime)
  // The m elements in the views hold no animation code and would stand still without LazyMotion
  // around them.
  return (
    <MotionConfig reducedMotion="user">
      <LazyMotion features={domAnimation}>
        <ErrorBoundary
          key={`${dictationNumber}-${attempt}`}
          fallback={(error) => <DictationFallback error={error} onRetry={() => setAttempt(attempt + 1)} />}
          onError={reportFailure}
        >
          {isRealtime ? <SpotlightDictationApp /> : <BatchDictationApp />}
        </ErrorBoundary>
      </LazyMotion>
    </MotionConfig>
  )
}
