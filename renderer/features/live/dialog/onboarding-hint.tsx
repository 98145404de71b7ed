/*
 * Draws a hint with an optional icon, title, detail and actions, either as a bordered row or as a
 * centred column. The texts pass through the translation function, so callers hand over i18n keys.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import type { ReactNode } from 'react'

interface RealtimeOnboardingHintProps {
  icon?: ReactNode
  title?: string
  description: string
  detail?: string
  actions?: ReactNode
  variant?: 'banner' | 'center'
  className?: string
  'data-testid'?: string
}

/** What to do first, above a screen's content or in place of it. */
export function RealtimeOnboardingHint(props: RealtimeOnboardingHintProps) {
  // The test id stays in props because its hyphenated name can't be a plain variable.
  const { icon, title, description, detail, actions, variant = 'banner', className } = props
  const t = useI18n()
  // Decides both the outer layout and the width of the text. Without a title, the description gets
  // the medium weight, so that the hint still has a leading line.
  const isBanner = variant === 'banner'
  return (
    <div
      data-testid={props['data-testid']}
      className={cn(
        isBanner
          ? 'flex items-center gap-3 rounded-xl border bg-muted/40 px-4 py-3'
          : 'flex flex-col items-center justify-center gap-3 p-6 text-center',
        className,
      )}
    >
      {icon && (
        <span className="grid size-9 shrink-0 place-items-center rounded-lg bg-primary/10 text-primary">{icon}</span>
      )}
      <div className={cn('min-w-0', isBanner ? 'flex-1' : 'max-w-md')}>
        {title && <p className="font-semibold">{t(title)}</p>}
        <p className={cn(!title && 'font-medium')}>{t(description)}</p>
        {detail && <p className="mt-0.5 text-muted-foreground text-xs">{t(detail)}</p>}
      </div>
      {actions}
    </div>
  )
}
