/*
 * Lets the user switch the translation of one live source on or off and set up the service that
 * does it. The parent owns `enabled`; the component itself keeps no more than whether its popover
 * is open. The service key and the failure mark come from hooks that run above the choice between
 * the inline form and the popover, so both forms share them. Switching goes to the parent first,
 * then to the main process, and ends by closing the popover, which also commits the service key.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { ShimmerBar } from '@renderer/components/display/shimmer-bar'
import { Popover, PopoverContent, PopoverTrigger } from '@renderer/components/overlay/popover'
import { useI18n } from '@renderer/components/text/use-i18n'
import { TranslationServiceConfig } from '@renderer/features/translation/service/translation-service-config'
import { type ServiceKey, useServiceKey } from '@renderer/features/translation/service/use-service-key'
import { TranslationModelStatusIndicator } from '@renderer/features/translation/worker/model-status'
import { ipcAction } from '@renderer/ipc/action'
import { useTranslationStore } from '@renderer/store/translation.store'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { TRANSLATION_SCOPES } from '@shared/translation/live'
import { TranslateService } from '@shared/translation/services'
import type { LiveScope } from '@shared/types/live-scope'
import { Languages } from 'lucide-react'
import { useState } from 'react'
import { useTranslationFailure } from './use-translation-failure'

const texts = I18nKey.translation

interface RealtimeTranslationProps {
  scope: LiveScope
  enabled: boolean
  /**
   * Receives the wanted state, not the present one. The button changes when the owner passes that
   * value back as `enabled`.
   */
  onEnabledChange: (isOn: boolean) => void
  /** Sentences are still waiting for their translation. */
  showTriggerShimmer?: boolean
  /** The settings in place, without a button: the owner has a switch of its own. */
  isRenderContent?: boolean
  align?: 'start' | 'center' | 'end'
}

interface ContentProps {
  serviceKey: ServiceKey
  /**
   * Already false while translation is off, because the hook that supplies it checks `enabled`.
   */
  hasFailed: boolean
  isInline?: boolean
}

function RealtimeTranslationContent({ serviceKey, hasFailed, isInline }: ContentProps) {
  const t = useI18n()
  // The selector returns a boolean, so other changes in the store don't redraw this part. All
  // three conditions count: OpusMT chosen and enabled but with `opusMTModel` null still gives
  // false, and no model status is drawn.
  const isLocal = useTranslationStore(
    ({ translateService, enabledOpusMTModel, opusMTModel }) =>
      translateService === TranslateService.OpusMT && enabledOpusMTModel && opusMTModel !== null,
  )
  return (
    <>
      <TranslationServiceConfig isLive serviceKey={serviceKey} isMultiline={!isInline} />
      {isLocal && <TranslationModelStatusIndicator />}
      {hasFailed && (
        <p role="alert" className="text-destructive text-xs">
          {t(I18nKey.error.translateFailed)}
        </p>
      )}
    </>
  )
}

/** Whether and how a live session is translated as it is spoken. */
export function RealtimeTranslation(props: RealtimeTranslationProps) {
  const { scope, enabled, onEnabledChange, showTriggerShimmer = false, isRenderContent, align } = props
  const t = useI18n()
  const [open, setOpen] = useState(false)
  const serviceKey = useServiceKey()
  const hasFailed = useTranslationFailure(scope, enabled)
  // Must stay below the hooks: returning earlier would change the number of hooks called if
  // `isRenderContent` changed between renders.
  if (isRenderContent) return <RealtimeTranslationContent isInline {...{ serviceKey, hasFailed }} />

  // Both ways of closing pass through here, the popover's own and the one at the end of `toggle`.
  // Calling `setOpen(false)` directly would close the popover without committing the key. The
  // commit is not awaited, so closing doesn't wait for it.
  function changeOpen(isOpen: boolean) {
    setOpen(isOpen)
    if (!isOpen) void serviceKey.commit()
  }

  // `enabled` keeps its old value throughout this call, even after the parent has been told. Both
  // receivers therefore get the same `!enabled`: from false, the parent gets true and so does the
  // main process. A failed notification is shown to the user but doesn't undo the switch.
  function toggle() {
    onEnabledChange(!enabled)
    // The main process passes it on to the small windows.
    ipcAction.realtimeTranslation
      .notifyStateChanged({ scope: TRANSLATION_SCOPES[scope], enabled: !enabled })
      .catch(showFailure)
    changeOpen(false)
  }

  return (
    <Popover open={open} onOpenChange={changeOpen}>
      <PopoverTrigger
        render={
          <QmTooltipButton
            size="icon"
            variant="outline"
            className="aria-pressed:bg-primary/10 aria-pressed:text-primary"
            aria-pressed={enabled}
            tooltip={enabled ? texts.translationEnabled : texts.translationDisabled}
            data-testid="realtime-translation"
            leftSection={
              <ShimmerBar as="span" variant="icon" animate={showTriggerShimmer && !open} className="size-4">
                <Languages size={16} />
              </ShimmerBar>
            }
          />
        }
      />
      <PopoverContent align={align} aria-label={t(texts.title)} className="flex w-80 flex-col gap-3">
        <RealtimeTranslationContent {...{ serviceKey, hasFailed }} />
        <QmButton
          variant={enabled ? 'outline' : 'default'}
          className="w-full"
          leftSection={<Languages size={16} />}
          label={enabled ? texts.disableTranslation : texts.enableTranslation}
          onClick={toggle}
        />
      </PopoverContent>
    </Popover>
  )
}
