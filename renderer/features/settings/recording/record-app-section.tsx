/*
 * Renders the frame rate choice for recorded applications, with a button that measures the
 * display. The button writes its result to the config store; the section reads it from there,
 * turns it into a limit and disables the options above it. The stored rate itself is corrected by
 * a clamp that does not know the measured limit.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge } from '@renderer/components/display/badge'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { clampRecordingFrameRate } from '@renderer/config/recording'
import { detectDisplayFrameRate } from '@renderer/features/recording/detect-display-frame-rate'
import { useConfigActionsSelector, useConfigDataSelector } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import { Gauge, ScanLine } from 'lucide-react'
import { useEffect, useState } from 'react'
import { frameRateLimit, recordingRateOptions } from './frame-rates'
import type { AnchoredSectionProps } from './use-anchor'

const texts = I18nKey.settings.recordingAndSave

/**
 * Keeps only its busy state. The result reaches the section through the store, so no callback is
 * needed and the measured rate is still known after the section has been closed.
 */
function DetectButton() {
  const { setLastDetectedDisplayFrameRate } = useConfigActionsSelector()
  const [isDetecting, setIsDetecting] = useState(false)

  async function detect() {
    setIsDetecting(true)
    // Without an answer, what was measured before stays.
    await detectDisplayFrameRate().then(setLastDetectedDisplayFrameRate, () => {})
    // Also reached when the measurement fails, because the empty handler above turns the rejection
    // into a normal result. Without it the button would go on showing that it is busy.
    setIsDetecting(false)
  }

  return (
    <QmButton
      size="xs"
      variant="outline"
      label={isDetecting ? texts.detectFrameRateBtnDetecting : texts.detectFrameRateBtn}
      leftSection={<ScanLine size={14} />}
      loading={isDetecting}
      onClick={detect}
    />
  )
}

/** How smooth the films of applications are. */
export function RecordAppSection(section: AnchoredSectionProps) {
  const t = useI18n()
  const { recordingFrameRate, lastDetectedDisplayFrameRate: detected } = useConfigDataSelector()
  const { setRecordingFrameRate } = useConfigActionsSelector()
  // Looks at the stored rate alone. A stored 200 becomes 120 even on a display measured at 59.94,
  // whose limit is 60, so the selected rate can be one that the list shows as disabled.
  const rate = clampRecordingFrameRate(recordingFrameRate)
  // Used for the options and for the badge. Before any measurement it is the default of 60, and
  // the badge then takes the text for an unknown display.
  const fps = frameRateLimit(detected)
  // Stores the corrected rate so that other readers of the config get it too. When both are equal
  // nothing is written, which ends the cycle.
  useEffect(() => {
    if (rate !== recordingFrameRate) setRecordingFrameRate(rate)
  }, [rate, recordingFrameRate, setRecordingFrameRate])

  return (
    <SettingSection title={texts.recordAppTitle} description={texts.recordAppDesc} {...section}>
      <QmSelect
        label={I18nKey.settings.general.recordingFrameRate}
        tooltip={texts.recordAppFrameRateTip}
        leftSection={<Gauge size={14} />}
        data={recordingRateOptions(fps)}
        value={String(rate)}
        optionTitleWrap
        contentClassName="w-60"
        triggerTestId="settings-recording-save-frame-rate-trigger"
        optionTestIdPrefix="settings-recording-save-frame-rate-option"
        onChange={(chosen) => setRecordingFrameRate(Number(chosen))}
      />
      <div className="flex flex-wrap items-center justify-end gap-2 text-muted-foreground text-xs">
        <Badge variant="secondary" className="font-normal">
          {t(detected === null ? texts.detectedFrameRateEmpty : texts.detectedFrameRateHint, { fps })}
        </Badge>
        <DetectButton />
      </div>
    </SettingSection>
  )
}
