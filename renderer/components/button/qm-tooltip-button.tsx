/*
 * Wraps a `QmButton` in a tooltip whose translated text is also its `aria-description`, from which
 * the button takes its name when it has no `aria-label`, label or title.
 */
import { TOOLTIP_DELAY_MS, Tooltip, TooltipContent, type TooltipSide, TooltipTrigger } from '../overlay/tooltip'
import { useI18n } from '../text/use-i18n'
import { QmButton, type QmButtonProps } from './qm-button'

export interface QmTooltipButtonProps extends QmButtonProps {
  tooltip?: string
  side?: TooltipSide
  isPortal?: boolean
}

export function QmTooltipButton({ tooltip, side, isPortal, ...button }: QmTooltipButtonProps) {
  const t = useI18n()
  const text = tooltip ? t(tooltip) : undefined
  // Without text the tooltip is disabled, but the button is rendered all the same.
  return (
    <Tooltip disabled={!text}>
      <TooltipTrigger
        id={button.id}
        delay={TOOLTIP_DELAY_MS}
        render={<QmButton aria-description={text} {...button} />}
      />
      <TooltipContent side={side} isPortal={isPortal}>
        <p>{text}</p>
      </TooltipContent>
    </Tooltip>
  )
}
