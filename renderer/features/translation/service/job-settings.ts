import type { useTranslateDataSelector } from '@renderer/store/translation.store'
import { toModelKey } from '@shared/translation/opus-mt'
import { TranslateService } from '@shared/translation/services'

/** What a job is told of the settings: nothing that belongs to another service. */
export function jobSettingsOf(settings: ReturnType<typeof useTranslateDataSelector>) {
  const { translateService: service, sourceLang, targetLang, opusMTModel } = settings
  const isLocal = service === TranslateService.OpusMT
  return {
    service,
    sourceLang,
    targetLang,
    modelKey: isLocal && opusMTModel ? toModelKey(opusMTModel) : null,
    timeoutMs: isLocal ? undefined : settings.translationTimeoutSec * 1000,
    /** Empty while it is still missing. */
    yandexFolderId: service === TranslateService.Yandex ? settings.yandexFolderId.trim() : undefined,
    azureTranslatorRegion: service === TranslateService.MicrosoftAzure ? settings.azureTranslatorRegion : undefined,
  }
}
