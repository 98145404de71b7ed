/*
 * Renders what is saved of an application during live transcription: audio alone or audio with
 * video, and the frame rate of that video. The stored rate goes through a clamp before it is
 * shown, and an effect writes the clamped value back to the config store. The save mode decides
 * whether the rate can be changed.
 */
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import {
  clampRealtimeAppVideoFrameRate,
  REALTIME_APP_SAVE_MODES,
  type RealtimeAppSaveMode,
} from '@renderer/config/recording'
import { useConfigActionsSelector, useConfigDataSelector } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import { Gauge } from 'lucide-react'
import { useEffect } from 'react'
import { toRateOption } from './frame-rates'
import type { AnchoredSectionProps } from './use-anchor'

const texts = I18nKey.settings.recordingAndSave
const { Audio, AudioAndVideo } = REALTIME_APP_SAVE_MODES
/**
 * Rows of value, label key and description key, in the order shown. Only the label is translated
 * here before it reaches the select.
 */
const SAVE_MODES: [value: RealtimeAppSaveMode, label: string, description: string][] = [
  [Audio, texts.realtimeAppSaveAudioOnly, texts.realtimeAppSaveAudioOnlyDesc],
  [AudioAndVideo, texts.realtimeAppSaveAudioAndVideo, texts.realtimeAppSaveAudioAndVideoDesc],
]
/**
 * Fixed choices that do not depend on the display, unlike those for recorded applications. The
 * select compares strings, so the clamp has to yield 15 or 30 for a choice to appear as selected.
 */
const RATES = [toRateOption(15, texts.realtimeAppFrameRate15Desc), toRateOption(30, texts.realtimeAppFrameRate30Desc)]

/** What is kept of an application that is transcribed live. */
export function RealtimeAppSection(section: AnchoredSectionProps) {
  const t = useI18n()
  const { realtimeAppSaveMode, realtimeAppVideoFrameRate } = useConfigDataSelector()
  const { setRealtimeAppSaveMode, setRealtimeAppVideoFrameRate } = useConfigActionsSelector()
  // The clamped rate is what gets rendered, so the first render already shows the corrected value,
  // before the effect has stored it.
  const rate = clampRealtimeAppVideoFrameRate(realtimeAppVideoFrameRate)
  // Once the store holds the clamped rate the two are equal and the effect does nothing more. This
  // needs a clamp that leaves its own results unchanged; otherwise each write would cause the
  // next.
  useEffect(() => {
    if (rate !== realtimeAppVideoFrameRate) setRealtimeAppVideoFrameRate(rate)
  }, [rate, realtimeAppVideoFrameRate, setRealtimeAppVideoFrameRate])

  // With audio only, the rate select is disabled but keeps its value, so the earlier rate is back
  // in use when video is chosen again. Options carry the rate as a string, hence String on the way
  // in and Number on the way out.
  return (
    <SettingSection title={texts.realtimeAppTitle} description={texts.realtimeAppDesc} {...section}>
      <QmSelect
        label={texts.realtimeAppSaveMode}
        data={SAVE_MODES.map(([value, label, description]) => ({ value, label: t(label), description }))}
        value={realtimeAppSaveMode}
        optionTitleWrap
        triggerTestId="settings-recording-save-realtime-save-mode-trigger"
        optionTestIdPrefix="settings-recording-save-realtime-save-mode-option"
        onChange={(mode) => setRealtimeAppSaveMode(mode as RealtimeAppSaveMode)}
      />
      <QmSelect
        label={I18nKey.settings.general.recordingFrameRate}
        leftSection={<Gauge size={14} />}
        data={RATES}
        value={String(rate)}
        disabled={realtimeAppSaveMode !== AudioAndVideo}
        optionTitleWrap
        triggerTestId="settings-recording-save-realtime-frame-rate-trigger"
        optionTestIdPrefix="settings-recording-save-realtime-frame-rate-option"
        onChange={(chosen) => setRealtimeAppVideoFrameRate(Number(chosen))}
      />
      <p className="text-right text-muted-foreground text-xs">{t(texts.realtimeAppFrameRateTip)}</p>
    </SettingSection>
  )
}
