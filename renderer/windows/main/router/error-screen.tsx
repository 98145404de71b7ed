/*
 * Shows a failed page or a failed layout, and lets the user report the error, copy its diagnostics
 * or reload. The error boundaries call onError for the record and draw one of the two components,
 * the larger of which wraps the smaller in a window frame. Reporting and copying run from button
 * clicks, where a rejection ends in one general error notice.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { WindowsTitleBar } from '@renderer/components/layout/windows-title-bar'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { sentryHelper } from '@renderer/services/crash/sentry-helper'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import { TriangleAlert } from 'lucide-react'
import type { ErrorInfo } from 'react'

/**
 * Imported on demand, so its code is loaded only once somebody reports or copies. A failed import
 * rejects and reaches the catch of the button.
 */
const loadCrashEscape = () => import('@renderer/services/crash/crash-escape')
const sayItFailed = () => sendError(I18nKey.error.somethingWentWrong)

async function reportBug(): Promise<void> {
  // A truthy answer from the form ends the matter. Otherwise the support page is tried, and the
  // failure notice appears only if that does not open either.
  if (await sentryHelper.showReportForm()) return
  const { openSupportPage } = await loadCrashEscape()
  if (!(await openSupportPage())) sayItFailed()
}

async function copyDiagnostics(error: unknown): Promise<void> {
  const { buildCrashDiagnosticsText, copyTextWithFallback } = await loadCrashEscape()
  await copyTextWithFallback(await buildCrashDiagnosticsText({ scope: 'renderer.error-boundary', error }))
  // Reached only after the copy has resolved, so the user is not told of success when building or
  // copying the text failed.
  sendSuccess(I18nKey.success.copySuccess, { variant: 'hud' })
}

export function onError(error: unknown, info: ErrorInfo): void {
  // The log entry is written in packaged builds only, while captureException below is called in
  // both cases.
  if (CONFIG.isPacked) {
    const extra = { error: JSON.stringify(serializeErrorForLog(error)), info, errMsg: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'window.error-boundary', extra })
  }
  sentryHelper.captureException(error)
}

/** Takes the place of one page; the rest of the window goes on. */
export function PageFailure({ error }: { error: unknown }) {
  const t = useI18n()
  // Without a working report channel or a website address the report button is left out, as it
  // would lead nowhere.
  const hasSomebodyToTell = sentryHelper.canReport() || Boolean(BUILD.websiteUrl)
  return (
    <div role="alert" className="m-auto flex w-full max-w-xl flex-col items-center gap-4 px-8 pb-16 text-center">
      <TriangleAlert size={32} className="text-destructive" />
      <h1 className="text-balance font-semibold text-lg">{t(I18nKey.error.somethingFailed)}</h1>
      <pre className="wrap-anywhere max-h-48 w-full overflow-auto whitespace-pre-wrap rounded-lg bg-muted p-3 text-destructive text-xs">
        {t(tryGetErrorMessage(error))}
      </pre>
      <div className="flex gap-2">
        {hasSomebodyToTell && (
          <QmButton
            variant="outline"
            label={I18nKey.common.reportABug}
            onClick={() => reportBug().catch(sayItFailed)}
          />
        )}
        <QmButton
          variant="outline"
          label={I18nKey.common.copy}
          onClick={() => copyDiagnostics(error).catch(sayItFailed)}
        />
        <QmButton label={I18nKey.common.refresh} onClick={() => location.reload()} />
      </div>
    </div>
  )
}

/** Takes the place of the whole layout, so it brings its own means to move and close the window. */
export function FallbackRender({ error }: { error: unknown }) {
  return (
    <div className="flex h-screen flex-col">
      <header data-dragable className="flex h-10 shrink-0 items-center justify-end px-1.5">
        <WindowsTitleBar />
      </header>
      <main className="flex flex-1">
        <PageFailure error={error} />
      </main>
    </div>
  )
}
