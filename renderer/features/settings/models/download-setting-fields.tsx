/*
 * Lays out the download settings in one column, or in two from the `xs` breakpoint up. The
 * concurrent downloads input takes whole numbers from 1 to 5; its value comes from the download
 * settings store and its changes go straight to that store's setter, so no draft is kept here and
 * nothing has to be saved.
 */
import { QmNumberInput } from '@renderer/components/input/number-input'
import {
  useDownloadConfigActionsSelector,
  useDownloadConfigDataSelector,
} from '@renderer/store/download-settings.store'
import { I18nKey } from '@shared/i18n/keys'
import { CloudDownload } from 'lucide-react'
import { SpeedAndRetryFields, TimeLimitFields } from '../download-fields'

const texts = I18nKey.settings.downloads

export function DownloadSettingFields() {
  const { concurrentDownloads } = useDownloadConfigDataSelector()
  const { setConcurrentDownloads } = useDownloadConfigActionsSelector()
  return (
    <div className="grid grid-cols-1 gap-x-4 gap-y-3 xs:grid-cols-2">
      <TimeLimitFields isMultiline />
      <QmNumberInput
        isMultiline
        decimalScale={0}
        label={texts.concurrentDownloads}
        tooltip={texts.concurrentDownloadsDesc}
        leftSection={<CloudDownload size={14} />}
        min={1}
        max={5}
        value={concurrentDownloads}
        onValueChange={setConcurrentDownloads}
        data-testid="settings-download-concurrent-input"
      />
      <SpeedAndRetryFields isMultiline maxRetries={5} />
    </div>
  )
}
