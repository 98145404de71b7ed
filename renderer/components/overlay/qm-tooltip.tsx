import { CircleHelp } from 'lucide-react'
import type { ReactElement, ReactNode } from 'react'
import { useI18n } from '../text/use-i18n'
import { Tooltip, TooltipContent, type TooltipSide, TooltipTrigger } from './tooltip'

interface QmTooltipContentProps {
  tooltip?: ReactNode
  side?: TooltipSide
  /** Becomes the trigger itself, so it must hand its properties on to an element. */
  children: ReactElement
}

export function QmTooltipContent({ tooltip, side, children }: QmTooltipContentProps) {
  const t = useI18n()
  if (!tooltip) return children
  return (
    <Tooltip>
      <TooltipTrigger render={children} />
      <TooltipContent side={side} className="max-w-80">
        {typeof tooltip === 'string' ? <p>{t(tooltip)}</p> : tooltip}
      </TooltipContent>
    </Tooltip>
  )
}

/** A help icon that the keyboard reaches too. Its text also stays under the pointer, which a magnifier follows. */
export function QmTooltip({ tooltip }: { tooltip: string }) {
  const t = useI18n()
  return (
    <Tooltip disableHoverablePopup={false}>
      <TooltipTrigger
        closeOnClick={false}
        aria-label={t(tooltip)}
        className="qm-motion-highlight shrink-0 cursor-help rounded-full text-muted-foreground hover:text-foreground"
      >
        <CircleHelp size={16} />
      </TooltipTrigger>
      <TooltipContent className="max-w-80">
        <p>{t(tooltip)}</p>
      </TooltipContent>
    </Tooltip>
  )
}
