import { ShimmerBar } from '@renderer/components/display/shimmer-bar'
import { cn } from '@renderer/utils/cn'
import { Languages } from 'lucide-react'

/** Words that are still being recognised. They change several times a second, so they don't move. */
export const RealtimePreviewText = ({ text, className }: { text: string; className?: string }) => (
  <span className={className}>{text}</span>
)

const TONES = {
  default: 'text-primary',
  muted: 'rounded-sm bg-primary/10 text-primary',
  /** On a dark ground. */
  inverse: 'text-white/80',
}

interface TranslationLoadingIndicatorProps {
  className?: string
  tone?: keyof typeof TONES
}

/** Stands in front of a line whose translation is on its way. */
export const TranslationLoadingIndicator = ({ className, tone = 'default' }: TranslationLoadingIndicatorProps) => (
  <ShimmerBar
    as="span"
    variant="icon"
    aria-hidden
    className={cn('mr-1.5 size-5 items-center justify-center align-middle', TONES[tone], className)}
  >
    <Languages size={16} />
  </ShimmerBar>
)
