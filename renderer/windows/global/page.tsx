/*
 * Draws the live text window: a drag bar with its buttons, a notice and the feed of transcribed
 * text. The child session hook supplies the text, the notice and the running status, and the
 * status decides which session button the bar offers. Pausing, closing and pinning go out as IPC
 * calls, and a rejected call is only logged. The pin choice lives in the store, from which an
 * effect carries it to the window.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { LiveNotice } from '@renderer/features/live/session/live-notice'
import { useGlobalRealtimeChildSession } from '@renderer/features/live/system/use-global-child-session'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useGlobalRealtimeActions, useGlobalRealtimeData } from '@renderer/store/live/global.store'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RunningStatus } from '@shared/types/enums'
import { Windows } from '@shared/types/windows'
import { Pause, Pin, PinOff, Play, X } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { GlobalRealtimeFeed } from './feed'
import './global-realtime.css'

const ID = Windows.GlobalRealtimeWindow

/** What fails leaves the text on the screen as it is. */
const warn = (error: unknown) =>
  OBS_LOGGER.warn({ event: 'global-realtime.window.control', extra: { error: tryGetErrorMessage(error) } })

interface ControlProps {
  tooltip: string
  icon: ReactNode
  /**
   * Left undefined for a plain button. React then omits aria-pressed, so that only the pin is
   * announced as a toggle.
   */
  isPressed?: boolean
  /**
   * Set for pause and resume, whose command flips with the status: a second quick click could undo
   * the first.
   */
  ignoresDoubleClick?: boolean
  onClick(): unknown
}

/**
 * Takes isPressed out of the rest because the button gets it as aria-pressed. The remaining props
 * are spread last and would win over a fixed one of the same name.
 */
const Control = ({ icon, isPressed, ...button }: ControlProps) => (
  <QmTooltipButton
    size="mini-icon"
    variant="ghost"
    side="bottom"
    aria-pressed={isPressed}
    className="text-white/70 hover:bg-white/15 hover:text-white aria-pressed:text-white"
    leftSection={icon}
    {...button}
  />
)

function Controls({ sessionStatus }: { sessionStatus: RunningStatus }) {
  const { isAlwaysOnTop } = useGlobalRealtimeData()
  const { setAlwaysOnTop } = useGlobalRealtimeActions()
  const isPaused = sessionStatus === RunningStatus.Paused
  // Any status but Paused gives 'pause' here, yet the button is drawn for Paused and Running
  // alone, so no other status can send it.
  const command = isPaused ? 'resume' : 'pause'

  // Runs on mount as well as after each change, so a pin choice already in the store reaches a
  // newly opened window. The button therefore just flips the store and makes no IPC call itself.
  useEffect(() => {
    ipcAction.windows.setAlwaysOnTop(isAlwaysOnTop, ID).catch(warn)
  }, [isAlwaysOnTop])

  return (
    <div data-no-dragable className="flex gap-0.5">
      {(isPaused || sessionStatus === RunningStatus.Running) && (
        <Control
          tooltip={isPaused ? I18nKey.common.resume : I18nKey.common.pause}
          icon={isPaused ? <Play size={14} /> : <Pause size={14} />}
          ignoresDoubleClick
          onClick={() => ipcAction.realtimeSessionControl.dispatchCommand({ scope: 'global', command }).catch(warn)}
        />
      )}
      <Control
        tooltip={I18nKey.stream.alwaysOnTop}
        isPressed={isAlwaysOnTop}
        icon={isAlwaysOnTop ? <Pin size={14} /> : <PinOff size={14} />}
        onClick={() => setAlwaysOnTop(!isAlwaysOnTop)}
      />
      <Control
        tooltip={I18nKey.common.close}
        icon={<X size={14} />}
        onClick={() => ipcAction.windows.closeWindow(ID).catch(warn)}
      />
    </div>
  )
}

/** What the computer plays, as text above the other programs. */
export function GlobalRealtimePage() {
  const { latestTranscribe, notice, sessionStatus } = useGlobalRealtimeChildSession()
  return (
    <main className="flex h-full flex-col text-white">
      <header data-dragable className="flex h-7 shrink-0 items-center justify-end px-1.5">
        <Controls sessionStatus={sessionStatus} />
      </header>
      <LiveNotice text={notice} className="mx-6 mb-2 bg-black/40" />
      <GlobalRealtimeFeed latestTranscribe={latestTranscribe} />
    </main>
  )
}
