/*
 * Shows the general dictation settings, with the current state of dictation above them. The
 * controls display the stored config and write each change straight back to it, while the status
 * comes from the runtime store. Switching dictation on or off and retrying after an error are not
 * config writes; they go through the switch and restart hooks. The realtime section only displays
 * its values.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { QmSwitch } from '@renderer/components/choice/switch'
import { Badge } from '@renderer/components/display/badge'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import {
  useDictationConfigActionsSelector,
  useDictationConfigDataSelector,
  useDictationRealtimeSherpaPresetSelector,
} from '@renderer/store/dictation/dictation-config.store'
import { DictationTypingMethod, EngineMemoryMode } from '@renderer/store/dictation/dictation-config-data'
import { useDictationRuntimeSelector } from '@renderer/store/dictation/dictation-runtime.store'
import { I18nKey } from '@shared/i18n/keys'
import { isWhisperModel } from '@shared/models/whisper-models'
import { RunningStatus } from '@shared/types/enums'
import { MicOff } from 'lucide-react'
import { DictationLanguage, DictationModel } from '../options/model-and-language'
import { useDictationSwitch } from '../switch/use-dictation-switch'
import { useSettingDictationOptions } from './options'
import { DictationRunningStatus, DictationStatusBanner, StatusRow } from './status'
import { useEngineNotice, useRestart } from './use-restart'

const texts = I18nKey.settings.dictation

/**
 * Sets the stored on/off choice beside the live status. An error gets a row of its own because the
 * banner returns nothing for an error alone. The banner's notice of waiting changes is turned off,
 * since `PendingChanges` shows that at the top of the settings page. When none of the parts
 * renders, `empty:hidden` removes the box and its gap, which works only as long as nothing is
 * wrapped around them.
 */
function StatusArea() {
  const { isEnabled } = useDictationConfigDataSelector()
  const { status, engineStarting, pending, isProcessing, errorMessage } = useDictationRuntimeSelector()
  // `isApplying` locks the retry button while a restart is being applied, so a second click does
  // not ask for another.
  const { isApplying, restart } = useRestart()
  return (
    <div className="flex flex-col gap-2 empty:hidden">
      <DictationStatusBanner
        isEnabled={isEnabled}
        runningStatus={status}
        engineStarting={engineStarting}
        pendingConfigApply={pending}
        isVoiceProcessing={isProcessing}
        showPendingNotice={false}
      />
      {isEnabled && status === RunningStatus.Error && (
        <StatusRow
          tone="destructive"
          icon={<MicOff size={16} className="shrink-0" />}
          text={errorMessage ?? I18nKey.dictation.status.error}
        >
          <QmButton
            size="xs"
            variant="secondary"
            label={I18nKey.dictationStatus.actions.CLICK_TO_RETRY}
            disabled={isApplying}
            onClick={restart}
          />
        </StatusRow>
      )}
      <DictationRunningStatus isRunning={status === RunningStatus.Running || isProcessing} />
    </div>
  )
}

/**
 * Reads as off whenever dictation cannot be used, even if the stored state still says on.
 * Switching on runs inside `tell`, which gets a function and not a promise, so the toggle begins
 * only when `tell` calls it. Switching off needs no such wrapper.
 */
function EnableSwitch({ canUseDictation }: { canUseDictation: boolean }) {
  const { isEnabled, isBusy, error, toggle } = useDictationSwitch()
  const tell = useEngineNotice()
  return (
    <QmSwitch
      label={I18nKey.dictation.actions.enableDictationTitle}
      tooltip={texts.enableDictationDesc}
      value={canUseDictation && isEnabled}
      disabled={!canUseDictation || isBusy}
      // While it is on, the status above says what is wrong.
      error={isEnabled ? undefined : error}
      dataTestId="settings-dictation-switch"
      onChange={(isOn) => (isOn ? tell(() => toggle(true)) : toggle(false))}
    />
  )
}

/** Not released yet: shown, but locked. */
function RealtimeSection() {
  const t = useI18n()
  // The stored value is shown as it is. The switch is disabled and has no `onChange`, so nothing
  // can be altered from here.
  const { config } = useDictationConfigDataSelector()
  const { LABEL, DESCRIPTION, BETA_TAG } = I18nKey.dictationStatus.realtimeDictation
  return (
    <SettingSection
      header={
        <h3 className="flex items-center gap-2 font-semibold text-sm">
          {t(texts.realtimeParams)}
          <Badge size="xs" variant="secondary">
            {t(BETA_TAG)}
          </Badge>
        </h3>
      }
    >
      <QmSwitch disabled label={LABEL} tooltip={DESCRIPTION} value={config.realtimeDictation} />
      <DictationRealtimePresetCard />
    </SettingSection>
  )
}

