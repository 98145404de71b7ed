import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useTranslationStore } from '@renderer/store/translation.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { RealtimeTranslationConfig, RealtimeTranslationPolicy } from '@shared/translation/live'
import { isApiKeyRequiredService, TranslateService } from '@shared/translation/services'
import type { LiveScope } from '@shared/types/live-scope'
import { useEffect } from 'react'

const RETRY_MS = 1000

type TranslationSettings = ReturnType<typeof useTranslationStore.getState>

/** Only what the chosen service uses, so that a change of anything else is none. */
export function buildRealtimeTranslationConfigSnapshot(settings: TranslationSettings): RealtimeTranslationConfig {
  const { translateService: service, sourceLang, targetLang, translationTimeoutSec } = settings
  return {
    ...{ service, sourceLang, targetLang },
    timeoutMs: translationTimeoutSec * 1000,
    ...(service === TranslateService.Yandex && { yandexFolderId: settings.yandexFolderId }),
    ...(service === TranslateService.MicrosoftAzure && { azureTranslatorRegion: settings.azureTranslatorRegion }),
    ...(service === TranslateService.OpusMT && {
      opusMTModel: settings.enabledOpusMTModel ? settings.opusMTModel : null,
    }),
  }
}

/** Tells one configuration from another. It knows the service's key only by its fingerprint. */
export function buildRealtimeTranslationConfigKey(settings: TranslationSettings): string {
  const { translateService: service, keyFingerprints } = settings
  const secret = isApiKeyRequiredService(service) ? keyFingerprints[service] : undefined
  return JSON.stringify({ ...buildRealtimeTranslationConfigSnapshot(settings), secret })
}

export const useRealtimeTranslationConfigKey = () => useTranslationStore(buildRealtimeTranslationConfigKey)

/** What the main process was last told about each source, or is being told. */
const latestPolicies = new Map<LiveScope, string>()

/** Repeats what was not answered: text must not go on to a service after the user has switched it off. */
async function sendPolicy(scope: LiveScope, policy: RealtimeTranslationPolicy): Promise<void> {
  const text = JSON.stringify([policy.enabled, policy.configKey])
  if (latestPolicies.get(scope) === text) return
  latestPolicies.set(scope, text)
  while (latestPolicies.get(scope) === text) {
    try {
      await ipcAction.realtimeSessionAuthority.updateTranslationPolicy({ scope, ...policy })
      return
    } catch (error) {
      const context = { scope, error: tryGetErrorMessage(error) }
      OBS_LOGGER.warn({ event: 'realtime.translation.policy', message: 'The policy did not arrive', context })
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    }
  }
}

interface PolicyOptions {
  scope: LiveScope
  enabled: boolean
}

/** Keeps the main process informed whether, and how, it is to translate what this source hears. */
export function useRealtimeSessionAuthorityController({ scope, enabled }: PolicyOptions): void {
  const configKey = useRealtimeTranslationConfigKey()
  useEffect(() => {
    const config = buildRealtimeTranslationConfigSnapshot(useTranslationStore.getState())
    void sendPolicy(scope, { enabled, config, configKey })
  }, [scope, enabled, configKey])
}
