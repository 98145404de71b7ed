import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { QmSwitch } from '@renderer/components/choice/switch'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigActionsSelector, useConfigStore } from '@renderer/store/config.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { Language } from '@shared/types/enums'
import { Globe } from 'lucide-react'
import { useEffect, useState } from 'react'
import { CacheFolderRow } from './cache-folder-row'
import { ProxySection } from './proxy-section'
import { useLanguageOptions } from './use-language-options'
import { useTheme } from './use-theme'

const texts = I18nKey.settings.general

function TraySwitch() {
  const trayEnabled = useConfigStore((store) => store.trayEnabled)
  const { setTrayEnabled } = useConfigActionsSelector()
  const [isMissing, setMissing] = useState(false)
  useEffect(() => {
    setMissing(false)
    if (!trayEnabled) return
    let isCurrent = true
    ipcAction.feature.isTrayShown().then(
      (isShown) => isCurrent && setMissing(!isShown),
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [trayEnabled])
  return (
    <QmSwitch
      label={texts.showTray}
      desc={isMissing ? texts.trayMissing : undefined}
      value={trayEnabled}
      dataTestId="settings-general-show-tray-switch"
      onChange={(isOn) => setTrayEnabled(isOn).catch(() => sendError(I18nKey.error.pleaseTryAgain))}
    />
  )
}

export function SettingGeneral() {
  const { themeOptions, theme, onThemeChange } = useTheme()
  const { language, languageOptions, onChangeLanguage } = useLanguageOptions()
  return (
    <div className="flex flex-col gap-6 [--qm-form-control-flex:1.6]">
      <SettingSection title={texts.appearanceSetting}>
        <QmSegmentedControl
          label={texts.theme}
          data={themeOptions}
          value={theme}
          optionInputTestIdPrefix="settings-general-theme-option"
          onChange={onThemeChange}
        />
        <QmSelect
          label={texts.language}
          leftSection={<Globe size={14} />}
          data={languageOptions}
          value={language}
          triggerTestId="settings-general-language-select-trigger"
          optionTestIdPrefix="settings-general-language-option"
          onChange={(chosen) => onChangeLanguage(chosen as Language)}
        />
        <TraySwitch />
      </SettingSection>
      <SettingSection title={texts.pathSetting}>
        <CacheFolderRow />
      </SettingSection>
      <ProxySection />
    </div>
  )
}
