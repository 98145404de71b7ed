/*
 * Pins a div near the edges of its containing block, or of a portal's target when `withinPortal`
 * is set. A named corner first becomes two edge distances, which join the inline style.
 */
import { cn } from '@renderer/utils/cn'
import type { ComponentProps } from 'react'
import { createPortal } from 'react-dom'

type Corner = 'top-left' | 'top-right' | 'bottom-left' | 'bottom-right'
type Distances = Partial<Record<'top' | 'right' | 'bottom' | 'left', number>>

interface AffixProps extends ComponentProps<'div'> {
  position?: Corner | Distances
  /** From both edges of a named corner, in pixels. */
  offset?: number
  zIndex?: number
  withinPortal?: boolean
  portalProps?: { target?: Element | string | null }
}

/**
 * 'top-left' with an offset of 20 gives { top: 20, left: 20 }. An object is used as it is, and
 * `offset` then has no effect.
 */
function distancesOf(position: Corner | Distances, offset: number): Distances {
  if (typeof position !== 'string') return position
  return {
    [position.startsWith('top-') ? 'top' : 'bottom']: offset,
    [position.endsWith('-left') ? 'left' : 'right']: offset,
  }
}

export function Affix(props: AffixProps) {
  const { position = 'bottom-right', offset = 20, zIndex = 1000, withinPortal, portalProps, ...element } = props
  const pinned = (
    <div
      {...element}
      className={cn('pointer-events-auto absolute', element.className)}
      style={{ zIndex, ...distancesOf(position, offset), ...element.style }}
    />
  )
  if (!withinPortal) return pinned
  // A string is taken as a selector; one without a match, like a missing target, ends at
  // `document.body`.
  const target = portalProps?.target
  return createPortal(pinned, (typeof target === 'string' ? document.querySelector(target) : target) ?? document.body)
}
