/*
 * Draws the heading row of a panel; title and description go through t here, so callers pass text
 * keys, while children are placed after them as given.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import type { ReactNode } from 'react'

export function PanelHeader({
  title,
  description,
  children,
}: {
  title: string
  description: string
  children?: ReactNode
}) {
  const t = useI18n()
  return (
    <header className="flex items-center gap-4">
      <div className="min-w-0 flex-1">
        <h3 className="font-semibold text-sm">{t(title)}</h3>
        <p className="text-muted-foreground text-xs">{t(description)}</p>
      </div>
      {children}
    </header>
  )
}
