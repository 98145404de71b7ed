/*
 * Lets the user pick a microphone and shows whether a recording is listening to it. The device
 * store holds the list, the choice and the off switch; the props say only whether a recording
 * listens and how loud it is. From these the component derives one status, which then drives the
 * dot, the bars and the warning about a muted device. The picker sits in its own memoized
 * component, so the fast level updates pass it by.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { showAlert } from '@renderer/components/dialog/alert-dialog-provider'
import {
  AudioVisualizer,
  type BarColor,
  VOICE_CENTER_VISUALIZER_COMPACT_PRESET,
} from '@renderer/components/display/audio-visualizer'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { refreshMicrophones } from '@renderer/services/refresh-microphones'
import { useDeviceStore, useDevicesActionsSelector, useDevicesDataSelector } from '@renderer/store/devices.store'
import { cn } from '@renderer/utils/cn'
import { dismissNotification, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { Mic, MicOff } from 'lucide-react'
import { memo, useEffect } from 'react'
import { type MicrophoneStatus, QmMicrophoneStatusDot } from './microphone-status-dot'

interface QmMicrophoneProps {
  /** Shows the switch that turns the microphone off for all recordings. Only then does that switch count here. */
  isDisplayToggleBtn?: boolean
  /** Shows the status and the level. */
  isVoicePlaceholder?: boolean
  /** A recording is listening. */
  isDisplayVoice?: boolean
  /** 0 to 100. */
  volume?: number
  voiceBarColor?: BarColor
  isFullWidth?: boolean
  className?: string
  surfaceClassName?: string
  selectButtonClassName?: string
  selectClassName?: string
}

const STATUS_LABELS: Record<MicrophoneStatus, string> = {
  live: I18nKey.realtimeApp.status.listening,
  ready: I18nKey.realtimeApp.status.ready,
  off: I18nKey.realtimeApp.status.stopped,
}
/**
 * The bars stay in place in all three states and only fade, so the row keeps its width when the
 * status changes.
 */
const BAR_OPACITY: Record<MicrophoneStatus, string> = { live: '', ready: 'opacity-25', off: 'opacity-12' }

const Divider = () => <span className="h-4 w-px shrink-0 bg-border" />

/**
 * Pressed means that the microphone is on, hence the negated flag. The tooltip names what a click
 * will do, not the present state.
 */
function MicrophoneSwitch() {
  const { isCloseMicrophone } = useDevicesDataSelector()
  const { closeMicrophone } = useDevicesActionsSelector()
  const { enable, disable } = I18nKey.options.microphone
  return (
    <QmTooltipButton
      size="icon"
      variant="ghost"
      tooltip={isCloseMicrophone ? enable : disable}
      aria-pressed={!isCloseMicrophone}
      leftSection={isCloseMicrophone ? <MicOff size={14} className="text-destructive" /> : <Mic size={14} />}
      onClick={() => closeMicrophone(!isCloseMicrophone)}
    />
  )
}

/**
 * These are all strings and booleans, which compare equal while unchanged. An object or an inline
 * callback added here would be new at each render of the parent and defeat the memo below.
 */
type MicrophoneSelectProps = Pick<QmMicrophoneProps, 'isFullWidth' | 'selectClassName' | 'selectButtonClassName'> & {
  hasIcon: boolean
}

