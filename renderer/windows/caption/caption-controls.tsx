/*
 * Draws the row of buttons in the corner of the caption window. It keeps no state of its own: what
 * it shows comes from the view model, and a press either changes the caption store or calls a
 * handler of the model. A changed setting comes back through the model, whose effects also pass
 * the pin and the opacity on over IPC.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Popover, PopoverContent, PopoverTrigger } from '@renderer/components/overlay/popover'
import { useCaptionStoreActions } from '@renderer/features/live/captions/caption.store'
import { I18nKey } from '@shared/i18n/keys'
import { AudioWaveform, Pause, Pin, PinOff, Play, SlidersHorizontal, Sparkles, X } from 'lucide-react'
import { CaptionSliderControl } from './caption-slider-control'
import type { CaptionViewModel } from './use-caption-view-model'

const ICON = { size: 14 }

export function CaptionControls({ model }: { model: CaptionViewModel }) {
  const { config, sessionStatus, settingsOpened, settingsPanelWidth, onTogglePause, onClose } = model
  // Each updateConfig call below names just the field that changes, so one control does not carry
  // along an old value of another.
  const { updateConfig, setSettingsOpened } = useCaptionStoreActions()
  // The first button is there for running and paused alone, the same two states in which
  // onTogglePause sends a command; in stopping or idle a press would do nothing.
  const isPaused = sessionStatus === 'paused'
  // Any style but karaoke is treated as focus, so the button always has a style to switch to.
  const isKaraoke = config.visualStyle === 'karaoke'
  // Without the const assertion both values would widen to string, which a prop typed as a union
  // of names does not accept.
  const look = { size: 'mini-icon', variant: 'ghost' } as const
  return (
    <div data-no-dragable className="absolute top-2 right-2 z-20 flex gap-0.5 rounded-md bg-background text-white/70">
      {(isPaused || sessionStatus === 'running') && (
        <QmTooltipButton
          {...look}
          tooltip={isPaused ? I18nKey.common.resume : I18nKey.common.pause}
          leftSection={isPaused ? <Play {...ICON} /> : <Pause {...ICON} />}
          ignoresDoubleClick
          onClick={onTogglePause}
        />
      )}
      <QmTooltipButton
        {...look}
        tooltip={I18nKey.stream.alwaysOnTop}
        aria-pressed={config.alwaysOnTop}
        leftSection={config.alwaysOnTop ? <Pin {...ICON} /> : <PinOff {...ICON} />}
        onClick={() => updateConfig({ alwaysOnTop: !config.alwaysOnTop })}
      />
      <Popover open={settingsOpened} onOpenChange={setSettingsOpened}>
        <PopoverTrigger
          render={<QmButton {...look} title={I18nKey.settings.title} leftSection={<SlidersHorizontal {...ICON} />} />}
        />
        <PopoverContent
          align="end"
          sideOffset={0}
          finalFocus={false}
          className="px-3 py-2"
          style={{ width: settingsPanelWidth }}
        >
          <CaptionSliderControl
            label={I18nKey.stream.backgroundOpacity}
            min={0.8}
            max={1}
            value={config.windowOpacity}
            onChange={(windowOpacity) => updateConfig({ windowOpacity })}
          />
        </PopoverContent>
      </Popover>
      <QmTooltipButton
        {...look}
        tooltip={isKaraoke ? I18nKey.stream.captionStyleKaraokeTooltip : I18nKey.stream.captionStyleFocusTooltip}
        leftSection={isKaraoke ? <AudioWaveform {...ICON} /> : <Sparkles {...ICON} />}
        onClick={() => updateConfig({ visualStyle: isKaraoke ? 'focus' : 'karaoke' })}
      />
      <QmTooltipButton
        {...look}
        tooltip={I18nKey.global.actions.close}
        leftSection={<X {...ICON} />}
        onClick={onClose}
      />
    </div>
  )
}
