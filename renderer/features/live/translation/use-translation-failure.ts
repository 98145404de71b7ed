/*
 * Turns the translation outcomes that the main process sends into one flag for a live source, and
 * notifies the user of failures. Results set or clear the flag, while errors set it and are also
 * reported. Both are first matched against the scope and the current configuration key. A change
 * of scope, switch or configuration clears the flag and the memory of what was reported.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { formatDetailedErrorMessage } from '@renderer/features/downloads/center/error-texts'
import { useListenManyIPC } from '@renderer/ipc/listen'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { sendError } from '@renderer/utils/notification'
import { type RealtimeTranslationFailure, TRANSLATION_SCOPES, type TranslationScope } from '@shared/translation/live'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { useEffect, useRef, useState } from 'react'
import { useRealtimeTranslationConfigKey } from './translation-policy'

/** Whether the last sentences of this source stayed without a translation. Each distinct failure is reported once. */
export function useTranslationFailure(scope: LiveScope, enabled: boolean): boolean {
  const configKey = useRealtimeTranslationConfigKey()
  const [hasFailed, setHasFailed] = useState(false)
  // Holds just the latest fingerprint, and as a ref it causes no redraw. Failures A, A, B, A are
  // reported three times.
  const reported = useRef<string>(undefined)

  useEffect(() => {
    reported.current = undefined
    setHasFailed(false)
  }, [scope, enabled, configKey])

  /** Outcomes of earlier settings still come in after a change. */
  const isCurrent = (outcome: { scope: TranslationScope; configKey?: string }) =>
    outcome.scope === TRANSLATION_SCOPES[scope] && (outcome.configKey ?? configKey) === configKey

  function report({ errorMessage, errorDetails, errorFingerprint }: RealtimeTranslationFailure): void {
    // Without details the message 'm' becomes 'm:'.
    const fingerprint = errorFingerprint ?? `${errorMessage}:${errorDetails ?? ''}`
    if (reported.current === fingerprint) return
    reported.current = fingerprint
    const proxyEnabled = useDownloadConfigStore.getState().proxy.enabled
    sendError(formatDetailedErrorMessage(i18nT, { message: errorMessage, details: errorDetails }, { proxyEnabled }))
  }

  useListenManyIPC(
    () => ({
      [IpcMainSendType.RealtimeTranslationResult]: (result) => {
        if (isCurrent(result)) setHasFailed(result.failedIds.length > 0)
      },
      [IpcMainSendType.RealtimeTranslationError]: (failure) => {
        // A late failure must not notify a user who has switched translation off. Results need no
        // such check, since the return value masks the flag.
        if (!enabled || !isCurrent(failure)) return
        setHasFailed(true)
        report(failure)
      },
    }),
    [],
    [IpcMainSendType.RealtimeTranslationResult, IpcMainSendType.RealtimeTranslationError],
  )
  return enabled && hasFailed
}