const { transcription } = I18nKey.settings
/**
 * Each `value` is matched against the preset from the store, so renaming one here alone would
 * leave that stored preset without a segment.
 */
const PRESETS = [
  { value: 'general', label: transcription.presetGeneral, tooltip: transcription.presetGeneralDesc },
  { value: 'meeting', label: transcription.presetMeeting, tooltip: transcription.presetMeetingDesc },
  { value: 'speech', label: transcription.presetSpeech, tooltip: transcription.presetSpeechDesc },
  { value: 'noisy', label: transcription.presetNoisy, tooltip: transcription.presetNoisyDesc },
]

/**
 * Fetches the preset itself and takes no props, so it can stand outside the realtime section too.
 * Like the switch above it, it is display only.
 */
export function DictationRealtimePresetCard() {
  const preset = useDictationRealtimeSherpaPresetSelector()
  return (
    <QmSegmentedControl
      disabled
      name="dictation-realtime-preset"
      label={transcription.realtimePreset}
      tooltip={transcription.realtimePresetTip}
      data={PRESETS}
      value={preset}
    />
  )
}

/**
 * Returns two kinds of string. Two texts can only be joined once translated, so that case gives a
 * finished sentence; the other gives a bare key. Whatever receives the result has to cope with
 * both.
 */
function useTypingTip(typingMethod: string): string {
  const t = useI18n()
  // Both conditions must hold: Instant on another platform, or Direct on Windows, gets the plain
  // description only.
  const copies = CONFIG.isWindows && typingMethod === DictationTypingMethod.Instant
  return copies ? `${t(texts.typingModeDesc)} · ${t(texts.typingModeWinDesc)}` : texts.typingModeDesc
}

/**
 * `canUseDictation` locks just the enable switch; the page around this component makes the rest
 * inert. The complete transcription switch appears for Whisper models only, and hiding it does not
 * reset its value here, so `config.completeTranscription` may still be true while another model is
 * chosen.
 */
export function DictationGeneralSettings({ canUseDictation }: { canUseDictation: boolean }) {
  const t = useI18n()
  const { config } = useDictationConfigDataSelector()
  // The memory mode has its own action and does not go through `updateConfig` like its neighbours.
  // It is handed to the control directly and so receives the chosen value as its argument.
  const { updateConfig, setEngineMemoryMode } = useDictationConfigActionsSelector()
  const { saveOptions, typingMethodOptions, engineMemoryModeOptions } = useSettingDictationOptions()
  // Worked out from the current typing method, so the tip changes along with the choice made in
  // the control it explains.
  const typingTip = useTypingTip(config.typingMethod)
  return (
    <>
      <SettingSection
        header={
          <div className="space-y-3">
            <h3 className="font-semibold text-sm">{t(texts.generalSettings)}</h3>
            <StatusArea />
          </div>
        }
      >
        <EnableSwitch canUseDictation={canUseDictation} />
        <DictationModel label={texts.model} />
        <DictationLanguage label={texts.language} />
        {isWhisperModel(config.model) && (
          <QmSwitch
            label={texts.completeTranscription}
            tooltip={texts.completeTranscriptionDesc}
            value={config.completeTranscription}
            onChange={(completeTranscription) => updateConfig({ completeTranscription })}
          />
        )}
        <QmSegmentedControl
          label={texts.saveOption}
          tooltip={texts.saveOptionDesc}
          data={saveOptions}
          value={config.saveOption}
          onChange={(saveOption) => updateConfig({ saveOption })}
        />
        <QmSegmentedControl
          label={texts.typingMode}
          tooltip={typingTip}
          data={typingMethodOptions}
          value={config.typingMethod}
          onChange={(typingMethod) => updateConfig({ typingMethod })}
        />
        <QmSegmentedControl
          label={texts.engineMemoryMode}
          tooltip={texts.engineMemoryModeDesc}
          tag={config.engineMemoryMode === EngineMemoryMode.Resident ? texts.engineMemoryModeExperimental : undefined}
          data={engineMemoryModeOptions}
          value={config.engineMemoryMode}
          onChange={setEngineMemoryMode}
        />
      </SettingSection>
      <RealtimeSection />
    </>
  )
}
