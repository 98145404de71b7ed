/*
 * Draws a narrow column of icon buttons, one for each tab of the side panel, and highlights the
 * chosen one. The caller holds both the choice and the open state, so a click only reports back
 * through its callbacks.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { motionPreset } from '@renderer/styles/motion'
import { cn } from '@renderer/utils/cn'
import { m } from 'motion/react'
import { type SideChoice, useTranscriptionSideOptions } from './side-options'

const MINI_RAIL_WIDTH = 40
const AWAY = { opacity: 0, x: 10 }

export interface NoteSideMiniRailProps extends SideChoice {
  onOpenNoteSide: () => void
  /**
   * False skips only the entrance: the rail then starts in its final place, while the exit
   * movement stays defined.
   */
  shouldAnimate: boolean
}

/** The side panel, folded up. */
export function NoteSideMiniRail({ sideType, setSideType, onOpenNoteSide, shouldAnimate }: NoteSideMiniRailProps) {
  return (
    <m.div
      initial={shouldAnimate && AWAY}
      animate={{ opacity: 1, x: 0 }}
      exit={AWAY}
      transition={motionPreset.fade.transition}
      style={{ width: MINI_RAIL_WIDTH }}
      className="flex shrink-0 flex-col items-center gap-1 border-l py-2"
    >
      {useTranscriptionSideOptions().map(({ value, label, Icon }) => (
        <QmTooltipButton
          key={value}
          size="icon"
          variant="ghost"
          side="left"
          tooltip={label}
          leftSection={<Icon size={16} />}
          className={cn(value === sideType && 'bg-primary/10 text-primary')}
          onClick={() => {
            // Also runs for the tab already chosen, because the click must still open the panel.
            setSideType(value)
            onOpenNoteSide()
          }}
        />
      ))}
    </m.div>
  )
}
