/*
 * Shows the installed and latest version of the downloader and runs its installation or update.
 * The dialog only starts the work: progress, end and failure arrive as events from the main
 * process, whose handlers write to the shared store, and the views read from there. Because of
 * this the dialog can be closed and opened again halfway without losing its place. The store's
 * busy flags decide between the version list with its start button and the progress view.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Progress } from '@renderer/components/display/progress'
import { i18nT, useI18n } from '@renderer/components/text/use-i18n'
import { formatDetailedErrorMessage } from '@renderer/features/downloads/center/error-texts'
import { type HandlerMap, useListenManyIPC } from '@renderer/ipc/listen'
import { useYtDlpActionsSelector, useYtDlpDataSelector, useYtDlpStore } from '@renderer/store/ytdlp.store'
import { useDownloadProgress } from '@renderer/utils/download-progress'
import { sendError, sendInfo, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { YtDlpErrorEvent } from '@shared/link/downloader'
import type { DownloadProgress } from '@shared/types/download'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect } from 'react'

const { settings: TEXTS, progress: PROGRESS } = I18nKey.linkTranscription

const titleOf = (mode: 'install' | 'update') => (mode === 'update' ? TEXTS.updateEngine : TEXTS.downloadEngine)

/**
 * Taken from the store once, outside React, so that the handlers below can be one constant object
 * that does not depend on any render.
 */
const { actions } = useYtDlpStore.getState()

/** The installation goes on without the dialog, and so does its end. */
const INSTALLATION_EVENTS: HandlerMap = {
  [IpcMainSendType.YtDlpDownloadProgress]: (progress: DownloadProgress) => actions.setProgress(progress),
  async [IpcMainSendType.YtDlpDownloadFinish]() {
    // Set before the status is loaded, so that the view says it is processing, at 100%, during
    // that wait.
    actions.markProcessing()
    actions.setProgress(100)
    try {
      // Success is told only after the new status is in. If loading it fails, the message is
      // skipped, but the finally block still ends the installation; otherwise the dialog would
      // stay busy.
      await actions.loadStatus()
      sendSuccess(TEXTS.engineReady, { variant: 'hud' })
    } finally {
      actions.endInstallation()
    }
  },
  // The busy state ends first, which brings the start button back for another try. The text uses
  // i18nT because no hook can be called out here.
  [IpcMainSendType.YtDlpError](failure: YtDlpErrorEvent) {
    actions.endInstallation()
    sendError(formatDetailedErrorMessage(i18nT, failure))
  },
}

function Versions() {
  const t = useI18n()
  const { status, isCheckingUpdates } = useYtDlpDataSelector()
  const checking = t(TEXTS.checking)
  // Three cases: no status yet leaves undefined, which is shown as checking or '-'; an installed
  // engine without a known version gives '-'; a missing engine gets its own text.
  const installed = status
    ? status.installed
      ? status.installedVersion || '-'
      : t(TEXTS.engineNotInstalled)
    : undefined
  return (
    <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-sm">
      <dt className="text-muted-foreground">{t(TEXTS.installedVersion)}</dt>
      <dd className="tabular-nums">{installed ?? (isCheckingUpdates ? checking : '-')}</dd>
      <dt className="text-muted-foreground">{t(TEXTS.latestVersion)}</dt>
      <dd className="tabular-nums">{status?.latestVersion || (isCheckingUpdates ? checking : '-')}</dd>
    </dl>
  )
}

function InstallationProgress() {
  const t = useI18n()
  const { isProcessing, phase, progress, progressData } = useYtDlpDataSelector()
  const { formattedData: data } = useDownloadProgress(progressData)

  // The order matters: processing outranks the numbers, and a progress of 0 still counts as
  // preparing whatever the phase says.
  function describe() {
    if (isProcessing) return t(I18nKey.common.processing)
    if (phase === 'preparing' || progress === 0) return t(PROGRESS.preparingDownload)
    // Either a known total or some bytes already received will do, so a download of unknown length
    // can still show its size.
    const hasSize = data?.hasTotalBytes || Boolean(progressData?.downloadedBytes)
    const details = [
      hasSize && data?.downloadedWithTotal,
      data?.hasSpeed && data.speed,
      data?.hasEstimatedTime && data.remainingTime,
    ]
    // Parts that are not known are false or empty and drop out, so size and remaining time without
    // a speed are joined by a single dot. If none is known, the plain downloading text stands in.
    return details.filter(Boolean).join(' · ') || t(PROGRESS.downloading)
  }

  const activity = describe()
  const percentage = isProcessing ? 100 : progress
  return (
    <>
      <p className="text-sm tabular-nums">{activity}</p>
      <div className="flex items-center gap-3">
        <Progress value={percentage} aria-label={activity} className="flex-1" />
        <span className="w-10 text-right text-xs tabular-nums">{percentage}%</span>
      </div>
      <p className="text-muted-foreground text-xs">{t(TEXTS.engineUpdatePleaseWait)}</p>
    </>
  )
}

/** Installs and updates the program that fetches links. Always mounted, since it also hears how that ends. */
export function DownloaderDialog() {
  const { opened, mode, isDownloading, isProcessing, status } = useYtDlpDataSelector()
  const { refreshStatus, startDownload, dismissModal } = useYtDlpActionsSelector()
  const isBusy = isDownloading || isProcessing
  useListenManyIPC(() => INSTALLATION_EVENTS, [], [IpcMainSendType.YtDlpDownloadProgress])

  // A failed check has to count as an answer here, or opening the dialog would ask again in spite
  // of the error. As a boolean it also keeps the effect from running on every status change: it
  // runs when the need arises, not again while it lasts.
  const lacksVersion = opened && !isBusy && !status?.latestVersion && !status?.hasError
  useEffect(() => {
    if (lacksVersion) void refreshStatus().catch(() => {})
  }, [lacksVersion, refreshStatus])

  // Closing never cancels: during an installation it only hides the dialog and tells the user that
  // the work goes on in the background.
  function close() {
    if (isBusy) sendInfo(PROGRESS.backgroundDownload)
    dismissModal()
  }

  // The start button exists only in the idle branch, so a second installation cannot be begun from
  // here while one is running.
  return (
    <QmModal
      opened={opened}
      onClose={close}
      size="md"
      title={titleOf(mode)}
      desc={TEXTS.engineDescription}
      bodyClassName="space-y-3"
    >
      {isBusy ? (
        <InstallationProgress />
      ) : (
        <>
          <Versions />
          <div className="flex justify-end">
            <QmButton size="md" label={titleOf(mode)} onClick={() => void startDownload().catch(() => {})} />
          </div>
        </>
      )}
    </QmModal>
  )
}
