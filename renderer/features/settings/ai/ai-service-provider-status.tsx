/*
 * Asks a provider whether its service can be reached and shows the outcome beside a button for
 * asking again. Each check runs as an observed operation, which the handler ends as a success, a
 * failure or a cancellation. The message on the screen follows from two states: whether a check is
 * running, and what the last one found.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { OfficialAiServiceProvider } from '@renderer/services/ai/official'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { observeOperation } from '@renderer/services/log'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { AiServiceType } from '@shared/types/enums'
import { useEffect, useEffectEvent, useState } from 'react'

interface AiServiceProviderStatusProps {
  /** None for the built-in service. */
  id?: number
  service: AiServiceType
}

/** Whether the service answers. It is asked when the status is first shown, and again at the user's wish. */
export function AiServiceProviderStatus({ id, service }: AiServiceProviderStatusProps) {
  const t = useI18n()
  const [isLoading, setIsLoading] = useState(false)
  /** Undefined before the first answer, and empty when all is well. */
  const [failure, setFailure] = useState<string>()

  const check = (forceCheck: boolean) =>
    observeOperation({
      event: 'ai_service.availability.check',
      context: { service, providerId: id ?? null, forceCheck },
      handler: async (operation) => {
        // The provider is looked up at each check, so one registered since the last check is
        // found.
        const provider = id ? AiServiceProvider.shared.providers.get(id) : OfficialAiServiceProvider.shared
        // Leaves before the loading state is set, so the button does not keep spinning and the
        // message stays as it was.
        if (!provider) return operation.end({ status: 'cancel', message: 'AI service provider not found' })
        setIsLoading(true)
        try {
          // No message from the provider means that all is well. It is stored as an empty string
          // to differ from undefined, and the display turns it into the success text.
          setFailure((await provider.isAvailable(forceCheck)) ?? '')
          operation.end({ status: 'success', message: 'AI service availability checked' })
        } catch (error) {
          // The user gets a general text, while the actual error goes into the operation.
          setFailure(I18nKey.error.accessAiServiceFailed)
          const message = 'AI service availability check failed'
          operation.end({ status: 'fail', message, extra: { error: tryGetErrorMessage(error) } })
        }
        setIsLoading(false)
      },
    })

  // The effect event reads the current props without making them dependencies, so only another id
  // causes a new automatic check.
  const checkOnce = useEffectEvent(() => void check(false))
  useEffect(() => checkOnce(), [id])

  return (
    <div className="flex items-center justify-between gap-3 text-xs">
      <span
        role="status"
        data-testid="settings-ai-service-status"
        className={cn('wrap-anywhere min-w-0', failure ? 'text-destructive' : 'text-success')}
      >
        {!isLoading && failure !== undefined && t(failure || I18nKey.success.accessAiServiceSuccess)}
      </span>
      <QmButton
        size="xs"
        variant="text"
        label={I18nKey.common.checkStatus}
        loading={isLoading}
        onClick={() => void check(true)}
      />
    </div>
  )
}
