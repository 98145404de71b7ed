/*
 * Shows the dictation shortcut and the way it is pressed. The mode is read from the dictation
 * config and written back on change, with its choices taken from the shared options, while the
 * shortcut row takes no props and looks after itself.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { SettingSection } from '@renderer/components/layout/setting-section'
import {
  useDictationConfigActionsSelector,
  useDictationConfigDataSelector,
} from '@renderer/store/dictation/dictation-config.store'
import { I18nKey } from '@shared/i18n/keys'
import { ShortcutRow } from '../options/shortcut-row'
import { useSettingDictationOptions } from './options'

/**
 * Keys taken out once at load; translation is left to the components that receive them.
 */
const { shortcut, shortcutMode, shortcutModeDesc } = I18nKey.settings.dictation

export function DictationShortcutSettings() {
  const { config } = useDictationConfigDataSelector()
  const { updateConfig } = useDictationConfigActionsSelector()
  const { shortcutModeOptions } = useSettingDictationOptions()
  return (
    <SettingSection title={shortcut}>
      <ShortcutRow />
      <QmSegmentedControl
        label={shortcutMode}
        tooltip={shortcutModeDesc}
        data={shortcutModeOptions}
        value={config.shortcutMode}
        onChange={(mode) => updateConfig({ shortcutMode: mode })}
      />
    </SettingSection>
  )
}
