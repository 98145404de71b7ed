import { QmButton } from '@renderer/components/button/qm-button'
import { QmSwitch } from '@renderer/components/choice/switch'
import { QmNumberInput } from '@renderer/components/input/number-input'
import { QmFile } from '@renderer/components/input/qm-file'
import { QmInput } from '@renderer/components/input/qm-input'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigStore } from '@renderer/store/config.store'
import {
  useDownloadConfigActionsSelector,
  useDownloadConfigDataSelector,
} from '@renderer/store/download-settings.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { LinkDefaultDownloadFormat as Format } from '@shared/types/download-config'
import { SettingTabType } from '@shared/types/enums'
import { Download, FileMusic, FileText, Globe, Hand, MonitorPlay, Shuffle, Smartphone, Tv } from 'lucide-react'
import { SpeedAndRetryFields, TimeLimitFields } from '../download-fields'

const texts = I18nKey.linkTranscription.settings
const options = texts.defaultDownloadFormatOptions

const FORMATS = [
  { value: Format.Manual, icon: Hand, label: options.manual, description: options.manualDescription },
  { value: Format.High, icon: Tv, label: options.high, description: options.highDescription },
  { value: Format.Medium, icon: MonitorPlay, label: options.medium, description: options.mediumDescription },
  { value: Format.Low, icon: Smartphone, label: options.low, description: options.lowDescription },
  { value: Format.AudioOnly, icon: FileMusic, label: options.audioOnly, description: options.audioOnlyDescription },
]

function SharedLimit() {
  const t = useI18n()
  const limit = useConfigStore((store) => store.defaultBatchConcurrentLimit)
  const { openSettingModal } = useWindowActionsSelector()
  return (
    <div>
      <QmNumberInput
        disabled
        label={texts.sharedTranscriptionConcurrency}
        leftSection={<FileText size={14} />}
        min={1}
        value={limit}
      />
      <p className="flex items-center justify-end gap-1 text-muted-foreground text-xs">
        {t(texts.sharedTranscriptionConcurrencyDescription)}
        <QmButton
          size="compact-xs"
          variant="link"
          label={texts.openTranscriptionSettings}
          onClick={() => openSettingModal(SettingTabType.Transcription)}
        />
      </p>
    </div>
  )
}

export function LinkFields() {
  const t = useI18n()
  const config = useDownloadConfigDataSelector()
  const actions = useDownloadConfigActionsSelector()
  return (
    <SettingSection title={I18nKey.settings.downloads.linkTranscriptionSection}>
      <QmFile
        directory
        isMultiline
        label={texts.downloadPath}
        value={config.downloadPath}
        onChange={actions.setDownloadPath}
      />
      <TimeLimitFields />
      <QmNumberInput
        decimalScale={0}
        label={texts.concurrentRecognitions}
        tooltip={texts.concurrentRecognitionsDescription}
        leftSection={<Shuffle size={14} />}
        min={1}
        max={10}
        value={config.concurrentRecognitions}
        onValueChange={actions.setConcurrentRecognitions}
      />
      <QmNumberInput
        decimalScale={0}
        label={texts.concurrentDownloads}
        tooltip={texts.concurrentDownloadsDescription}
        leftSection={<Download size={14} />}
        min={1}
        max={10}
        value={config.concurrentDownloads}
        onValueChange={actions.setConcurrentDownloads}
      />
      <SharedLimit />
      <SpeedAndRetryFields maxSpeed={100} maxRetries={10} />
      <QmSelect
        label={texts.defaultDownloadFormat}
        tooltip={texts.defaultDownloadFormatDescription}
        data={FORMATS.map((one) => ({ ...one, label: t(one.label), description: t(one.description) }))}
        value={config.defaultDownloadFormat}
        triggerTestId="settings-link-format-trigger"
        optionTestIdPrefix="settings-link-format-option"
        onChange={(value) => void actions.setDefaultDownloadFormat(value as Format)}
      />
      <QmInput
        label={texts.userAgent}
        tooltip={texts.userAgentDescription}
        placeholder={texts.userAgentPlaceholder}
        startIcon={<Globe size={14} />}
        value={config.userAgent}
        onChange={actions.setUserAgent}
      />
      <QmSwitch
        label={texts.continueDownloads}
        tooltip={texts.continueDownloadsDescription}
        value={config.continueDownloads}
        onChange={actions.setContinueDownloads}
      />
    </SettingSection>
  )
}
