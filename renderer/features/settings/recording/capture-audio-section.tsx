/*
 * Renders the microphone picker and, where the capture engine is not in use, a switch for reducing
 * speaker echo. Whether the engine is used is asked of the main process once per mount. The picker
 * does not wait for that answer, and the switch can appear only after it.
 */
import { QmSwitch } from '@renderer/components/choice/switch'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigActionsSelector, useConfigDataSelector } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useState } from 'react'
import type { AnchoredSectionProps } from './use-anchor'

const texts = I18nKey.settings.recordingAndSave

/** The capture engine never turns the microphone up, so there the switch would change nothing. */
function useHasAutomaticGain(): boolean {
  // Starts as false so that the switch stays hidden until the answer is there, and does not flash
  // up and vanish where the engine is used.
  const [hasGain, setHasGain] = useState(false)
  useEffect(() => {
    // The answer is inverted: an engine in use means no automatic gain. If the question fails, the
    // switch is offered.
    ipcAction.captureEngine.shouldUseCaptureEngine().then(
      (isUsed) => setHasGain(!isUsed),
      () => setHasGain(true),
    )
  }, [])
  return hasGain
}

/** The microphone of recordings and live sessions. */
export function CaptureAudioSection(section: AnchoredSectionProps) {
  // Hiding the switch leaves the stored choice alone, so it is still there when the switch is
  // shown again.
  const { reduceSpeakerEcho } = useConfigDataSelector()
  const { setReduceSpeakerEcho } = useConfigActionsSelector()
  const hasAutomaticGain = useHasAutomaticGain()
  return (
    <SettingSection title={texts.captureAudioTitle} description={texts.captureAudioDesc} {...section}>
      <ControlFrame label={I18nKey.dictation.actions.defaultMicrophone}>
        {() => <QmMicrophone isDisplayToggleBtn={false} isVoicePlaceholder={false} isFullWidth />}
      </ControlFrame>
      {hasAutomaticGain && (
        <QmSwitch
          label={texts.reduceSpeakerEcho}
          tag={I18nKey.settings.transcription.realtimeWarmup.experimental}
          desc={texts.reduceSpeakerEchoDesc}
          value={reduceSpeakerEcho}
          dataTestId="settings-recording-save-reduce-speaker-echo"
          onChange={setReduceSpeakerEcho}
        />
      )}
    </SettingSection>
  )
}
