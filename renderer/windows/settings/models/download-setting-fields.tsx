/*
 * Shows four number fields for downloads: timeout, parallel downloads, speed limit and retries.
 * Their values come from the download settings store, and each change goes straight back through
 * that store's actions, so there is no draft to confirm or discard. The limits, such as 30 to 3600
 * seconds for the timeout, are given to the inputs and not checked again here.
 */
import { QmNumberInput } from '@renderer/components/input/number-input'
import {
  useDownloadConfigActionsSelector,
  useDownloadConfigDataSelector,
} from '@renderer/store/download-settings.store'
import { I18nKey } from '@shared/i18n/keys'
import { Clock, CloudDownload, Gauge, RefreshCw } from 'lucide-react'

/**
 * Two groups of keys become one. Where both have a key of the same name, the one from
 * `settings.downloads` wins, because it is spread last.
 */
const texts = { ...I18nKey.linkTranscription.settings, ...I18nKey.settings.downloads }

export function DownloadSettingFields() {
  const config = useDownloadConfigDataSelector()
  const actions = useDownloadConfigActionsSelector()
  // Spread into the fields that count in whole units. The speed limit goes without it and so sets
  // no `decimalScale`.
  const whole = { isMultiline: true, decimalScale: 0 }

  return (
    <div className="grid grid-cols-1 gap-x-4 gap-y-3 xs:grid-cols-2">
      <QmNumberInput
        {...whole}
        label={texts.timeout}
        leftSection={<Clock size={14} />}
        min={30}
        max={3600}
        suffix=" s"
        stepper={30}
        value={config.timeoutSeconds}
        onValueChange={actions.setTimeoutSeconds}
      />
      <QmNumberInput
        {...whole}
        label={texts.concurrentDownloads}
        tooltip={texts.concurrentDownloadsDesc}
        leftSection={<CloudDownload size={14} />}
        min={1}
        max={5}
        value={config.concurrentDownloads}
        onValueChange={actions.setConcurrentDownloads}
        data-testid="settings-download-concurrent-input"
      />
      <QmNumberInput
        isMultiline
        label={texts.downloadSpeedLimit}
        tooltip={texts.downloadSpeedLimitDesc}
        leftSection={<Gauge size={14} />}
        min={0}
        suffix=" MB/s"
        value={config.downloadSpeedLimitMBps}
        onValueChange={actions.setDownloadSpeedLimitMBps}
      />
      <QmNumberInput
        {...whole}
        label={texts.retryAttempts}
        tooltip={texts.retryAttemptsDesc}
        leftSection={<RefreshCw size={14} />}
        min={0}
        max={5}
        value={config.maxRetryAttempts}
        onValueChange={actions.setMaxRetryAttempts}
      />
    </div>
  )
}
