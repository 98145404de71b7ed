import { QmSwitch } from '@renderer/components/choice/switch'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { useConfigActionsSelector, useConfigDataSelector } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import type { AnchoredSectionProps } from './use-anchor'

const texts = I18nKey.settings.recordingAndSave

/** The microphone of recordings and live sessions. */
export function CaptureAudioSection(section: AnchoredSectionProps) {
  const { reduceSpeakerEcho } = useConfigDataSelector()
  const { setReduceSpeakerEcho } = useConfigActionsSelector()
  return (
    <SettingSection title={texts.captureAudioTitle} description={texts.captureAudioDesc} {...section}>
      <ControlFrame label={I18nKey.dictation.actions.defaultMicrophone}>
        {() => <QmMicrophone isDisplayToggleBtn={false} isVoicePlaceholder={false} isFullWidth />}
      </ControlFrame>
      <QmSwitch
        label={texts.reduceSpeakerEcho}
        tag={I18nKey.settings.transcription.realtimeWarmup.experimental}
        desc={texts.reduceSpeakerEchoDesc}
        value={reduceSpeakerEcho}
        dataTestId="settings-recording-save-reduce-speaker-echo"
        onChange={setReduceSpeakerEcho}
      />
    </SettingSection>
  )
}