/** The level beside it changes 30 times a second. */
const MicrophoneSelect = memo(function MicrophoneSelect({ isFullWidth, hasIcon, ...props }: MicrophoneSelectProps) {
  const t = useI18n()
  const { inputDevices, inputDevice } = useDevicesDataSelector()
  const { setAudioDevice } = useDevicesActionsSelector()

  function choose(value: string) {
    // A virtual device is announced but not refused: the alert is not awaited, and the choice is
    // stored at once.
    if (inputDevices.find((device) => device.value === value)?.isVirtual) {
      void showAlert(I18nKey.alert.virtualMicrophone)
    }
    setAudioDevice(value)
  }

  // The browser does not always tell when one is plugged in.
  const refresh = () => void refreshMicrophones(PERMISSION_DEBUG_SOURCE.microphonePicker)
  // The empty list makes this a single read when the picker mounts. Later reads come from opening
  // the list, while closing it triggers none.
  useEffect(refresh, [])

  return (
    <QmSelect
      hideLabel
      label={I18nKey.options.microphone.label}
      value={inputDevice}
      onChange={choose}
      onOpenChange={(isOpen) => isOpen && refresh()}
      optionTitleWrap
      data={inputDevices.map(({ value, label, isFollowSystem }) => ({
        value,
        label: isFollowSystem ? t(I18nKey.options.microphone.followSystem) : label,
      }))}
      leftSection={hasIcon && <Mic size={14} />}
      className={cn('min-w-0', isFullWidth ? 'flex-1' : 'max-w-[min(26rem,100vw-10rem)]', props.selectClassName)}
      buttonClassName={cn('h-7 w-full border-0 bg-transparent shadow-none', props.selectButtonClassName)}
      contentClassName="min-w-(--anchor-width) max-w-[min(42rem,100vw-3rem)]"
    />
  )
})

/** Says for as long as it is true that a recording gets nothing but silence. */
function useMutedNotice(isListening: boolean): void {
  // The selector asks again on store changes, but the component renders again only when the answer
  // differs.
  const isMuted = useDeviceStore((store) => store.actions.isMuted())
  useEffect(() => {
    if (!isListening || !isMuted) return
    // Without auto-close the warning would stay for good, so its handle is kept for the cleanup.
    // That dismisses it when the device is unmuted, when listening ends or when the component
    // unmounts.
    const notice = sendWarning(I18nKey.recording.errors.microphoneMuted, { autoClose: false })
    return () => dismissNotification(notice)
  }, [isListening, isMuted])
}

/** Chooses the microphone, and shows what a running recording hears. It opens no device itself. */
export function QmMicrophone(props: QmMicrophoneProps) {
  const { isDisplayToggleBtn = true, isVoicePlaceholder = true, isDisplayVoice = false } = props
  const t = useI18n()
  const { isCloseMicrophone } = useDevicesDataSelector()
  // The store's flag counts only where the switch is shown. Without it the user could not see why
  // the microphone is off, nor turn it on here.
  const isOff = isDisplayToggleBtn && isCloseMicrophone
  // Off wins over live: with the switch shown and the microphone closed, a running recording still
  // shows as stopped.
  const status: MicrophoneStatus = isOff ? 'off' : isDisplayVoice ? 'live' : 'ready'
  // Tied to live, so a microphone that was switched off on purpose raises no warning about being
  // muted.
  useMutedNotice(status === 'live')
  return (
    <div className={cn('min-w-0', props.isFullWidth ? 'w-full' : 'w-fit', props.className)}>
      <div
        className={cn(
          'flex h-8 items-center gap-1.5 rounded-md border border-input bg-background px-0.5',
          isOff && 'bg-muted/50',
          props.surfaceClassName,
        )}
      >
        {isDisplayToggleBtn && <MicrophoneSwitch />}
        {isDisplayToggleBtn && <Divider />}
        {!isDisplayToggleBtn && isVoicePlaceholder && <Mic size={14} className="ml-2 shrink-0 text-muted-foreground" />}
        <MicrophoneSelect
          isFullWidth={props.isFullWidth}
          hasIcon={!isDisplayToggleBtn && !isVoicePlaceholder}
          selectClassName={props.selectClassName}
          selectButtonClassName={props.selectButtonClassName}
        />
        {isVoicePlaceholder && (
          <div className="flex shrink-0 items-center gap-1.5 pr-2" data-status={status}>
            <Divider />
            <QmMicrophoneStatusDot status={status} label={t(STATUS_LABELS[status])} />
            <AudioVisualizer
              {...VOICE_CENTER_VISUALIZER_COMPACT_PRESET}
              height={18}
              volume={props.volume}
              isActive={status === 'live'}
              barColor={props.voiceBarColor}
              className={BAR_OPACITY[status]}
            />
          </div>
        )}
      </div>
    </div>
  )
}
