/*
 * Draws progress as an SVG ring with a label in its centre. A faint full circle lies below a
 * coloured one, whose single dash is shifted to leave only the reached share visible.
 */
import { cn } from '@renderer/utils/cn'
import type { ComponentProps, ReactNode } from 'react'

interface RingProgressProps extends ComponentProps<'span'> {
  /** In percent. */
  value: number
  /** In pixels, as `thickness` is. */
  size?: number
  thickness?: number
  color?: string
  backgroundColor?: string
  /** Stands in the centre instead of the percentage. */
  label?: ReactNode
  /**
   * When false, a given `label` is left out too.
   */
  showLabel?: boolean
  animate?: boolean
}

export function RingProgress({
  value,
  size = 120,
  thickness = 8,
  color = 'var(--color-primary)',
  backgroundColor = 'var(--color-muted-foreground)',
  label,
  showLabel = true,
  animate = true,
  className,
  style,
  ...container
}: RingProgressProps) {
  // `|| 0` catches NaN, which would pass through both Math calls.
  const percent = Math.min(100, Math.max(0, value || 0))
  // A stroke straddles its radius, so the thickness comes off the diameter: 120 and 8 give a
  // radius of 56, with the outer edge exactly at 60.
  const circle = { cx: size / 2, cy: size / 2, r: (size - thickness) / 2, strokeWidth: thickness, fill: 'none' }
  // Serves as the dash length. At about 351.9, a value of 25 percent shifts the dash by about
  // 263.9.
  const circumference = 2 * Math.PI * circle.r
  return (
    <span
      className={cn('relative inline-grid shrink-0 place-items-center', className)}
      style={{ width: size, height: size, ...style }}
      {...container}
    >
      <svg aria-hidden="true" width={size} height={size} className="-rotate-90 pointer-events-none absolute inset-0">
        <circle {...circle} stroke={backgroundColor} opacity={0.2} />
        <circle
          {...circle}
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={circumference}
          strokeDashoffset={circumference * (1 - percent / 100)}
          className={cn(animate && 'transition-[stroke-dashoffset] duration-200 ease-out')}
        />
      </svg>
      {showLabel && (label ?? `${Math.round(percent)}%`)}
    </span>
  )
}
