/*
 * Joins web services and downloaded models in one list and carries the choice back to the store. A
 * single string stands for either kind: the service's own value, or a model key that toModelKey
 * makes and parseModelKey takes apart again. The current value is formed by the same rule, so that
 * it can match an option.
 */
import { Badge } from '@renderer/components/display/badge'
import type { ComboboxData, ComboboxItem, OptionIcon } from '@renderer/components/picker/combobox-data'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useTranslateActionsSelector, useTranslateDataSelector } from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import { parseModelKey, toModelKey } from '@shared/translation/opus-mt'
import { KEYED_SERVICES, TranslateService } from '@shared/translation/services'
import { Cloud, Cpu, Globe, Languages } from 'lucide-react'
import { endLocalLiveTranslation } from './live-consent'
import { opusMtTitle } from './model-title'

const { opusMT, settings, apiKeyNotConfigured } = I18nKey.translation

const WITHOUT_KEY = [TranslateService.Google, TranslateService.Bing, TranslateService.Microsoft]
const ICONS: Partial<Record<TranslateService, OptionIcon>> = { [TranslateService.DeepL]: Languages }

/**
 * The services and the models on this computer, with the choice among them. A web service that takes the place of a
 * model gets what is said in live sessions only if it was chosen with `isLive`.
 */
export function useServiceOptions(isLive = false) {
  const t = useI18n()
  const { translateService, opusMTModel, opusMTModelDownloaded, enabledOpusMTModel, keyFingerprints } =
    useTranslateDataSelector()
  const { setTranslateService } = useTranslateActionsSelector()

  const free = WITHOUT_KEY.map((service): ComboboxItem => {
    const hint = t(settings.freeServiceUnstableHint)
    const badge = (
      <Badge variant="blue" shape="pill" className="px-1.5 py-0 text-[11px]">
        {t(settings.free)}
      </Badge>
    )
    return {
      value: service,
      label: service,
      icon: Globe,
      description: hint,
      trailing: { content: badge, tooltip: hint, showInTrigger: false },
    }
  })
  // A service without a stored key stays in the list, and its description says that the key is
  // still to be set.
  const keyed = KEYED_SERVICES.map(
    (service): ComboboxItem => ({
      value: service,
      label: service,
      icon: ICONS[service] ?? Cloud,
      description: keyFingerprints[service] ? undefined : t(apiKeyNotConfigured),
    }),
  )
  const local = opusMTModelDownloaded.map(
    (model): ComboboxItem => ({
      value: toModelKey(model),
      label: `${opusMtTitle(model.model)} - ${t(opusMT.type[model.type])}`,
      icon: Cpu,
    }),
  )
  // When local models are switched off their group is still passed on, but empty, and hintFor
  // supplies the reason.
  const options: ComboboxData = [
    ...free,
    { group: t(settings.serviceGroupNeedApiKey), items: keyed },
    { group: t(opusMT.title), items: enabledOpusMTModel ? local : [] },
  ]

  /** Why there is nothing to choose among the local models. */
  function hintFor(group: string): string | undefined {
    // A group is known here only by its translated title, so this has to use the same key as the
    // group in the options above.
    if (group !== t(opusMT.title)) return undefined
    // Comes before the count, because downloaded models may be in the list while their use is
    // switched off.
    if (!enabledOpusMTModel) return t(opusMT.enableTranslationModelTip)
    return local.length === 0 ? t(opusMT.noTranslationModelTip) : undefined
  }

  function choose(value: string): void {
    const model = parseModelKey(value)
    // Has to come before the store is changed: endLocalLiveTranslation does nothing unless OpusMT
    // is still the current service. After the switch, live translation would stay on and go to the
    // web service.
    if (!model && !isLive) endLocalLiveTranslation()
    if (model) setTranslateService(TranslateService.OpusMT, model)
    else setTranslateService(value as TranslateService)
  }

  // OpusMT can be the service while no model is chosen. There is nothing to make a model key from
  // then, so the bare service is the value.
  const isLocal = translateService === TranslateService.OpusMT && opusMTModel !== null
  return { options, hintFor, choose, value: isLocal ? toModelKey(opusMTModel) : translateService }
}
