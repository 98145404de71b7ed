/*
 * Draws one titled block of settings: a header above a tinted box with the children. The header is
 * either the caller's own node or one built from the title and the description, whose texts go
 * through `translateNode`.
 */
import { translateNode, useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import type { ReactNode } from 'react'

interface SettingSectionProps {
  /** The texts are translation keys, or finished texts. */
  title?: ReactNode
  description?: ReactNode
  /** Takes the place of the title and the description. */
  header?: ReactNode
  children: ReactNode
  /** The name by which the dialog can be opened at this section. */
  anchorKey?: string
  /**
   * Only 'card' changes anything; 'default' looks the same as leaving it out.
   */
  surface?: 'default' | 'card'
  className?: string
  headerClassName?: string
  titleClassName?: string
  descriptionClassName?: string
  contentClassName?: string
}

export function SettingSection({
  title,
  description,
  header,
  children,
  anchorKey,
  surface,
  ...classes
}: SettingSectionProps) {
  const t = useI18n()
  // Without a title and a description no header element is made, so no empty one takes up spacing.
  const ownHeader = (title || description) && (
    <header className={cn('space-y-0.5', classes.headerClassName)}>
      {title && <h3 className={cn('font-semibold text-sm', classes.titleClassName)}>{translateNode(t, title)}</h3>}
      {description && (
        <p className={cn('text-muted-foreground text-xs', classes.descriptionClassName)}>
          {translateNode(t, description)}
        </p>
      )}
    </header>
  )
  // `header` gives way only when it is null or undefined; `false` therefore leaves out the built
  // header too.
  return (
    <section
      data-setting-anchor={anchorKey}
      className={cn('space-y-3', surface === 'card' && 'rounded-xl border bg-card p-4', classes.className)}
    >
      {header ?? ownHeader}
      <div className={cn('flex flex-col gap-3 rounded-lg bg-accent/30 px-4 py-3', classes.contentClassName)}>
        {children}
      </div>
    </section>
  )
}
