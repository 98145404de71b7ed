/*
 * Draws popovers as a surface over the page. PopoverContent lets splitPlacement take out the
 * properties that belong to the positioner, then nests portal, positioner and popup, so callers
 * pass one flat set of properties. PortalHost settles whether the popup goes to the top of the
 * page or stays in place.
 */
import { Popover as Primitive } from '@base-ui/react/popover'
import { cn } from '@renderer/utils/cn'
import type { Styled } from '../styled'
import { PortalHost } from './portal-host'
import { EDGE_DISTANCE, SURFACE } from './surface'

export const Popover = Primitive.Root
export const PopoverTrigger = Primitive.Trigger

export interface PlacementProps
  extends Pick<Primitive.Positioner.Props, 'side' | 'align' | 'sideOffset' | 'collisionPadding' | 'anchor'> {
  avoidCollisions?: boolean
}

/** Parts a popup's properties into those that place it, with the kit's defaults, and the rest. */
export function splitPlacement<Props extends PlacementProps>(props: Props) {
  const {
    side,
    align,
    anchor,
    sideOffset = 4,
    collisionPadding = EDGE_DISTANCE,
    avoidCollisions = true,
    ...rest
  } = props
  // With undefined the widget's own collision handling stays on; 'none' on both axes keeps the
  // requested side and alignment even where the popup does not fit.
  const collisionAvoidance = avoidCollisions ? undefined : ({ side: 'none', align: 'none' } as const)
  return [{ side, align, anchor, sideOffset, collisionPadding, collisionAvoidance, className: 'z-50' }, rest] as const
}

export function PopoverContent(props: Styled<Primitive.Popup.Props> & PlacementProps & { isPortal?: boolean }) {
  const [placement, { isPortal = true, className, ...popup }] = splitPlacement(props)
  return (
    <PortalHost isPortal={isPortal}>
      {(host) => (
        <Primitive.Portal container={host}>
          <Primitive.Positioner {...placement}>
            <Primitive.Popup className={cn(SURFACE, 'w-72 max-w-(--available-width) p-4', className)} {...popup} />
          </Primitive.Positioner>
        </Primitive.Portal>
      )}
    </PortalHost>
  )
}
