import { Tooltip as Primitive } from '@base-ui/react/tooltip'
import { cn } from '@renderer/utils/cn'
import type { Styled } from '../styled'
import { PortalHost } from './portal-host'

export const TOOLTIP_DELAY_MS = 300

export type TooltipSide = 'top' | 'right' | 'bottom' | 'left'

export function TooltipProvider({ delay = TOOLTIP_DELAY_MS, ...props }: Primitive.Provider.Props) {
  return <Primitive.Provider delay={delay} {...props} />
}

/** What it covers can still be clicked. */
export function Tooltip(props: Primitive.Root.Props) {
  return <Primitive.Root disableHoverablePopup {...props} />
}

/** Opens on hover and on keyboard focus, but not on the focus that a click or an opening dialog gives. */
export const TooltipTrigger = Primitive.Trigger

export function TooltipPortal({ isPortal = true, ...props }: Primitive.Portal.Props & { isPortal?: boolean }) {
  return <PortalHost isPortal={isPortal}>{(host) => <Primitive.Portal container={host} {...props} />}</PortalHost>
}

type TooltipContentProps = Styled<Primitive.Popup.Props> &
  Pick<Primitive.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'anchor'> & { isPortal?: boolean }

/** One that stays, as after a dialog, must not lie over the buttons that close the window. The title bar is 40 px high. */
const COLLISION_PADDING = { top: 40, right: 5, bottom: 5, left: 5 }

/** Brings its own portal. */
export function TooltipContent(props: TooltipContentProps) {
  const { side, sideOffset = 4, align, anchor, isPortal, className, ...popup } = props
  return (
    <TooltipPortal isPortal={isPortal}>
      <Primitive.Positioner
        {...{ side, sideOffset, align, anchor }}
        collisionPadding={COLLISION_PADDING}
        className="z-50 data-anchor-hidden:invisible"
      >
        <Primitive.Popup
          role="tooltip"
          className={cn(
            'qm-motion-surface wrap-anywhere max-w-72 rounded-md bg-primary px-2 py-1 text-primary-foreground text-xs shadow-md',
            className,
          )}
          {...popup}
        />
      </Primitive.Positioner>
    </TooltipPortal>
  )
}
