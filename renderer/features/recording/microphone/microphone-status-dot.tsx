/*
 * Shows a microphone's status as a small dot with a tooltip. The status alone decides the look:
 * live adds a pulsing halo, ready is a plain grey dot, and off is a hollow one with a stroke
 * through it.
 */
import { Tooltip, TooltipContent, TooltipTrigger } from '@renderer/components/overlay/tooltip'
import { cn } from '@renderer/utils/cn'

export type MicrophoneStatus = 'live' | 'ready' | 'off'

const DOTS: Record<MicrophoneStatus, string> = {
  live: 'border-background bg-success',
  ready: 'border-background bg-muted-foreground/60',
  off: 'border-muted-foreground/60 bg-background',
}

export function QmMicrophoneStatusDot({ status, label }: { status: MicrophoneStatus; label: string }) {
  // The label is both the tooltip and the accessible name, since colour and shape tell a screen
  // reader nothing.
  return (
    <Tooltip>
      <TooltipTrigger
        render={<span role="img" aria-label={label} className="relative grid size-4 shrink-0 place-items-center" />}
      >
        {status === 'live' && (
          <span className="absolute size-2.5 rounded-full bg-success/60 motion-safe:animate-[ping_1.4s_cubic-bezier(0,0,0.2,1)_infinite]" />
        )}
        <span className={cn('relative size-2.5 rounded-full border-2 transition-colors duration-300', DOTS[status])} />
        {status === 'off' && <span className="absolute h-px w-1.5 bg-muted-foreground" />}
      </TooltipTrigger>
      <TooltipContent>{label}</TooltipContent>
    </Tooltip>
  )
}
