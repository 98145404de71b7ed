import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { QmInput } from '@renderer/components/input/qm-input'
import { QmAutoComplete } from '@renderer/components/picker/qm-auto-complete'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useTranslateActionsSelector, useTranslateDataSelector } from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import { TranslateService } from '@shared/translation/services'
import { Check } from 'lucide-react'
import { FieldHint } from './field-hint'
import { useTranslatorLanguageOptions } from './language-options'
import { ServiceKeyField } from './service-key-field'
import type { ServiceKey } from './use-service-key'
import { useServiceOptions } from './use-service-options'

const { services, targetLang: targetLangLabel, settings, messages } = I18nKey.translation
const USUAL_REGION = 'global'

/** How far the chosen local model is loaded. */
function LoadMark({ isShowLoaded }: { isShowLoaded?: boolean }) {
  const t = useI18n()
  const { translateService, opusMtModelLoadProgress: progress, opusMtModelIsReady } = useTranslateDataSelector()
  if (translateService !== TranslateService.OpusMT || progress === null) return null
  if (opusMtModelIsReady) {
    return (
      isShowLoaded && (
        <span className="flex items-center gap-1 text-success text-xs">
          <Check size={14} />
          {t(I18nKey.common.loaded)}
        </span>
      )
    )
  }
  return (
    <span className="flex items-center gap-1 text-muted-foreground text-xs tabular-nums">
      <LoadingSpinner size={14} />
      {progress}%
    </span>
  )
}

interface TranslationServiceConfigProps {
  serviceKey: ServiceKey
  disabled?: boolean
  /** Labels above the controls, not beside them. */
  isMultiline?: boolean
  /** Also says that a local model is ready. */
  isShowLoaded?: boolean
  /** In a live session, whose user chooses for what is said, too. */
  isLive?: boolean
  /** What a test of the key translates. */
  sample?: string
}

/** Who translates, into which language, and what that service needs to know. Every choice counts at once. */
export function TranslationServiceConfig({
  serviceKey,
  isShowLoaded,
  isLive,
  sample = '',
  ...rest
}: TranslationServiceConfigProps) {
  const { translateService, targetLang, yandexFolderId, azureTranslatorRegion } = useTranslateDataSelector()
  const { setTargetLang, setYandexFolderId, setAzureTranslatorRegion } = useTranslateActionsSelector()
  const { options, hintFor, choose, value } = useServiceOptions(isLive)
  const isLocal = translateService === TranslateService.OpusMT
  const languages = useTranslatorLanguageOptions(isLocal ? TranslateService.Google : translateService)
  const plainText = { autoComplete: 'off', autoCorrect: 'off', autoCapitalize: 'off' }
  return (
    <>
      <QmSelect
        {...rest}
        label={services}
        data={options}
        value={value}
        onChange={choose}
        renderGroupHint={(group) => {
          const hint = hintFor(group)
          return hint && <p className="px-2 pb-1 pl-4 text-muted-foreground text-xs">{hint}</p>
        }}
        selectRightSection={<LoadMark isShowLoaded={isShowLoaded} />}
      />
      <QmAutoComplete
        {...rest}
        // A local model knows one pair of languages.
        disabled={rest.disabled || isLocal}
        label={targetLangLabel}
        data={languages}
        value={targetLang}
        onChange={(language) => language && setTargetLang(language)}
      />
      {serviceKey.isNeeded && <ServiceKeyField {...rest} serviceKey={serviceKey} sample={sample} />}
      {translateService === TranslateService.Yandex && (
        <div>
          <QmInput
            {...rest}
            label={settings.folderId}
            placeholder={messages.enterFolderId}
            value={yandexFolderId}
            onChange={setYandexFolderId}
            inputProps={plainText}
          />
          {!yandexFolderId.trim() && <FieldHint text={messages.folderIdRequiredHint} isMultiline={rest.isMultiline} />}
        </div>
      )}
      {translateService === TranslateService.MicrosoftAzure && (
        <QmInput
          {...rest}
          label={settings.region}
          // An emptied field would be filled again at once, and what is typed then would join it.
          placeholder={USUAL_REGION}
          value={azureTranslatorRegion === USUAL_REGION ? '' : azureTranslatorRegion}
          onChange={setAzureTranslatorRegion}
          inputProps={plainText}
        />
      )}
    </>
  )
}
