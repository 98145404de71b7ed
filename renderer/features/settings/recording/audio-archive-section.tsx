/*
 * Renders the choice of the folder for recordings and of their audio quality. Both values are read
 * from the config store and written through its actions, so the controls show what the store holds
 * and not what was last clicked. The folder can be refused: the action then answers with an error,
 * which is shown in an alert. The quality preset is stored without such an answer being looked at.
 */
import { useAlert } from '@renderer/components/dialog/alert-dialog-provider'
import { QmFile } from '@renderer/components/input/qm-file'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigActionsSelector, useConfigDataSelector } from '@renderer/store/config.store'
import { AUDIO_ARCHIVE_PRESETS, type AudioArchivePreset } from '@shared/constants/audio-archive'
import { I18nKey } from '@shared/i18n/keys'
import type { AnchoredSectionProps } from './use-anchor'

const texts = I18nKey.settings.recordingAndSave
/**
 * The order here is the order in the list. Labels are keys that are translated when the section
 * renders, while descriptions are passed to the select as keys.
 */
const PRESETS: [value: AudioArchivePreset, label: string, description: string][] = [
  [AUDIO_ARCHIVE_PRESETS.Compact, texts.audioQualityCompact, texts.audioQualityCompactDesc],
  [AUDIO_ARCHIVE_PRESETS.Balanced, texts.audioQualityBalanced, texts.audioQualityBalancedDesc],
  [AUDIO_ARCHIVE_PRESETS.Lossless, texts.audioQualityLossless, texts.audioQualityLosslessDesc],
]

/** Where recordings are saved, and how well they sound. */
export function AudioArchiveSection(section: AnchoredSectionProps) {
  const t = useI18n()
  const alert = useAlert()
  const { audioSaveLocation, audioArchivePreset } = useConfigDataSelector()
  const { setAudioSaveLocation, setAudioArchivePreset } = useConfigActionsSelector()

  // The action reports a refusal as a result, so success has to be checked; a catch would not see
  // it. There is nothing to undo afterwards, because the field shows the stored folder: if /full
  // is refused while /music is stored, /music stays in the field.
  async function changeFolder(folder: string) {
    const { success, error } = await setAudioSaveLocation(folder)
    if (!success) await alert({ title: I18nKey.alert.warning.title, body: error })
  }

  // The section props bring the anchor key and the highlight classes from the page. The preset is
  // cast because the select hands back a plain value, which is one of those listed in PRESETS.
  return (
    <SettingSection title={texts.audioArchiveTitle} description={texts.audioArchiveDesc} {...section}>
      <QmFile
        directory
        label={I18nKey.settings.general.audioSaveLocation}
        value={audioSaveLocation}
        valueButtonTestId="settings-general-audio-path-button"
        modifyButtonTestId="settings-general-audio-modify-button"
        onChange={changeFolder}
      />
      <QmSelect
        label={texts.audioQuality}
        data={PRESETS.map(([value, label, description]) => ({ value, label: t(label), description }))}
        value={audioArchivePreset}
        optionTitleWrap
        triggerTestId="settings-recording-save-audio-quality-trigger"
        optionTestIdPrefix="settings-recording-save-audio-quality-option"
        onChange={(preset) => setAudioArchivePreset(preset as AudioArchivePreset)}
      />
    </SettingSection>
  )
}
