import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { Badge } from '@renderer/components/display/badge'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { i18nT, useI18n } from '@renderer/components/text/use-i18n'
import { translateErrorMessage } from '@renderer/features/downloads/center/error-texts'
import { OBS_LOGGER } from '@renderer/services/log'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import {
  hasYtDlpProcessActiveTasks,
  useYtDlpActionsSelector,
  useYtDlpDataSelector,
  useYtDlpStore,
} from '@renderer/store/ytdlp.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Download, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'

const { settings: TEXTS, progress: PROGRESS } = I18nKey.linkTranscription

function logFailedLoad(error: unknown): void {
  OBS_LOGGER.error({
    event: 'setting_link_transcription.ytdlp.status',
    message: 'Failed to load yt-dlp status',
    extra: { error: tryGetErrorMessage(error) },
  })
}

/** A lookup that failed is an answer of its own, and not one of "up to date". */
async function checkForUpdates(): Promise<StatusResult> {
  try {
    await useYtDlpStore.getState().actions.refreshStatus()
  } catch (error) {
    const { message } = translateErrorMessage(i18nT, { message: tryGetErrorMessage(error) })
    sendError(message)
    return { type: 'error', message }
  }
  const { status } = useYtDlpStore.getState()
  if (status?.hasError) return { type: 'error', message: status.errorKey ?? TEXTS.engineErrors.fetchVersionFailed }
  if (status?.updateAvailable) return { type: 'success', message: TEXTS.updateAvailable }
  return { type: 'success', message: status?.installed ? TEXTS.upToDate : undefined }
}

function StateBadge() {
  const t = useI18n()
  const { status } = useYtDlpDataSelector()
  if (!status) return null
  const [label, tone] = !status.installed
    ? [TEXTS.engineNotInstalled, 'bg-destructive/10 text-destructive']
    : status.updateAvailable
      ? [TEXTS.updateAvailable, 'bg-warning/10 text-warning']
      : status.latestVersion
        ? [TEXTS.upToDate, 'bg-success/10 text-success']
        : [TEXTS.installed, 'bg-muted text-muted-foreground']
  return (
    <Badge variant="transparent" className={tone}>
      {t(label)}
    </Badge>
  )
}

function BusyBadge() {
  const t = useI18n()
  const { isDownloading, isProcessing, progress } = useYtDlpDataSelector()
  if (!isDownloading && !isProcessing) return null
  return (
    <Badge variant="transparent" className="bg-info/10 text-info tabular-nums">
      <LoadingSpinner size={12} />
      {isProcessing ? t(TEXTS.engineUpdatePleaseWait) : t(PROGRESS.downloading)}
      {!isProcessing && progress > 0 && ` ${progress}%`}
    </Badge>
  )
}

export function DownloaderSection() {
  const t = useI18n()
  const { status, mode, isDownloading, isProcessing, isCheckingUpdates } = useYtDlpDataSelector()
  const { refreshStatus, openModal } = useYtDlpActionsSelector()
  const activeTasks = useLinkTranscriptionStore((store) => store.activeTasks)
  const [isLoading, setIsLoading] = useState(true)
  useEffect(() => {
    void refreshStatus()
      .catch(logFailedLoad)
      .finally(() => setIsLoading(false))
  }, [refreshStatus])

  const isBusy = isDownloading || isProcessing
  const isBlocked = status?.installed === true && hasYtDlpProcessActiveTasks(activeTasks)
  const isAwaited = isLoading && !status
  const versions = [
    [TEXTS.installedVersion, status?.installedVersion],
    [TEXTS.latestVersion, status?.latestVersion],
  ] as const

  return (
    <SettingSection title={TEXTS.engineSection} description={TEXTS.engineDescription}>
      <div className="flex flex-wrap items-center gap-2">
        <span className="font-medium text-sm">yt-dlp</span>
        <StateBadge />
        <BusyBadge />
      </div>
      <dl className="grid grid-cols-2 gap-3">
        {versions.map(([label, version]) => (
          <div key={label} className="rounded-lg border bg-card px-3 py-2">
            <dt className="text-muted-foreground text-xs">{t(label)}</dt>
            <dd className="font-medium text-sm tabular-nums">{version || (isAwaited ? '…' : '-')}</dd>
          </div>
        ))}
      </dl>
      {isBlocked && <p className="text-muted-foreground text-xs">{t(TEXTS.engineUpdateBlockedByActiveTask)}</p>}
      <div className="flex flex-wrap justify-end gap-2">
        <StatusButton
          size="sm"
          variant="outline"
          label={TEXTS.checkUpdates}
          disabled={isAwaited || isBusy || isCheckingUpdates}
          onClick={checkForUpdates}
        />
        {isBusy && (
          <QmButton
            size="sm"
            variant="outline"
            label={I18nKey.download.downloadStatus}
            onClick={() => openModal(mode)}
          />
        )}
        {status?.installed && status.updateAvailable && (
          <QmButton
            size="sm"
            label={TEXTS.updateEngine}
            leftSection={<RefreshCw size={14} />}
            disabled={isBusy || isBlocked}
            onClick={() => openModal('update')}
          />
        )}
        {status?.installed === false && (
          <QmButton
            size="sm"
            label={TEXTS.downloadEngine}
            leftSection={<Download size={14} />}
            disabled={isBusy}
            onClick={() => openModal('install')}
          />
        )}
      </div>
    </SettingSection>
  )
}
