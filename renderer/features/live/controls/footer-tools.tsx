/*
 * Draws the display switches of a live session's footer: translation, the caption window, detail
 * mode and automatic scrolling. It holds no state of its own: the values come in with data, a
 * click goes out through actions, and the new value returns with the next render. That lets one
 * footer serve whichever scope it is given.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import type { CalmLiveFields, liveActions } from '@renderer/store/live/live-fields'
import { I18nKey } from '@shared/i18n/keys'
import type { LiveScope } from '@shared/types/live-scope'
import { ArrowDownToLine, Clock } from 'lucide-react'
import type { ReactNode } from 'react'
import { CaptionWindow } from '../captions/caption-window-toggle'
import { RealtimeTranslation } from '../translation/realtime-translation'

interface ToggleProps {
  isOn: boolean
  setIsOn(isOn: boolean): void
  tooltip: string
  icon: ReactNode
}

/**
 * Fully controlled: a click asks for the opposite of the value last rendered, and the pressed look
 * changes when isOn comes back changed.
 */
const Toggle = ({ isOn, setIsOn, tooltip, icon }: ToggleProps) => (
  <QmTooltipButton
    size="icon"
    variant="outline"
    className="aria-pressed:bg-primary/10 aria-pressed:text-primary"
    aria-pressed={isOn}
    tooltip={tooltip}
    leftSection={icon}
    onClick={() => setIsOn(!isOn)}
  />
)

interface LiveFooterToolsProps {
  scope: LiveScope
  data: CalmLiveFields
  actions: Pick<ReturnType<typeof liveActions>, 'setEnableTranslation' | 'setIsUseDetailMode' | 'setAutoScroll'>
}

/** How the text of a live session is shown. All of it can change at any time. */
export function LiveFooterTools({ scope, data, actions }: LiveFooterToolsProps) {
  // Pending translations shimmer just while translation is on, so ids left over after switching it
  // off show nothing. The detail switch is left out for models with isAsrModel.
  const { isEnableTranslation, pendingTranslationIds, isAsrModel, isUseDetailMode, autoScroll } = data
  return (
    <>
      <RealtimeTranslation
        scope={scope}
        align="start"
        enabled={isEnableTranslation}
        onEnabledChange={actions.setEnableTranslation}
        showTriggerShimmer={isEnableTranslation && pendingTranslationIds.length > 0}
      />
      <CaptionWindow />
      {!isAsrModel && (
        <Toggle
          isOn={isUseDetailMode}
          setIsOn={actions.setIsUseDetailMode}
          tooltip={I18nKey.stream.useDetailMode}
          icon={<Clock size={16} />}
        />
      )}
      <Toggle
        isOn={autoScroll}
        setIsOn={actions.setAutoScroll}
        tooltip={I18nKey.stream.autoScrollTip}
        icon={<ArrowDownToLine size={16} />}
      />
    </>
  )
}
