import { cn } from '@renderer/utils/cn'
import type { ElementType, HTMLAttributes } from 'react'
import './shimmer-bar.css'

interface ShimmerBarProps extends HTMLAttributes<HTMLElement> {
  as?: ElementType
  variant?: 'surface' | 'text' | 'icon'
  /** Without the shimmer the layout stays the same. */
  animate?: boolean
}

/** A highlight that sweeps over a bar, a text or an icon while work is under way. */
export function ShimmerBar(props: ShimmerBarProps) {
  const { as: Root = 'div', variant = 'surface', animate = true, className, style, children, ...attributes } = props
  const isInline = Root === 'span'
  const Layer = isInline ? 'span' : 'div'
  const isSurface = variant === 'surface'
  const layout = cn('flex items-center', variant !== 'text' && 'justify-center')
  return (
    <Root
      {...attributes}
      className={cn('relative', variant !== 'text' && 'overflow-hidden', className)}
      style={isInline ? { ...style, display: 'inline-flex' } : style}
    >
      {children != null && <Layer className={cn(layout, 'relative size-full', isSurface && 'z-1')}>{children}</Layer>}
      {animate && (
        <Layer aria-hidden inert className={cn(layout, 'qm-shimmer-layer')} data-variant={variant}>
          {!isSurface && children}
        </Layer>
      )}
    </Root>
  )
}

ShimmerBar.displayName = 'ShimmerBar'
