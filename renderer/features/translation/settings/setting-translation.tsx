/*
 * Shows the translation settings: the service with its key, timeout and test box above, and the
 * library of local models below. Most values come from the translation store and go back through
 * its actions, while the test text and the model type shown are local state. The service key
 * object and the test text are held here because the service form and the test box share them. The
 * switch for local models decides whether the library is drawn at all.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { QmSwitch } from '@renderer/components/choice/switch'
import { QmNumberInput } from '@renderer/components/input/number-input'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmTooltip } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useTranslateActionsSelector, useTranslateDataSelector } from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import { OpusMTType } from '@shared/translation/opus-mt'
import { TranslateService } from '@shared/translation/services'
import { useState } from 'react'
import { endLocalLiveTranslation } from '../service/live-consent'
import { TranslationServiceConfig } from '../service/translation-service-config'
import { useServiceKey } from '../service/use-service-key'
import { TranslationModelStatusIndicator } from '../worker/model-status'
import { SettingTranslationItems } from './model-list'
import { TranslationTest } from './translation-test'

const { settings, opusMT, messages } = I18nKey.translation
const sections = I18nKey.settings.translation

function ModelLibrary() {
  const t = useI18n()
  // The type picks which variant of the models is listed and does not change the chosen model. It
  // is local state, so switching local models off and on unmounts the library and starts again at
  // Fp32.
  const [type, setType] = useState(OpusMTType.Fp32)
  // The choices come from the enum itself, so a new member appears here without further work but
  // needs its label and description among the texts.
  const types = Object.values(OpusMTType).map((value) => ({ value, label: t(opusMT.type[value]) }))
  return (
    <>
      <QmSegmentedControl
        hideLabel
        label={sections.modelSection}
        data={types}
        value={type}
        onChange={(value) => setType(value as OpusMTType)}
      />
      <p className="text-muted-foreground text-xs">{t(opusMT.typeDesc[type])}</p>
      <SettingTranslationItems type={type} />
    </>
  )
}

export function SettingTranslation() {
  const t = useI18n()
  const { translateService, translationTimeoutSec, enabledOpusMTModel, opusMTModel } = useTranslateDataSelector()
  const { setTranslationTimeoutSec, setEnabledOpusMTModel } = useTranslateActionsSelector()
  const serviceKey = useServiceKey()
  // Kept above both children, because the text typed into the test box also serves as the sample
  // for the service form.
  const [testText, setTestText] = useState('')
  // The timeout applies to remote services, so for the local one its field is disabled and a note
  // says why.
  const isLocal = translateService === TranslateService.OpusMT
  return (
    <div className="space-y-6">
      <SettingSection title={sections.settingSection}>
        <TranslationServiceConfig isShowLoaded serviceKey={serviceKey} sample={testText} />
        <QmNumberInput
          label={settings.timeout}
          desc={isLocal ? messages.remoteTimeoutOnly : undefined}
          min={5}
          max={60}
          stepper={1}
          invalidBlurBehavior="restore"
          disabled={isLocal}
          value={translationTimeoutSec}
          onValueChange={setTranslationTimeoutSec}
        />
        <QmSwitch
          label={opusMT.enableTranslationModel}
          tooltip={opusMT.inBeta}
          dataTestId="translation-local-switch"
          value={enabledOpusMTModel}
          onChange={(isOn) => {
            // Live translation is ended first, while the store still says that local models are
            // on. Turning them on needs no such step.
            if (!isOn) endLocalLiveTranslation()
            setEnabledOpusMTModel(isOn)
          }}
        />
        {isLocal && enabledOpusMTModel && opusMTModel && <TranslationModelStatusIndicator />}
        <TranslationTest serviceKey={serviceKey} text={testText} setText={setTestText} />
      </SettingSection>
      <SettingSection
        header={
          <h3 className="flex items-center gap-1.5 font-semibold text-sm">
            {t(sections.modelSection)} (Beta)
            <QmTooltip tooltip={opusMT.desc} />
          </h3>
        }
      >
        {enabledOpusMTModel ? (
          <ModelLibrary />
        ) : (
          <p className="py-4 text-center text-muted-foreground text-xs">{t(opusMT.enableTranslationModelTip)}</p>
        )}
      </SettingSection>
    </div>
  )
}
