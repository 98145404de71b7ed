import { QmTooltipContent } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import type { LucideIcon } from 'lucide-react'
import { createContext, type ReactElement, type ReactNode, use } from 'react'

export const TONES = {
  accent: 'text-primary',
  applied: 'text-primary opacity-80',
  warning: 'text-warning',
  error: 'text-destructive',
  muted: 'text-muted-foreground',
}

export interface StatusLook {
  /** A key or a finished text. It also names the icon for screen readers. */
  tooltip: string
  tone: keyof typeof TONES
  /** Marks work that is under way. */
  shimmer?: boolean
  /** Percent. */
  progress?: number
}

/** A tooltip costs more to build than the rest of its row, so a row builds its own when the pointer first enters it. */
export const TooltipsWanted = createContext(false)

export function StatusTooltip({ tooltip, children }: { tooltip: ReactNode; children: ReactElement }) {
  return use(TooltipsWanted) ? (
    <QmTooltipContent side="top" tooltip={tooltip}>
      {children}
    </QmTooltipContent>
  ) : (
    children
  )
}

function StatusTooltipText({ label, progress = 0 }: { label: string; progress?: number }) {
  return (
    <>
      <p>{label}</p>
      {progress > 0 && <p className="text-[11px] tabular-nums">{Math.round(progress)}%</p>}
    </>
  )
}

export function StatusIconWithTooltip({
  icon: Icon,
  tooltip,
  tone,
  shimmer,
  progress,
}: StatusLook & { icon: LucideIcon }) {
  const label = useI18n()(tooltip)
  return (
    <StatusTooltip tooltip={<StatusTooltipText label={label} progress={progress} />}>
      <span
        role="img"
        aria-label={label}
        className={cn('grid size-4 shrink-0 place-items-center rounded-sm', TONES[tone], shimmer && 'qm-shimmer')}
      >
        <Icon size={12} />
      </span>
    </StatusTooltip>
  )
}
