/*
 * Provides the layout of the gallery: titled sections and wrapping rows.
 */
import type { ReactNode } from 'react'

/**
 * A shelf is never split across two columns of the gallery, thanks to break-inside-avoid.
 */
export function Shelf({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section aria-label={name} className="mb-8 flex break-inside-avoid flex-col gap-3">
      <h2 className="border-b pb-2 font-semibold text-muted-foreground text-xs">{name}</h2>
      {children}
    </section>
  )
}

export function Row({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-2">{children}</div>
}
