import { cn } from '@renderer/utils/cn'
import type { CSSProperties, ReactNode } from 'react'
import './beating.css'

interface BeatingProps {
  /** From one beat to the next. */
  seconds: number
  /** How large and how visible it is in mid-beat. */
  scale?: number
  opacity: number
  delay?: number
  className?: string
  children?: ReactNode
}

/** Swells or fades and comes back, without end. The speech engine needs the processor, so the browser does it alone. */
export function Beating({ seconds, scale = 1, opacity, delay = 0, className, children }: BeatingProps) {
  const style = {
    '--beat-scale': scale,
    '--beat-opacity': opacity,
    animationDuration: `${seconds}s`,
    animationDelay: `${delay}s`,
  }
  return (
    <span className={cn('dictation-beating', className)} style={style as CSSProperties}>
      {children}
    </span>
  )
}
